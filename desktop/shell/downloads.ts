import { randomUUID } from 'node:crypto';
import { rmSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { basename, extname, join } from 'node:path';
import { BrowserWindow, type OpenDialogOptions, dialog, session, shell } from 'electron';
import type { DownloadEnd } from '#bridge/files';
import { documentEndings } from '#model/document-files';
import { messageOf } from '#model/errors';
import { mainWindow } from '../windows/main-window';
import { handle, pageKindOf, send } from './bridge';
import { log } from './log';
import { showMessageBox } from './message-box';
import { partPathOf } from './part-file';
import { takeName } from './take-name';

/** Saved to the default folder without a prompt. */
const supportedFormats: ReadonlySet<string> = new Set(documentEndings);

type DownloadState = DownloadEnd['state'];

let autoOpenDownload = false;
let defaultExportDirectory: string | null = null;

/** Returns the path to save to without a prompt, or undefined if the user must be asked. */
export function defaultSavePath(fileName: string, directory: string | null): string | undefined {
  const usesDefaultFolder = directory && supportedFormats.has(extname(fileName).toLowerCase());
  return usesDefaultFolder && isWritable(directory) ? join(directory, fileName) : undefined;
}

/** Whether to open a finished download. Guide files and backups are skipped: only this program can read them. */
export function shouldAutoOpen(path: string, autoOpen: boolean): boolean {
  return autoOpen && !/^\.veldb?$/.test(extname(path).toLowerCase());
}

/** Saves downloads from the app's own pages and reports the result to them. Blocks all other downloads. */
export function registerDownloadHandlers(): void {
  session.defaultSession.on('will-download', (event, item, contents) => {
    const kind = contents && pageKindOf(contents);
    if (kind !== 'main' && kind !== 'recorder') return event.preventDefault();
    const fileName = item.getFilename();
    const path = defaultSavePath(fileName, defaultExportDirectory);
    const partPath = path && partPathOf(path);
    if (partPath) item.setSavePath(partPath);
    const window = BrowserWindow.fromWebContents(contents) ?? undefined;
    item.once('done', async (_event, received) => {
      // Before any wait: Electron may drop the item after this event.
      const address = item.getURL();
      const savePath = path ?? item.getSavePath();
      const end = partPath
        ? await keepIfWhole(partPath, savePath, received)
        : { fileName, state: received, path: received === 'completed' ? savePath : undefined };
      onDownloadDone({ address, ...end }, window);
    });
  });
  handle('setAutoOpenDownload', (shouldOpen) => {
    autoOpenDownload = shouldOpen;
  });
  handle('selectExportDirectory', async (title) => {
    const options: OpenDialogOptions = {
      title,
      properties: ['openDirectory', 'createDirectory'],
    };
    const window = mainWindow();
    const { filePaths } = await (window
      ? dialog.showOpenDialog(window, options)
      : dialog.showOpenDialog(options));
    return filePaths[0] ?? null;
  });
  handle('setDefaultExportDirectory', (directory) => {
    defaultExportDirectory = directory;
  });
}

/** Gives a whole download its name, and removes any other. Returns how the download has ended. */
async function keepIfWhole(
  partPath: string,
  path: string,
  received: DownloadState,
): Promise<Omit<DownloadEnd, 'address'>> {
  if (received === 'completed') {
    try {
      const savedPath = await takeName(partPath, path);
      return { fileName: basename(savedPath), state: received, path: savedPath };
    } catch (error) {
      log(`Could not save ${path}: ${messageOf(error)}`);
    }
  }
  void rm(partPath, { force: true }).catch(() => log(`${partPath} was not removed.`));
  const state = received === 'cancelled' ? received : 'interrupted';
  return { fileName: basename(path), state, path: undefined };
}

function onDownloadDone(end: DownloadEnd, window: BrowserWindow | undefined): void {
  const { fileName, state, path } = end;
  log(`Download ${state}: ${fileName}`);
  send('onDownloadEnded', window, end);
  if (path && shouldAutoOpen(path, autoOpenDownload)) void open(path);
  if (state === 'interrupted') {
    void showMessageBox(window, {
      type: 'error',
      title: 'VELDO',
      message: `"${fileName}" could not be saved.`,
      detail:
        'The file may be open in another program. If not, check that the folder still exists and that there is enough space. Then try again.',
    });
  }
}

async function open(path: string): Promise<void> {
  const failure = await shell.openPath(path);
  if (failure) log(`Could not open ${path}: ${failure}`);
}

/** Probes with an empty file, because access checks on Windows ignore a folder's ACL. */
function isWritable(directory: string): boolean {
  const probe = join(directory, `.veldo-${randomUUID()}`);
  try {
    writeFileSync(probe, '', { flag: 'wx' });
    rmSync(probe);
    return true;
  } catch {
    return false;
  }
}
