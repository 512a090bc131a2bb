/** A file that a page writes to the place that the user has chosen. */
import { randomUUID } from 'node:crypto';
import { type FileHandle, open, rm } from 'node:fs/promises';
import { basename, extname } from 'node:path';
import { dialog, type SaveDialogOptions } from 'electron';
import { mainWindow } from '../windows/main-window';
import { handle } from './bridge';
import { log } from './log';
import { partPathOf, putInPlace } from './part-file';

interface SavedFile {
  readonly path: string;
  readonly partPath: string;
  readonly handle: FileHandle;
}

const files = new Map<string, SavedFile>();

export function registerSavedFileHandlers(): void {
  handle('openSavedFile', openSavedFile);
  handle('writeToSavedFile', async (id, position, bytes) => {
    const { handle: file } = fileOf(id);
    // On a disk that is almost full, a write can end early without an error.
    for (let at = 0; at < bytes.length;)
      at += (await file.write(bytes, at, bytes.length - at, position + at)).bytesWritten;
  });
  handle('closeSavedFile', async (id, size) => {
    const file = fileOf(id);
    try {
      if (size === undefined) return;
      await file.handle.truncate(size);
      await file.handle.sync();
      await file.handle.close();
      await putInPlace(file.partPath, file.path);
      log(`Saved ${file.path}`);
    } finally {
      await discard(id);
    }
  });
}

/** Asks where to save a file. Returns its id and the chosen name, or null if the user cancels. */
async function openSavedFile(defaultName: string): Promise<{ id: string; name: string } | null> {
  const extension = extname(defaultName).slice(1);
  const options: SaveDialogOptions = {
    defaultPath: basename(defaultName),
    filters: [{ name: 'VELDO', extensions: [extension] }],
  };
  const window = mainWindow();
  const { canceled, filePath: path } = await (window
    ? dialog.showSaveDialog(window, options)
    : dialog.showSaveDialog(options));
  if (canceled || !path) return null;
  const id = randomUUID();
  const partPath = partPathOf(path);
  files.set(id, { path, partPath, handle: await open(partPath, 'wx') });
  // The page would never close it.
  window?.webContents.once('render-process-gone', () => void discard(id));
  window?.webContents.once('destroyed', () => void discard(id));
  return { id, name: basename(path) };
}

function fileOf(id: string): SavedFile {
  const file = files.get(id);
  if (!file) throw new Error('This file is not open.');
  return file;
}

async function discard(id: string): Promise<void> {
  const file = files.get(id);
  if (!file) return;
  files.delete(id);
  await file.handle.close().catch(() => {});
  await rm(file.partPath, { force: true }).catch(() => log(`${file.partPath} was not removed.`));
}
