import { type BrowserWindow, dialog } from 'electron';
import { log } from '../shell/log';

type Choice = 'Wait' | 'Reload' | 'Close';

const aborted = -3;

/**
 * A window without a frame cannot be closed once its page is dead: a native box then offers to reload the page
 * or to close the window, and for a page that does not respond also to wait.
 */
export function rescueFromDeadPage(window: BrowserWindow, close: () => void): void {
  let asking = false;
  const responds = { again: new AbortController() };

  const offer = async (message: string, choices: Choice[], signal?: AbortSignal) => {
    log(message);
    if (asking || window.isDestroyed()) return;
    asking = true;
    const { response } = await dialog.showMessageBox({
      type: 'error',
      title: 'VELDO',
      message,
      buttons: choices,
      cancelId: 0,
      signal,
    });
    asking = false;
    if (window.isDestroyed() || signal?.aborted) return;
    if (choices[response] === 'Close') close();
    if (choices[response] === 'Reload') window.webContents.reload();
  };

  window.webContents.on('render-process-gone', (_event, { reason }) => {
    if (reason !== 'clean-exit') void offer('The page has stopped working.', ['Reload', 'Close']);
  });
  window.webContents.on('did-fail-load', (_event, code, _text, _address, isMainFrame) => {
    if (isMainFrame && code !== aborted) {
      void offer('The page could not be loaded.', ['Reload', 'Close']);
    }
  });
  window.on('unresponsive', () => {
    responds.again = new AbortController();
    void offer('The page does not respond.', ['Wait', 'Reload', 'Close'], responds.again.signal);
  });
  window.on('responsive', () => responds.again.abort());
}
