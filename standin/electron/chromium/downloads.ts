/*
 * Follows Chromium's download events and presents each download to the app as an Electron-style
 * item. Chromium stores the data in a staging folder under the download's guid, while
 * `will-download` lets the app cancel the item or choose its path; without a path, a save dialog
 * asks the user. Once the download has ended and the path question is settled, a completed file is
 * moved to its place and the staged one is removed. An item leaves `progressing` only once,
 * whichever of cancelling and finishing comes first.
 */
import { randomUUID } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { copyFileSync, mkdirSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { SaveDialogOptions } from 'electron';
import { toProgramUrl } from '../network/schemes';
import { defaultSession } from '../network/session';
import { runtime } from '../runtime';
import { shellEvent } from '../shell-event';
import { dialog } from '../system/dialog';
import { BrowserWindow } from '../windows/browser-window';

type State = 'progressing' | 'completed' | 'cancelled' | 'interrupted';

interface DownloadInfo {
  readonly url: string;
  readonly fileName: string;
  readonly cancel: () => void;
}

/** Chromium downloads into a staging folder; the finished file is then moved to its save path. */
class DownloadItem extends EventEmitter {
  readonly #info: DownloadInfo;
  #state: State = 'progressing';
  #received = 0;
  #total = 0;
  #dialogOptions: SaveDialogOptions = {};
  savePath = '';

  constructor(info: DownloadInfo) {
    super();
    this.#info = info;
  }

  getFilename() {
    return this.#info.fileName;
  }

  getURL() {
    return this.#info.url;
  }

  getState() {
    return this.#state;
  }

  getReceivedBytes() {
    return this.#received;
  }

  getTotalBytes() {
    return this.#total;
  }

  setSavePath(path: string) {
    this.savePath = path;
  }

  getSavePath() {
    return this.savePath;
  }

  setSaveDialogOptions(options: SaveDialogOptions) {
    this.#dialogOptions = options;
  }

  getSaveDialogOptions() {
    return this.#dialogOptions;
  }

  cancel() {
    if (this.#state !== 'progressing') return;
    // The item finishes at once, without waiting for Chromium. The closing progress event then
    // finds it no longer `progressing` and only cleans up.
    this.#info.cancel();
    this.finish('cancelled');
  }

  progress(received: number, total: number) {
    this.#received = received;
    this.#total = total;
    this.emit('updated', shellEvent({}), 'progressing');
  }

  finish(state: State) {
    // The first final state wins, so `done` is emitted at most once.
    if (this.#state !== 'progressing') return;
    this.#state = state;
    this.emit('done', shellEvent({}), state);
  }
}

export async function trackDownloads(folder: string) {
  const { devTools } = runtime();
  // Keyed by guid. A download that the app prevented is never entered, so its progress events are
  // ignored.
  const items = new Map<string, { item: DownloadItem; pathChosen: Promise<void> }>();

  devTools.on('Browser.downloadWillBegin', ({ guid, url, frameId, suggestedFilename }) => {
    const item = new DownloadItem({
      url: toProgramUrl(url),
      fileName: suggestedFilename,
      cancel: () => void devTools.send('Browser.cancelDownload', { guid }).catch(() => {}),
    });
    const window = BrowserWindow.getAllWindows().find((w) => w.webContents.ownsFrame(frameId));
    const event = shellEvent({});
    // The outcome is read right after this call, so a handler must prevent the download or set the
    // path before it returns; after an `await` it is too late to avoid the dialog.
    defaultSession.emit('will-download', event, item, window?.webContents);
    if (event.defaultPrevented) item.cancel();
    else
      items.set(guid, {
        item,
        pathChosen: item.savePath ? Promise.resolve() : promptForSavePath(item, window),
      });
  });

  devTools.on('Browser.downloadProgress', async ({ guid, state, receivedBytes, totalBytes }) => {
    const found = items.get(guid);
    if (!found) return;
    const { item, pathChosen } = found;
    if (state === 'inProgress') return item.progress(receivedBytes, totalBytes);
    // Removed before the wait below, so that a repeated final event cannot handle the download
    // twice.
    items.delete(guid);
    const received = join(folder, guid);
    // A small download can finish while the save dialog is still open; its file waits in the
    // staging folder.
    await pathChosen;
    // The user may have cancelled the save dialog meanwhile.
    if (item.getState() === 'progressing')
      item.finish(state === 'completed' ? move(received, item.savePath) : 'interrupted');
    rmSync(received, { force: true });
  });

  // Sent after both listeners are in place, so that no download starts unnoticed. `allowAndName`
  // makes the guid the file name, on which `received` depends.
  await devTools.send('Browser.setDownloadBehavior', {
    behavior: 'allowAndName',
    downloadPath: folder,
    eventsEnabled: true,
  });
}

async function promptForSavePath(item: DownloadItem, window: BrowserWindow | undefined) {
  // The app's options come last, so its own `defaultPath` replaces the suggested name.
  const options = { defaultPath: item.getFilename(), ...item.getSaveDialogOptions() };
  const { canceled, filePath } = await dialog.showSaveDialog(window, options);
  if (canceled) item.cancel();
  else item.setSavePath(filePath);
}

/** Like Chromium, it gives the file its name once it is whole, so that a full disk does not cost an older one. */
function move(from: string, to: string): State {
  // Lies beside the destination, so the rename stays within one file system and replaces an older
  // file in one step. For `/a/b.pdf` the part is in `/a`.
  const part = join(to, '..', `${randomUUID()}.crdownload`);
  try {
    mkdirSync(join(to, '..'), { recursive: true });
    try {
      copyFileSync(from, part);
      renameSync(part, to);
    } finally {
      // Clears up a partial copy. After a successful rename nothing is left, which `force`
      // tolerates.
      rmSync(part, { force: true });
    }
    return 'completed';
  } catch (error) {
    console.error(`A download could not be saved as ${to}:`, error);
    return 'interrupted';
  }
}
