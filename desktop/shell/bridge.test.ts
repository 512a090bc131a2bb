/*
 * Exercises the bridge through mocked Electron windows: pages are admitted, then ask, tell or emit
 * events, and the outcome is read from the reply, the abort signals, the log or the list of sent
 * messages. The channels are opened once for the whole file. Handlers, pages and queued events
 * live in module state that the tests share, so tests admit fresh pages and register the handlers
 * they need.
 */
import { beforeAll, describe, expect, test, vi } from 'vitest';
import { type WebContents as RealContents } from 'electron';
import { cancelRequest, pageListens, pageLoaded } from '#bridge/channel';
import { admitPage, deliver, handle, hasListened, openBridge } from './bridge';
import { BrowserWindow, WebContents } from './testing/electron';

vi.mock('electron', () => import('./testing/electron'));

const address = 'app://main/index.html';
type Kind = Parameters<typeof admitPage>[1];

function page(kind: Kind = 'main') {
  const contents = new WebContents();
  admitPage(contents as unknown as RealContents, kind, address);
  return contents;
}

beforeAll(openBridge);

describe('requests', () => {
  test('return the result, or only the message of the failure', async () => {
    handle('getAssetPath', async (name) => {
      if (!name) throw new Error('No name was given.');
      return `/assets/${name}`;
    });
    expect(await page().ask('get-asset-path', 'x')).toEqual({ value: '/assets/x' });
    expect(await page().ask('get-asset-path', '')).toEqual({ failure: 'No name was given.' });
    // No test registers a handler for getVersion, so this request passes the page check and fails
    // at the lookup of the handler.
    expect(await page().ask('get-version')).toEqual({
      failure: '"getVersion" has no handler: its start-up step failed.',
    });
  });

  test.each<[string, (contents: WebContents) => unknown]>([
    ['cancels it', (contents) => contents.tell(cancelRequest, 'id')],
    ['reloads', (contents) => contents.tell(pageLoaded)],
    ['crashes', (contents) => contents.emit('render-process-gone')],
    ['closes', (contents) => contents.emit('destroyed')],
  ])('a long request is aborted when its own page %s', (_how, end) => {
    const signals: AbortSignal[] = [];
    // The promise never settles, so the request is still registered when the page ends it. The
    // signals are collected in the order of the calls, mine before other.
    handle('processUrl', (_url, signal) => new Promise<never>(() => signals.push(signal)));
    const [mine, other] = [page(), page()];
    void mine.ask('processUrl', 'https://example.com', 'id');
    // Both pages use the same id on purpose. If requests were not kept per page, this one would
    // replace the first, and ending mine would abort the wrong one.
    void other.ask('processUrl', 'https://example.com', 'id');
    end(mine);
    expect(signals.map((signal) => signal.aborted)).toEqual([true, false]);
  });

  test('are rejected for other page kinds, other URLs, frames and unknown windows', async () => {
    handle('readFileContent', async () => 'secret');
    const gone = page();
    // The page was admitted at another address and has since moved on. The bridge compares the URL
    // at each request, so having been admitted is not enough.
    gone.url = 'https://example.com/index.html';
    const frame = page();
    frame.isFrame = true;
    for (const contents of [page('recorder'), gone, frame, new WebContents()]) {
      expect(await contents.ask('read-file-content', '/x')).toEqual({
        failure: 'This page may not use "readFileContent".',
      });
    }
  });
});

test('errors in one-way messages are logged', async () => {
  const lines = vi.spyOn(console, 'log').mockImplementation(() => {});
  handle('minimizeWindow', () => {
    throw new Error('There is no window.');
  });
  page().tell('minimize-window');
  page('recorder').tell('minimize-window');
  // A one-way message gets no reply, and its failure is logged after an await, hence the poll. The
  // first line comes from the handler's error, the second from the recorder page, which is refused
  // before the handler runs.
  await expect.poll(() => lines).toHaveBeenCalledTimes(2);
  expect(lines.mock.calls.join()).toMatch(/There is no window.*may not use "minimizeWindow"/);
  lines.mockRestore();
});

test('queued events are delivered once when the page subscribes, also after a reload', () => {
  const contents = page();
  // Empties the list as it reads it, so each check sees only what was sent since the one before.
  const received = () => contents.sent.splice(0);
  deliver('onOpenFile', '/a.veld');
  expect(received()).toEqual([]);
  // Loading clears the page's subscriptions but not the queue, so /a.veld still waits for the next
  // line.
  contents.tell(pageLoaded);
  contents.tell(pageListens, 'onOpenFile', true);
  expect(received()).toEqual([['open-file', '/a.veld']]);
  deliver('onOpenFile', '/b.veld');
  expect(received()).toEqual([['open-file', '/b.veld']]);
  // From here the page counts as not listening, so /c.veld is queued instead of being sent to a
  // page that would miss it.
  contents.tell(pageLoaded);
  deliver('onOpenFile', '/c.veld');
  expect(received()).toEqual([]);
  contents.tell(pageListens, 'onOpenFile', true);
  expect(received()).toEqual([['open-file', '/c.veld']]);
});

test('subscriptions are cleared when the page reloads or crashes', () => {
  const window = new BrowserWindow();
  const contents = window.webContents;
  admitPage(contents as unknown as RealContents, 'main', address);
  const listened = () => hasListened(window as never, 'onWindowCloseRequest');
  for (const loss of [
    () => contents.tell(pageLoaded),
    () => contents.emit('render-process-gone'),
  ]) {
    contents.tell(pageListens, 'onWindowCloseRequest', true);
    // A page that renders twice unsubscribes briefly.
    contents.tell(pageListens, 'onWindowCloseRequest', false);
    // Unsubscribing removes the event from the page's listening set but not from heard, which is
    // the one that hasListened reads.
    expect(listened()).toBe(true);
    loss();
    expect(listened()).toBe(false);
  }
});
