import { randomUUID } from 'node:crypto';
import { poll } from '../poll';
import { runtime } from '../runtime';

/** A Chromium page in its own window. */
export interface BrowserTab {
  readonly id: number;
  readonly windowId: number;
  /** Its DevTools target id, and the X11 id of its window. */
  readonly targetId: string;
  readonly xid: Promise<number>;
  /** Whether it has already loaded a page. */
  readonly hasNavigated: boolean;
}

/** URL prefix of the tabs that the app opens itself. */
const blank = 'about:blank#';
export const isOwnTab = (url: string) => url.startsWith(blank);

/** Opens a blank page, minimised so that nothing flashes before the app shows the window. */
export async function openTab(): Promise<BrowserTab> {
  const { inExtension, x11 } = runtime();
  const url = blank + randomUUID();
  const [id, windowId, targetId] = (await inExtension(
    `chrome.windows.create({ type: 'popup', url: '${url}', state: 'minimized' }).then(async (w) => {
      const [tab] = w.tabs;
      const targets = await chrome.debugger.getTargets();
      return [tab.id, w.id, targets.find((target) => target.tabId === tab.id).id];
    })`,
  )) as [number, number, string];
  return { id, windowId, targetId, xid: x11.findByTitle(url), hasNavigated: false };
}

/** Adopts a page that another page has opened. */
export async function adoptTab(targetId: string, known: ReadonlySet<number>): Promise<BrowserTab> {
  const { inExtension, x11, process } = runtime();
  const [id, windowId] = (await inExtension(
    `chrome.debugger.getTargets().then(async (targets) => {
      const { tabId } = targets.find((target) => target.id === '${targetId}');
      return [tabId, (await chrome.tabs.get(tabId)).windowId];
    })`,
  )) as [number, number];
  const xid = poll('the window of a page', async () => {
    for (const window of (await x11.windowsAndConcealed()).toReversed()) {
      const [pid] = await x11.numbers(window, '_NET_WM_PID');
      if (pid === process.pid && !known.has(window)) return window;
    }
    return undefined;
  });
  return { id, windowId, targetId, xid, hasNavigated: true };
}
