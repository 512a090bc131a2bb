import type { BrowserWindow } from 'electron';
import { ERROR_PREFIX, type SsoResult, SUCCESS_PREFIX } from '#model/account/single-sign-on';
import { log } from '../../shell/log';
import { ERR_ABORTED } from '../../shell/net-errors';
import { mainWindow } from '../../windows/main-window';
import { createRemoteWindow } from '../remote-window';

/** The window of one sign-in. It settles once, by a title of the cloud's own page, a failure or being closed. */
export class SsoWindow {
  readonly window: BrowserWindow;
  readonly result: Promise<SsoResult>;
  #resolve: ((result: SsoResult) => void) | undefined;

  constructor(
    private readonly origin: string,
    { show }: { readonly show: boolean },
  ) {
    this.result = new Promise((resolve) => {
      this.#resolve = resolve;
    });
    this.window = createRemoteWindow({
      width: 600,
      height: 700,
      show,
      title: 'VELDO',
      parent: mainWindow(),
    });
    this.window.on('page-title-updated', (event, title) => {
      // The title may hold the token: keep it out of the title bar and the log.
      event.preventDefault();
      log('[sso:login] The title changed.');
      if (this.isWaitingOnCloudPage()) this.readTitle(title);
    });
    this.window.webContents.on('did-fail-load', (_event, code, description, _url, isMainFrame) => {
      if (isMainFrame && code !== ERR_ABORTED)
        this.fail(`The sign-in page could not be loaded (${description}).`);
    });
    this.window.webContents.on('render-process-gone', () => this.fail('The sign-in page crashed.'));
    this.window.once('closed', () => this.fail('Window closed by user'));
  }

  isWaitingOnCloudPage(): boolean {
    if (!this.#resolve || this.window.isDestroyed()) return false;
    return URL.parse(this.window.webContents.getURL())?.origin === URL.parse(this.origin)?.origin;
  }

  load(path: string): void {
    // It also rejects when the page moves on by itself. Real failures arrive as `did-fail-load`.
    this.window.loadURL(this.origin + path).catch(() => undefined);
  }

  fail(error: string): void {
    this.settle({ success: false, error });
  }

  private readTitle(title: string): void {
    if (title.startsWith(SUCCESS_PREFIX))
      this.settle({ success: true, idToken: title.slice(SUCCESS_PREFIX.length) });
    else if (title.startsWith(ERROR_PREFIX))
      this.fail(title.slice(ERROR_PREFIX.length) || 'Unknown error');
  }

  private settle(result: SsoResult): void {
    this.#resolve?.(result);
    this.#resolve = undefined;
    // Electron may crash when a window is destroyed inside one of its navigation events.
    setImmediate(() => this.window.isDestroyed() || this.window.destroy());
  }
}
