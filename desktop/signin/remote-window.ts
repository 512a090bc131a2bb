import { join } from 'node:path';
import { BrowserWindow, type BrowserWindowConstructorOptions } from 'electron';
import { assetsFolder } from '../shell/folders';

/** Opens a window for pages that are not the program's own. It has no bridge. */
export function createRemoteWindow(options: BrowserWindowConstructorOptions): BrowserWindow {
  return new BrowserWindow({
    ...options,
    autoHideMenuBar: true,
    icon: join(assetsFolder(), 'icon-192.png'),
    webPreferences: { contextIsolation: true, sandbox: true, nodeIntegration: false },
  });
}
