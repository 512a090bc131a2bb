import { join } from 'node:path';
import { BrowserWindow, type BrowserWindowConstructorOptions } from 'electron';
import type { PageKind } from '#bridge/channel';
import { admitPage } from '../shell/bridge';
import { assetsFolder } from '../shell/folders';
import { restrictNavigation } from '../shell/links';

/**
 * Creates a window for one of the app's pages, with the preload script for its kind (`preload-KIND` in
 * `scripts/entries.mjs`). Navigation is blocked; the caller loads the URL.
 */
export function createPageWindow(
  kind: PageKind,
  address: string,
  options: BrowserWindowConstructorOptions,
): BrowserWindow {
  const window = new BrowserWindow({
    icon: join(assetsFolder(), 'icon-192.png'),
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
  restrictNavigation(window.webContents);
  return window;
}
