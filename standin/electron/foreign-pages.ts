import { adoptTab, isOwnTab } from './browser-tabs';
import { BrowserWindow } from './browser-window';
import { poll } from './poll';
import { runtime } from './runtime';
import type { WebContents } from './web-contents';

/**
 * Decides about windows that Chromium opens without the program: those of pages from the web, for which their
 * opener's window is asked, and those of its own shortcuts, which are closed.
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
  const url = await opener?.openedAddress().catch(() => undefined);
  const answer = url === undefined ? undefined : opener?.askToOpen(url);
  if (answer?.action !== 'allow') return closePage(targetId);
  const known = new Set(BrowserWindow.getAllWindows().map((window) => window.xid));
  const options = answer.overrideBrowserWindowOptions;
  const window = new BrowserWindow(options, () => adoptTab(targetId, known));
  opener?.emit('did-create-window', window, { url });
}

/** Asks until the page has gone. */
async function closePage(targetId: string) {
  const { devTools } = runtime();
  const close = async () => {
    await devTools.send('Target.closeTarget', { targetId });
    const { targetInfos } = await devTools.send('Target.getTargets');
    return targetInfos.some((target) => target.targetId === targetId) ? undefined : true;
  };
  // Also fails for a page that has gone by itself.
  await poll('a page to close', close, { every: 100 }).catch(() => {});
}
