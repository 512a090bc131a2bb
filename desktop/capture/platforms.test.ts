/*
 * Runs the recording and screenshot handlers against simulated versions of Electron, the input
 * hook and the active-window query, to check what differs between macOS, Windows and Linux. A test
 * picks its platform by stubbing `process` and its Windows build through `system`; both have to be
 * in place before a recording window is created, because its protection is decided then. `record`
 * sends the messages that the pages would send, and `trace` emits one input event and notes what
 * the window does during the next half second. The handlers are registered once for all tests, so
 * timers, windows and globals are cleared after each.
 */
import { EventEmitter } from 'node:events';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { Point } from '#model/geometry';
import { openBridge } from '../shell/bridge';
import { createMainWindow } from '../windows/main-window';
import { registerRecordingHandlers } from './recording';
import { registerScreenshotHandlers } from './screenshots/handlers';
import { displayOfSource } from './sources';
import {
  BrowserWindow,
  desktopCapturer,
  dialog,
  screen,
  systemPreferences,
} from './testing/electron';

/**
 * Mock factories run before the imports are ready, so `EventEmitter` cannot be used in here. The
 * property is filled in below, and code that read it while loading would get undefined.
 */
const hook = vi.hoisted(() => ({ uIOhook: undefined as unknown }));
const input = Object.assign(new EventEmitter(), { start() {}, stop() {} });
hook.uIOhook = input;
/** The results of successive active-window queries. */
const active = vi.hoisted((): unknown[] => []);

const system = vi.hoisted(() => ({ release: '' }));

vi.mock('node:os', async (original) => ({
  ...(await original<object>()),
  // Read at each call, so that a test can change the release after the modules have loaded.
  release: () => system.release,
}));
vi.mock('electron', () => import('./testing/electron'));
vi.mock('uiohook-napi', () => hook);
vi.mock('get-windows', () => ({ activeWindow: async () => active.shift() }));

