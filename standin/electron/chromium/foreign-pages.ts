import { poll } from '../poll';
import { runtime } from '../runtime';
import { BrowserWindow } from '../windows/browser-window';
import type { WebContents } from '../windows/web-contents';
import { adoptTab, isOwnTab } from './browser-tabs';

/**
 * Handles windows that Chromium opens by itself: popups of web pages go to the opener's window-open handler,
 * and windows opened by browser shortcuts are closed.
 */
export function handleForeignPages() {
  const { devTools } = runtime();
  devTools.on('Target.targetCreated', ({ targetInfo: { type, url, targetId, openerId } }) => {
    if (type !== 'page' || isOwnTab(url)) return;
    const opener = BrowserWindow.getAllWindows().find(
      (window) => window.webContents.target?.id === openerId,
    );
    void decide(targetId, opener?.webContents);
  });
}

async function decide(targetId: string, opener: WebContents | undefined) {
  const url = await opener?.nextPopupUrl().catch(() => undefined);
  const answer = url === undefined ? undefined : opener?.callOpenHandler(url);
  if (answer?.action !== 'allow') return closePage(targetId);
  const known = new Set(BrowserWindow.getAllWindows().map((window) => window.xid));
  const options = answer.overrideBrowserWindowOptions;
  const window = new BrowserWindow(options, () => adoptTab(targetId, known));
  opener?.emit('did-create-window', window, { url });
}

/** Retries until the page is closed. */
async function closePage(targetId: string) {
  const { devTools } = runtime();
  const close = async () => {
    await devTools.send('Target.closeTarget', { targetId });
    const { targetInfos } = await devTools.send('Target.getTargets');
    return targetInfos.some((target) => target.targetId === targetId) ? undefined : true;
  };
  // Also rejects if the page has already closed itself.
  await poll('a page to close', close, { every: 100 }).catch(() => {});
}
