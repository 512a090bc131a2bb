import type { Event } from 'electron';
import { openExternalUrl } from '../shell/links';
import { ERR_ABORTED } from '../shell/net-errors';
import { blockingMainWindow } from '../windows/main-window';
import { createRemoteWindow } from './remote-window';

interface SignInPage {
  readonly title: string;
  readonly url: string;
  /** Nothing listens there: it only marks the end of the flow. */
  readonly redirectUrl: string;
}

/** The provider could not be reached, which the user needs to be told. */
export class UnreachableError extends Error {}

/**
 * Shows a provider's consent pages. Resolves with the query of the first redirect to `redirectUrl`, or null
 * if the user closes the window before. To sign in through the system's browser instead, replace this.
 */
export function askForConsent(page: SignInPage): Promise<URLSearchParams | null> {
  const window = createRemoteWindow({
    width: 800,
    height: 600,
    title: page.title,
    ...blockingMainWindow(),
  });
  window.webContents.setWindowOpenHandler(({ url }) => {
    void openExternalUrl(url);
    return { action: 'deny' };
  });

  return new Promise((resolve, reject) => {
    let isSettled = false;
    // Electron may crash when a window is destroyed inside one of its navigation events.
    const closeSoon = () => setImmediate(() => window.isDestroyed() || window.destroy());
    const watch = (event: Event<{ url: string }>) => {
      if (!event.url.startsWith(page.redirectUrl)) return;
      event.preventDefault();
      if (isSettled) return;
      isSettled = true;
      resolve(URL.parse(event.url)?.searchParams ?? new URLSearchParams());
      closeSoon();
    };
    window.webContents.on('will-navigate', watch);
    window.webContents.on('will-redirect', watch);
    window.webContents.on('did-fail-load', (_event, code, description, _url, isMainFrame) => {
      if (isSettled || !isMainFrame || code === ERR_ABORTED) return;
      isSettled = true;
      reject(new UnreachableError(`The sign-in page could not be loaded (${description}).`));
      closeSoon();
    });
    window.once('closed', () => resolve(null));
    // Failures arrive as `did-fail-load`.
    window.loadURL(page.url).catch(() => undefined);
  });
}
