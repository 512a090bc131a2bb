import { join } from 'node:path';
import { BrowserWindow, type BrowserWindowConstructorOptions } from 'electron';
import type { PageKind } from '#bridge/channels';
import { admitPage } from '../shell/bridge';
import { programFolder } from '../shell/folders';
import { keepOnPage } from '../shell/links';

/**
 * A window for one of the program's own pages, with the preload script of its kind (`preload-KIND` in the
 * table of entries). It stays on that page; the caller loads the address.
 */
export function createPageWindow(
  kind: PageKind,
  address: string,
  options: BrowserWindowConstructorOptions,
): BrowserWindow {
  const window = new BrowserWindow({
    icon: join(programFolder, 'icon-192.png'),
    ...options,
    webPreferences: {
      ...options.webPreferences,
      preload: join(__dirname, `preload-${kind}.js`),
      contextIsolation: true,
      sandbox: true,
      nodeIntegration: false,
      backgroundThrottling: false,
    },
  });
  admitPage(window.webContents, kind, address);
  keepOnPage(window.webContents, address);
  return window;
}
