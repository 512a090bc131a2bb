/*
 * Drives the main window, the tray and the message bridge together, with a test module in place of
 * Electron. Through tell a test speaks as the page, and sent records what the program sent to that
 * page. The bridge, the window handlers and the quit listener are set up once and shared, as is
 * the state inside the modules, so the cleanup between tests destroys the windows and resets the
 * app.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { pageListens } from '#bridge/channel';
import { openBridge } from '../shell/bridge';
import { BrowserWindow, Tray, app } from '../shell/testing/electron';
import {
  registerWindowControlHandlers,
  createMainWindow,
  blockingMainWindow,
  initialBounds,
  interceptQuit,
  mainWindow,
  reopenMainWindow,
} from './main-window';
import { createTray, trayEntries } from './tray';

vi.mock('electron', () => import('../shell/testing/electron'));

// Once for all tests: interceptQuit adds a listener at each call, so a second call would make one
// quit ask the page twice and break the count of questions below.
beforeAll(() => {
  openBridge();
  registerWindowControlHandlers();
  interceptQuit();
});
afterEach(() => {
  // Destroying skips the close event, whose handler on the main window would prevent closing and
  // ask the page.
  for (const window of BrowserWindow.getAllWindows()) window.destroy();
  app.ended = false;
  vi.unstubAllGlobals();
});

function start(platform: NodeJS.Platform) {
  // The platform is read when a window closes, not on import, so a stub set this late still takes
  // effect.
  vi.stubGlobal('process', { ...process, platform });
  const window = createMainWindow() as unknown as BrowserWindow;
  const page = window.webContents;
  const recorder = new BrowserWindow();
  return {
    window,
    page,
    listen: () => page.tell(pageListens, 'onWindowCloseRequest', true),
    // Takes all messages out of the record, so a second call reports just what was sent since, and
    // other messages are lost.
    questions: () => page.sent.splice(0).filter(([name]) => name === 'on-window-close-request'),
    open: () => ({ main: !!mainWindow(), recorder: !recorder.isDestroyed(), program: !app.ended }),
  };
}

const all = { main: true, recorder: true, program: true };
const nothing = { main: false, recorder: false, program: false };

test.each([
  ['linux', 'close', nothing],
  ['win32', 'quit', nothing],
  ['darwin', 'quit', nothing],
  ['darwin', 'close', { main: false, recorder: true, program: true }],
] as const)('on %s a %s is deferred until the page confirms', async (platform, way, after) => {
  const { window, page, listen, questions, open } = start(platform);
  listen();
  // A declined quit must not turn a later close into a quit.
  app.quit();
  // On macOS the close handler sets quitting back to false, so the confirmation destroys the main
  // window and leaves the recorder open. After a second quit it stays true and everything goes.
  if (way === 'quit') app.quit();
  else window.close();
  expect(questions()).toHaveLength(2);
  expect(open()).toEqual(all);
  page.tell('force-window-close');
  await expect.poll(() => open()).toEqual(after);
});

test('the page is told that Windows is shutting down, and may save', () => {
  const { window, page, questions, open } = start('win32');
  window.emit('query-session-end');
  expect(page.sent.map(([name]) => name)).toContain('session-end');
  expect([questions(), open()]).toEqual([[], all]);
});

test('a page that never subscribed, or is dead, closes without confirmation', () => {
  const first = start('linux');
  first.window.close();
  expect(first.open()).toEqual(nothing);
  // The first close ended the app. Without this reset the last check would find the program ended
  // even if the second close had not quit.
  app.ended = false;
  const second = start('linux');
  second.listen();
  second.page.emit('render-process-gone', {}, { reason: 'clean-exit' });
  second.window.close();
  expect(second.open()).toEqual(nothing);
});

test('macOS: the tray reopens the window and its page receives the action once', async () => {
  const { page, listen } = start('darwin');
  createTray();
  listen();
  page.tell('update-user-status', true);
  page.tell('force-window-close');
  await expect.poll(mainWindow).toBeUndefined();
  Tray.choose('Nuevo');
  // The window exists by now, so this choice discards the held action and delivers it anew, which
  // leaves one message instead of two.
  Tray.choose('Nuevo');
  const next = mainWindow()?.webContents as unknown as typeof page;
  next.tell(pageListens, 'onTrayAction', true);
  expect(next.sent).toEqual([['tray-action', 'new']]);
});

test('a tray choice is dropped when nobody turns out to be signed in', async () => {
  const { page } = start('linux');
  createTray();
  page.tell('update-user-status', true);
  Tray.choose('Nuevo');
  page.tell('update-user-status', false);
  page.tell(pageListens, 'onTrayAction', true);
  expect(page.sent).toEqual([]);
});

test('the window fits the display, even on a small laptop', () => {
  const laptop = { x: 0, y: 25, width: 1280, height: 672 };
  expect(initialBounds(laptop)).toEqual({ ...laptop, minWidth: 1000, minHeight: 672 });
  // The window is centred in the work area: x is (1920 - 1400) / 2 = 260, and y is 25 +
  // floor((1055 - 900) / 2) = 25 + 77 = 102.
  const wide = initialBounds({ x: 0, y: 25, width: 1920, height: 1055 });
  expect(wide).toMatchObject({ x: 260, y: 102, width: 1400, height: 900, minHeight: 800 });
});

test.each([
  [{ isLoggedIn: true, isRecording: true }, ['Cerrar']],
  [{ isLoggedIn: true, isRecording: false }, ['Abrir', 'Nuevo', '-', 'Cerrar']],
  [{ isLoggedIn: false, isRecording: false }, ['Abrir VELDO', 'Cerrar']],
])('the tray offers for %j: %j', (state, labels) => {
  expect(trayEntries(state).map((e) => (e === 'separator' ? '-' : e.label))).toEqual(labels);
});

test('a blocking window is not modal on macOS, where it would be a sheet without a close button', () => {
  const isModal = (platform: NodeJS.Platform) => blockingMainWindow(platform).modal;
  expect([isModal('win32'), isModal('linux'), isModal('darwin')]).toEqual([true, true, false]);
});

test('macOS: the main window is opened again if it was closed, and restored if it was minimized', () => {
  const { window } = start('darwin');
  window.destroy();
  reopenMainWindow();
  const reopened = mainWindow();
  expect(reopened).toBeDefined();

  const restore = vi.fn();
  Object.assign(reopened ?? {}, { isMinimized: () => true, restore });
  reopenMainWindow();
  expect(restore).toHaveBeenCalledOnce();
  expect(mainWindow()).toBe(reopened);
});
