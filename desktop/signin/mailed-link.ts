import { log } from '../shell/log';
import { mainWindow } from '../windows/main-window';
import { createRemoteWindow } from './remote-window';

/**
 * Shows the page of a mailed link, which sets a new password or confirms an address. Not in the browser: other users
 * of the computer can read its command line, and whoever has the link can use it.
 */
export function openMailedLink(link: string): void {
  const window = createRemoteWindow({
    width: 480,
    height: 640,
    title: 'VELDO',
    parent: mainWindow(),
  });
  window.webContents.setWindowOpenHandler(() => ({ action: 'deny' }));
  // The error's own message holds the link.
  window.loadURL(link).catch(() => log('The page of a mailed link could not be loaded.'));
}
