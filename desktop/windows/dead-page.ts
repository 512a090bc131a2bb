import type { BrowserWindow } from 'electron';
import { log } from '../shell/log';
import { showMessageBox } from '../shell/message-box';
import { ERR_ABORTED } from '../shell/net-errors';

type Choice = 'Wait' | 'Reload' | 'Close';

/**
 * A frameless window cannot be closed once its page is dead, so a native dialog offers to reload or close it,
 * and also to wait if the page is unresponsive.
 */
export function offerPageRecovery(window: BrowserWindow, close: () => void): void {
  const { webContents } = window;
  let latest: AbortController | undefined;
  let hang: AbortController | undefined;
  let restarts = false;

  const reload = () => {
    if (!hang) return webContents.reload();
    // A hung page ignores reloads, so its process must be killed first.
    restarts = true;
    webContents.forcefullyCrashRenderer();
  };

  const ask = async (message: string, choices: readonly Choice[], signal: AbortSignal) => {
    const { response } = await showMessageBox(window, {
      type: 'error',
      title: 'VELDO',
      message,
      buttons: [...choices],
      cancelId: 0,
      signal,
    });
    if (signal.aborted || window.isDestroyed()) return;
    if (choices[response] === 'Close') close();
    if (choices[response] === 'Reload') reload();
  };

  /** Shows a dialog, replacing any earlier one, which is now out of date. */
  const offer = (message: string, ...choices: readonly Choice[]) => {
    log(message);
    latest?.abort();
    latest = new AbortController();
    void ask(message, choices, latest.signal);
    return latest;
  };

  webContents.on('render-process-gone', (_event, { reason }) => {
    hang = undefined;
    if (restarts) {
      restarts = false;
      // Electron is still taking the old page apart.
      setImmediate(() => window.isDestroyed() || webContents.reload());
      return;
    }
    if (reason !== 'clean-exit') offer('The page has stopped working.', 'Reload', 'Close');
  });
  webContents.on('did-fail-load', (_event, code, _text, _address, isMainFrame) => {
    if (isMainFrame && code !== ERR_ABORTED)
      offer('The page could not be loaded.', 'Reload', 'Close');
  });
  window.on('unresponsive', () => {
    hang = offer('The page does not respond.', 'Wait', 'Reload', 'Close');
  });
  window.on('responsive', () => {
    hang?.abort();
    hang = undefined;
  });
}
