import type { BrowserWindow } from 'electron';
import { handle, send } from '../shell/bridge';
import { pagesOrigin } from '../shell/page-scheme';
import { createPageWindow } from './page-window';

let current: BrowserWindow | undefined;

/** The window that holds everything the user works with; on macOS it can be closed while the program runs. */
export function mainWindow(): BrowserWindow | undefined {
  return current;
}

/** Makes the main window and starts to load its page. */
export function createMainWindow(): BrowserWindow {
  const address = `${pagesOrigin}index.html`;
  const window = createPageWindow('main', address, {
    width: 1400,
    height: 900,
    minWidth: 1000,
    minHeight: 800,
    frame: false,
    show: false,
    title: 'VELDO',
    webPreferences: { zoomFactor: 0.9 },
  });
  current = window;
  window.once('ready-to-show', () => window.show());
  window.on('maximize', () => send('onWindowMaximizedStateChanged', window, true));
  window.on('unmaximize', () => send('onWindowMaximizedStateChanged', window, false));
  window.on('closed', () => {
    if (current === window) current = undefined;
  });
  void window.loadURL(address);
  return window;
}

/** Answers the buttons of the title bar that the page draws. */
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
  handle('forceWindowClose', () => current?.destroy());
}