beforeAll(() => {
  openBridge();
  registerRecordingHandlers();
  registerScreenshotHandlers();
});
beforeEach(() => {
  vi.useFakeTimers();
  active.length = 0;
  system.release = '10.0.22631';
});
// Pending timers run out while the clock is still simulated and the windows still exist. `process`
// is put back last, so that closing the windows still sees the platform of the test.
afterEach(async () => {
  await vi.advanceTimersByTimeAsync(1000);
  for (const window of BrowserWindow.getAllWindows()) window.destroy();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * With 2 it turns the display's logical units into physical pixels, with 0.5 the reverse: a hook
 * event at (600, 400) on Windows is the point (300, 200).
 */
const scaled = (scale: number) => (point: Point) => ({ x: point.x * scale, y: point.y * scale });

/** Starts a recording on the given platform, on a display with scale factor 2. */
async function record(platform: string, id: string, config: object = {}): Promise<BrowserWindow> {
  vi.stubGlobal('process', { ...process, platform, env: {} });
  const bounds = { x: 0, y: 0, width: 1440, height: 900 };
  // Unlike the stubbed globals, these assignments are not undone after a test, so each recording
  // sets them again.
  Object.assign(systemPreferences, { isTrustedAccessibilityClient: () => true });
  Object.assign(screen, {
    getAllDisplays: () => [{ id: 1, bounds, workArea: bounds, scaleFactor: 2 }],
    getCursorScreenPoint: () => ({ x: 300, y: 200 }),
    // macOS has neither.
    dipToScreenPoint: platform === 'darwin' ? undefined : scaled(2),
    screenToDipPoint: platform === 'darwin' ? undefined : scaled(0.5),
  });
  createMainWindow();
  const source = { id, display_id: '1' };
  const [main] = BrowserWindow.getAllWindows();
  // Before a window is recorded, the program checks that it can find the one in front.
  if (id.startsWith('window:')) active.push({ id: 1, bounds });
  main?.webContents.tell('show-recorder-window', { source, ...config });
  // Opening waits for several promises first. The window has to be picked now, while it is the
  // last in the list, because the ripple's window is added behind it later.
  await vi.waitUntil(() => BrowserWindow.getAllWindows().length > 1);
  const window = BrowserWindow.getAllWindows().at(-1) as BrowserWindow;
  window.webContents.tell('start-tracking-window', source);
  await vi.advanceTimersByTimeAsync(0);
  return window;
}

/** Emits a hook event. Returns a timeline of what happens, in milliseconds, and the last message. */
async function trace(window: BrowserWindow, event: string, value: object) {
  // Times are rounded to steps of 10 ms. Within a step a change of visibility is noted before the
  // messages, whatever their real order, and hiding and showing again within one step goes
  // unnoticed.
  const seen: string[] = [];
  let { visible } = window;
  let message: unknown;
  input.emit(event, value);
  for (let time = 0; time < 500; time += 10) {
    // The first round advances by 0, so what follows from the event without a delay is noted at 0.
    await vi.advanceTimersByTimeAsync(time && 10);
    if (window.visible !== visible) seen.push(`${time} ${visible ? 'hidden' : 'shown'}`);
    visible = window.visible;
    // Emptying the list keeps a second trace from seeing these messages again.
    for (const [name, sent] of window.webContents.sent.splice(0)) {
      seen.push(`${time} ${String(name)}`);
      message = sent;
    }
  }
  return { seen, message };
}

const enter = { keycode: 28 };
const display = { displayWidth: 1440, displayHeight: 900, scaleFactor: 2 };

// The hook reports logical units on macOS and physical pixels on Windows, so the two places are
// the same point, and both give the click point (600, 400). Only a click on macOS waits 100 ms
// before its message; Enter does not.
test.each([
  ['darwin', { x: 300, y: 200 }, ['0 hidden', '0 prepare-capture', '100 global-click']],
  ['win32', { x: 600, y: 400 }, ['0 hidden', '0 prepare-capture', '0 global-click']],
])(
  '%s: a click and Enter conceal the window, then send their message',
  async (platform, place, wanted) => {
    const window = await record(platform, 'screen:1:0', { captureWithEnter: true });
    const whole = { ...display, platform, windowBounds: null };
    expect(await trace(window, 'mousedown', { ...place, button: 2 })).toEqual({
      seen: wanted,
      message: { ...whole, clickPoint: { x: 600, y: 400 }, isRightClick: true },
    });
    // This shows the window again at once. Otherwise the next trace would start with a hidden
    // window and could not note "0 hidden".
    window.webContents.tell('capture-complete');
    expect(await trace(window, 'keydown', enter)).toEqual({
      seen: ['0 hidden', '0 prepare-capture', '0 global-click'],
      message: whole,
    });
  },
);

test('win32: the active window is queried again while it is still one of ours', async () => {
  const window = await record('win32', 'screen:1:0', { captureActiveWindow: true });
  const bounds = { x: 200, y: 100, width: 800, height: 600 };
  // The first answer is the main window's id, so the query is repeated after 100 ms and finds
  // window 7. Its bounds are in physical pixels and are halved: 200, 100, 800, 600 becomes 100,
  // 50, 400, 300.
  active.push({ id: 1, bounds }, { id: 7, bounds });
  const { seen, message } = await trace(window, 'mousedown', { x: 600, y: 400 });
  expect(seen).toEqual(['0 hidden', '0 prepare-capture', '100 global-click']);
  expect(message).toMatchObject({ windowBounds: { x: 100, y: 50, width: 400, height: 300 } });
});

test('darwin: a click outside the recorded window is refused and the window is shown again', async () => {
  const window = await record('darwin', 'window:7:0');
  const bounds = { x: 100, y: 50, width: 400, height: 300 };
  // One answer for each press: window 8 is not the recorded one, window 7 is. The entry that
  // `record` adds has been used up by then.
  active.push({ id: 8, bounds }, { id: 7, bounds });
  const place = { x: 300, y: 200 };
  const { seen } = await trace(window, 'mousedown', place);
  expect(seen).toEqual(['0 hidden', '0 prepare-capture', '100 shown']);
  const { message } = await trace(window, 'mousedown', place);
  // For a single window the point is relative to its corner: 300 - 100 and 200 - 50.
  expect(message).toMatchObject({ clickPoint: { x: 200, y: 150 }, windowBounds: bounds });
});

test('macOS: panel and ripple can be above a full-screen program, and the Dock keeps the icon', async () => {
  const panel = await record('darwin', 'screen:1:0');
  const ripple = BrowserWindow.getAllWindows().at(-1);
  expect(ripple).not.toBe(panel);
  // Without `skipTransformProcessType`, Electron turns the program into one without a Dock icon to
  // get above full-screen programs.
  const spaces = { visible: true, visibleOnFullScreen: true, skipTransformProcessType: true };
  const options = { type: 'panel', fullscreenable: false, hasShadow: false };
  expect([panel, ripple]).toMatchObject([panel, ripple].map(() => ({ options, spaces })));
});

// The first two rows are on either side of build 19041. With a camera the panel stays unprotected
// on purpose, so its area is reported. Pictures of a single window need neither. On macOS
// protection is set, but not relied on, so the area is reported as well.
test.each([
  ['win32', '10.0.19041', 'screen:1:0', {}, true, 0],
  ['win32', '10.0.19040', 'screen:1:0', {}, false, 1],
  ['win32', '10.0.22631', 'screen:1:0', { withCamera: true }, false, 1],
  ['win32', '10.0.22631', 'window:7:0', {}, false, 0],
  // Newer versions may show the panel all the same.
  ['darwin', '24.0.0', 'screen:1:0', {}, true, 1],
])(
  '%s %s, %s %j: captures leave out the panel: %s; areas to remove from a picture: %d',
  async (platform, release, id, config, isProtected, count) => {
    system.release = release;
    const panel = await record(platform, id, config);
    expect(panel.isContentProtected()).toBe(isProtected);
    // No timer is advanced after the press, so the last message is still `prepare-capture` and not
    // the click.
    input.emit('mousedown', { x: 300, y: 200 });
    expect(panel.webContents.sent.at(-1)).toMatchObject([
      'prepare-capture',
      { overlays: { length: count } },
    ]);
  },
);

// Build 22000 is the first with transparent windows. The build is compared on Windows only:
// "10.8.0" on macOS would give build 0, yet both windows are transparent.
test.each([
  ['win32', '10.0.10240', 0],
  ['win32', '10.0.19045', 0],
  ['win32', '10.0.22000', 2],
  ['darwin', '10.8.0', 2],
])('%s %s: %d transparent windows for ripple and countdown', async (platform, release, count) => {
  system.release = release;
  await record(platform, 'screen:1:0');
  BrowserWindow.getAllWindows()[0]?.webContents.tell('countdown:start', '1', 3);
  await vi.advanceTimersByTimeAsync(0);
  const windows = BrowserWindow.getAllWindows() as BrowserWindow[];
  expect(windows.filter(({ options }) => options?.transparent)).toHaveLength(count);
});

test('Windows: no window asks for the moves of a pointer that it ignores', async () => {
  // Set on the prototype before any window exists, so that calls made during creation are seen
  // too. `contexts` holds the window of each call; the main window, first in the list, must not be
  // among them.
  const ignored = vi.spyOn(BrowserWindow.prototype, 'setIgnoreMouseEvents');
  const panel = await record('win32', 'screen:1:0');
  input.emit('mousedown', { x: 300, y: 200 });
  expect(new Set(ignored.mock.contexts)).toEqual(new Set(BrowserWindow.getAllWindows().slice(1)));
  expect(ignored.mock.contexts).toContain(panel);
  expect(ignored.mock.calls.filter(([, options]) => options?.forward)).toEqual([]);
});

test('macOS without Accessibility: the system asks, and the message names the terminal', async () => {
  vi.stubGlobal('process', { ...process, platform: 'darwin' });
  const isTrustedAccessibilityClient = vi.fn(() => false);
  Object.assign(systemPreferences, { isTrustedAccessibilityClient });
  const shown = vi.spyOn(dialog, 'showMessageBox');
  createMainWindow();
  // An empty config is enough, because the missing right is found before the source is looked at.
  BrowserWindow.getAllWindows()[0]?.webContents.tell('show-recorder-window', {});
  await vi.advanceTimersByTimeAsync(0);
  expect(isTrustedAccessibilityClient).toHaveBeenCalledWith(true);
  expect(JSON.stringify(shown.mock.lastCall?.at(-1))).toContain('allow the terminal');
});

test.each([
  ['x11', 1],
  ['wayland', 0],
])('on %s, starting a recording lists the sources %d times', async (session, times) => {
  vi.stubGlobal('process', { ...process, platform: 'linux', env: { XDG_SESSION_TYPE: session } });
  // The spy outlives a row, so its count has to start again at zero.
  const listed = vi.spyOn(desktopCapturer, 'getSources').mockClear();
  const source = { id: 'screen:1:0', display_id: '1', name: '', thumbnail: null, scaleFactor: 1 };
  await displayOfSource(source);
  expect(listed).toHaveBeenCalledTimes(times);
});
