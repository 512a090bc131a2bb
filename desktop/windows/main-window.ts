import { BrowserWindow, type Rectangle, app, screen } from 'electron';
import { messageOf } from '#model/errors';
import { handle, hasListened, send } from '../shell/bridge';
import { log } from '../shell/log';
import { pagesOrigin } from '../shell/pages/page-scheme';
import { forwardSpellcheckData } from '../shell/spelling';
import { offerPageRecovery } from './dead-page';
import { createPageWindow } from './page-window';

let current: BrowserWindow | undefined;
/** Whether the pending close request came from a quit. */
let quitting = false;

/** Returns the main window. On macOS it can be closed while the app keeps running. */
export function mainWindow(): BrowserWindow | undefined {
  return current;
}

/**
 * Returns the initial bounds and minimum size of the main window, clamped to the work area so that the title
 * bar stays reachable.
 */
export function initialBounds(area: Rectangle) {
  const width = Math.min(1400, area.width);
  const height = Math.min(900, area.height);
  return {
    x: area.x + Math.floor((area.width - width) / 2),
    y: area.y + Math.floor((area.height - height) / 2),
    width,
    height,
    minWidth: Math.min(1000, width),
    minHeight: Math.min(800, height),
  };
}

/** Creates the main window and starts loading its page. */
export function createMainWindow(): BrowserWindow {
  const address = `${pagesOrigin}index.html`;
  const window = createPageWindow('main', address, {
    ...initialBounds(screen.getPrimaryDisplay().workArea),
    frame: false,
    show: false,
    title: 'VELDO',
    webPreferences: { zoomFactor: 0.9 },
  });
  current = window;
  window.once('ready-to-show', () => window.show());
  forwardSpellcheckData(window);
  window.on('maximize', () => send('onWindowMaximizedStateChanged', window, true));
  window.on('unmaximize', () => send('onWindowMaximizedStateChanged', window, false));
  window.on('close', (event) => {
    event.preventDefault();
    quitting = false;
    askToClose(window);
  });
  window.on('closed', () => {
    if (current === window) current = undefined;
  });
  // Only on Windows. There is no time for a question.
  window.on('query-session-end', () => send('onSessionEnd', window));
  offerPageRecovery(window, forceClose);
  window
    .loadURL(address)
    .catch((error: unknown) => log(`Could not load the main page: ${messageOf(error)}`));
  return window;
}

/** Options that let a window block the main one. Not on macOS: it would become a sheet, which cannot be closed. */
export function blockingMainWindow(platform = process.platform) {
  return { parent: current, modal: platform !== 'darwin' };
}

/** For macOS, where the app runs on without a window. A hidden window stays hidden: a recording may be running. */
export function reopenMainWindow(): void {
  if (!current) createMainWindow();
  else if (current.isMinimized()) current.restore();
}

/** Restores the main window if it is minimized, and focuses it. */
export function focusMainWindow(): void {
  if (current?.isMinimized()) current.restore();
  current?.focus();
}

/** Handles the buttons of the custom title bar and the page's close confirmation. */
export function registerWindowControlHandlers(): void {
  handle('minimizeWindow', () => current?.minimize());
  handle('maximizeWindow', () => {
    if (!current) return false;
    const maximize = !current.isMaximized();
    if (maximize) current.maximize();
    else current.unmaximize();
    return maximize;
  });
  handle('closeWindow', () => current?.close());
  handle('forceWindowClose', forceClose);
}

/** Defers a quit until the page has asked the user. No other window closes before that. */
export function interceptQuit(): void {
  app.on('before-quit', (event) => {
    if (!current) return;
    event.preventDefault();
    quitting = true;
    askToClose(current);
  });
}

function askToClose(window: BrowserWindow): void {
  // Waiting for a page that never subscribed would make the window impossible to close.
  if (!hasListened(window, 'onWindowCloseRequest')) return forceClose();
  if (window.isMinimized()) window.restore();
  window.show();
  window.focus();
  send('onWindowCloseRequest', window);
}

const closeQuitsApp = () => process.platform !== 'darwin' || quitting;

/** Closes the main window without confirmation and quits. On macOS it quits only if a quit was requested. */
function forceClose(): void {
  const window = current;
  current = undefined;
  window?.destroy();
  if (!closeQuitsApp()) return;
  for (const other of BrowserWindow.getAllWindows()) other.destroy();
  app.quit();
}
