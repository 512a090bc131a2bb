import { randomUUID } from 'node:crypto';
import { rmSync, writeFileSync } from 'node:fs';
import { extname, join } from 'node:path';
import {
  BrowserWindow,
  type DownloadItem,
  type OpenDialogOptions,
  dialog,
  session,
  shell,
} from 'electron';
import { mainWindow } from '../windows/main-window';
import { handle, pageKindOf, send } from './bridge';
import { log } from './log';
import { showMessageBox } from './message-box';

/** Documents that go to the default folder without a question. */
const supportedFormats = new Set(['.pdf', '.docx', '.pptx', '.html', '.md']);

let autoOpenDownload = false;
let defaultExportDirectory: string | null = null;

/** Where a download is saved without asking; undefined: the user is asked. */
export function placeFor(fileName: string, directory: string | null): string | undefined {
  const goesThere = directory && supportedFormats.has(extname(fileName).toLowerCase());
  return goesThere && isWritable(directory) ? join(directory, fileName) : undefined;
}

/** Whether a finished download is opened: guide files belong to this program itself. */
export function opensByItself(path: string, autoOpen: boolean): boolean {
  return autoOpen && extname(path).toLowerCase() !== '.veld';
}

/** Saves what the program's own pages download, and tells them how it ended. Other pages get nothing saved. */
export function followDownloads(): void {
  session.defaultSession.on('will-download', (event, item, contents) => {
    const kind = contents && pageKindOf(contents);
    if (kind !== 'main' && kind !== 'recorder') return event.preventDefault();
    const place = placeFor(item.getFilename(), defaultExportDirectory);
    if (place) item.setSavePath(place);
    const window = BrowserWindow.fromWebContents(contents) ?? undefined;
    item.once('done', (_event, state) => ended(item, state, window));
  });
  handle('setAutoOpenDownload', (shouldOpen) => {
    autoOpenDownload = shouldOpen;
  });
  handle('selectExportDirectory', async () => {
    const options: OpenDialogOptions = { properties: ['openDirectory', 'createDirectory'] };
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

function ended(
  item: DownloadItem,
  state: 'completed' | 'cancelled' | 'interrupted',
  window: BrowserWindow | undefined,
): void {
  const fileName = item.getFilename();
  const path = state === 'completed' ? item.getSavePath() : undefined;
  log(`Download ${state}: ${fileName}`);
  send('onDownloadEnded', window, { address: item.getURL(), fileName, state, path });
  if (path && opensByItself(path, autoOpenDownload)) void open(path);
  if (state === 'interrupted') {
    void showMessageBox(window, {
      type: 'error',
      title: 'VELDO',
      message: `"${fileName}" could not be saved.`,
      detail: 'Check that the folder still exists and that there is enough space, then try again.',
    });
  }
}

async function open(path: string): Promise<void> {
  const failure = await shell.openPath(path);
  if (failure) log(`Could not open ${path}: ${failure}`);
}

/** Tries it with an empty file: Windows does not say whom the access list of a folder lets write. */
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
