import { BrowserWindow, type Rectangle, app, screen } from 'electron';
import { handle, hasListened, send } from '../shell/bridge';
import { log, messageOf } from '../shell/log';
import { pagesOrigin } from '../shell/page-scheme';
import { sendSpelling } from '../shell/spelling';
import { rescueFromDeadPage } from './dead-page';
import { createPageWindow } from './page-window';

let current: BrowserWindow | undefined;
/** Whether the close that the page asks about came from a quit. */
let quitting = false;

/** The window that holds everything the user works with; on macOS it can be closed while the program runs. */
export function mainWindow(): BrowserWindow | undefined {
  return current;
}

/**
 * Where the main window opens, and how small it may become. On a small display it fills what there is: beyond
 * the edge nobody could reach the title bar.
 */
export function firstPlace(area: Rectangle) {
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

/** Makes the main window and starts to load its page. */
export function createMainWindow(): BrowserWindow {
  const address = `${pagesOrigin}index.html`;
  const window = createPageWindow('main', address, {
    ...firstPlace(screen.getPrimaryDisplay().workArea),
    frame: false,
    show: false,
    title: 'VELDO',
    webPreferences: { zoomFactor: 0.9 },
  });
  current = window;
  window.once('ready-to-show', () => window.show());
  sendSpelling(window);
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
  rescueFromDeadPage(window, closeForGood);
  window
    .loadURL(address)
    .catch((error: unknown) => log(`Could not load the main page: ${messageOf(error)}`));
  return window;
}

/** Brings the main window back from the task bar and to the front. */
export function focusMainWindow(): void {
  if (current?.isMinimized()) current.restore();
  current?.focus();
}

/** Answers the buttons of the title bar that the page draws, and what the page says to a close. */
export function answerWindowControls(): void {
  handle('minimizeWindow', () => current?.minimize());
  handle('maximizeWindow', () => {
    if (!current) return false;
    const maximize = !current.isMaximized();
    if (maximize) current.maximize();
    else current.unmaximize();
    return maximize;
  });
  handle('closeWindow', () => current?.close());
  handle('forceWindowClose', closeForGood);
}

/** Holds a quit back until the page has asked the user. No other window closes before. */
export function holdBackQuit(): void {
  app.on('before-quit', (event) => {
    if (!current) return;
    event.preventDefault();
    quitting = true;
    askToClose(current);
  });
}

function askToClose(window: BrowserWindow): void {
  // A page that never asked for these requests would leave a window that nobody can close.
  if (!hasListened(window, 'onWindowCloseRequest')) return closeForGood();
  if (window.isMinimized()) window.restore();
  window.show();
  window.focus();
  send('onWindowCloseRequest', window);
}

/** Closes the main window without a question, and with it the program: on macOS only when it was to quit. */
function closeForGood(): void {
  const window = current;
  current = undefined;
  window?.destroy();
  if (process.platform === 'darwin' && !quitting) return;
  for (const other of BrowserWindow.getAllWindows()) other.destroy();
  app.quit();
}
