import { BrowserWindow } from './browser-window';
import { runtime } from './runtime';

/**
 * Closes what Chromium opens on its own: windows of pages that got round the question, and those of its shortcuts.
 * The program's windows begin with an empty page that has a name.
 */
export function closeForeignPages() {
  const { devTools } = runtime();
  devTools.on('Target.targetCreated', ({ targetInfo: { type, url, targetId, openerId } }) => {
    if (type !== 'page' || url.startsWith('about:blank#')) return;

    void devTools.send('Target.closeTarget', { targetId }).catch(() => {});
    const opener = BrowserWindow.getAllWindows().find(
      (window) => window.webContents.target?.id === openerId,
    );
    if (opener && url) opener.webContents.askToOpen(url);
  });
}
