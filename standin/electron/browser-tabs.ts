import { randomUUID } from 'node:crypto';
import { poll } from './poll';
import { runtime } from './runtime';

/** One page of Chromium in a window of its own. */
export interface BrowserTab {
  readonly id: number;
  readonly windowId: number;
  /** Its name in the DevTools protocol, and that of its window in X11. */
  readonly targetId: string;
  readonly xid: Promise<number>;
  /** Whether it shows a page already. */
  readonly begun: boolean;
}

/** The program's own pages begin like this. */
const blank = 'about:blank#';
export const isOwnTab = (url: string) => url.startsWith(blank);

/** Opens an empty page, minimised: nothing flashes up before the program shows its window. */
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
  return { id, windowId, targetId, xid: x11.findByTitle(url), begun: false };
}

/** Takes over a page that another one has opened. */
export async function adoptTab(targetId: string, known: ReadonlySet<number>): Promise<BrowserTab> {
  const { inExtension, x11, process } = runtime();
  const [id, windowId] = (await inExtension(
    `chrome.debugger.getTargets().then(async (targets) => {
      const { tabId } = targets.find((target) => target.id === '${targetId}');
      return [tabId, (await chrome.tabs.get(tabId)).windowId];
    })`,
  )) as [number, number];
  const xid = poll('the window of a page', async () => {
    for (const window of (await x11.windows()).toReversed()) {
      const [pid] = await x11.numbers(window, '_NET_WM_PID');
      if (pid === process.pid && !known.has(window)) return window;
    }
    return undefined;
  });
  return { id, windowId, targetId, xid, begun: true };
}
