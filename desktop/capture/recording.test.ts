/*
 * Follows a recording on Linux from its start to each way it can end, through the same messages
 * that the pages send. The tests read the outcome from the simulated windows: their visibility,
 * their bounds and the list of messages sent to them. The clock is simulated as well, so
 * `Date.now()` moves only when a test advances it, and times can be compared exactly. The
 * recording module keeps its session between tests, so destroying all windows after each test also
 * has to end the session.
 */
import { EventEmitter } from 'node:events';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { pageListens } from '#bridge/channel';
import type { PressMoment } from '#model/capture/records';
import { openBridge } from '../shell/bridge';
import { createMainWindow, mainWindow } from '../windows/main-window';
import { registerRecordingHandlers } from './recording';
import { app, BrowserWindow, dialog, screen } from './testing/electron';

const hook = vi.hoisted(() => ({ uIOhook: undefined as unknown }));
const input = Object.assign(new EventEmitter(), { running: 0, start: () => {}, stop: () => {} });
hook.uIOhook = input;
// Counts starts minus stops, so a hook left running shows as 1 and one stopped twice as -1.
input.start = () => void input.running++;
input.stop = () => void input.running--;

vi.mock('electron', () => import('./testing/electron'));
vi.mock('uiohook-napi', () => hook);
// As on Windows without the package's binary.
vi.mock('get-windows', () => ({ activeWindow: () => Promise.resolve(undefined) }));

const source = { id: 'screen:1:0', name: '', thumbnail: null, display_id: '1', scaleFactor: 1 };
const asFake = (window: unknown) => window as BrowserWindow;

let main: BrowserWindow;

// Stubbed once for the whole file. `restoreAllMocks` does not undo it, so a test that changes
// `process` has to put it back itself.
beforeAll(() => {
  vi.stubGlobal('process', { ...process, platform: 'linux', env: { DISPLAY: ':0' } });
  openBridge();
  registerRecordingHandlers();
});
beforeEach(() => {
  vi.useFakeTimers();
  main = asFake(createMainWindow());
});
afterEach(async () => {
  await vi.advanceTimersByTimeAsync(1000);
  for (const window of BrowserWindow.getAllWindows()) window.destroy();
  // Ending a session is asynchronous. It has to finish on the simulated clock, before the next
  // test opens a recording.
  await vi.advanceTimersByTimeAsync(0);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Starts a recording, and reports its source as the page would. */
async function record(config: object = {}): Promise<BrowserWindow> {
  main.webContents.tell('show-recorder-window', { source, ...config });
  await vi.advanceTimersByTimeAsync(0);
  // The ripple's window is added only after this point, so the last window is the recording
  // window.
  const window = asFake(BrowserWindow.getAllWindows().at(-1));
  window.webContents.tell('start-tracking-window', source);
  await vi.advanceTimersByTimeAsync(0);
  return window;
}
/**
 * The place is far from the recording window, whose own clicks do not count. After 40 ms the
 * click's message has been sent, so tests find the moment of the press at `Date.now() - 40`.
 */
const press = async () => {
  input.emit('mousedown', { x: 10, y: 10 });
  await vi.advanceTimersByTimeAsync(40);
};
/** Returns what remains of a recording. */
async function remains(window: BrowserWindow) {
  // Lets an ending that has just begun finish.
  await vi.advanceTimersByTimeAsync(0);
  return { window: !window.isDestroyed(), hooks: input.running, main: main.visible };
}
const nothing = { window: false, hooks: 0, main: true };
const clicks = (window: BrowserWindow) =>
  window.webContents.sent.filter(([name]) => name === 'global-click').length;

test('a press hides the recording window until its page has responded, or for 3 s', async () => {
  const window = await record();
  expect(main.visible).toBe(false);
  await press();
  expect([window.visible, clicks(window)]).toEqual([false, 1]);
  // Asking for the window brings it back even before the page has reported its picture as
  // complete.
  window.webContents.tell('restore-recording-window');
  expect(window.visible).toBe(true);
  window.webContents.tell('capture-complete');

  await vi.advanceTimersByTimeAsync(400);
  await press();
  expect([window.visible, clicks(window)]).toEqual([false, 2]);
  // This time the page does not respond, and the window returns by itself.
  await vi.advanceTimersByTimeAsync(3000);
  expect(window.visible).toBe(true);
});

test('on macOS, a click on the Dock icon brings a minimized recording window back', async () => {
  const restore = vi.fn();
  Object.assign(await record(), { isMinimized: () => true, restore });
  app.emit('activate');
  expect(restore).toHaveBeenCalledOnce();
});

test('a failed coordinate conversion drops only that press, and display changes are picked up', async () => {
  const window = await record();
  const bounds = { x: 0, y: 0, width: 1280, height: 720 };
  // Both displays now contain the point (10, 10), and the recorded one, with id 1, comes second.
  // Finding a display by the point alone would give the mirror.
  const changed = { ...screen.getPrimaryDisplay(), bounds };
  // A projector mirrors the display.
  vi.spyOn(screen, 'getAllDisplays').mockReturnValue([{ ...changed, id: 2 }, changed]);
  vi.spyOn(screen, 'screenToDipPoint').mockImplementationOnce(() => {
    throw new Error('no such place');
  });
  // An error here would crash the app.
  await press();
  expect(clicks(window)).toBe(0);
  await press();
  // The new size shows that the display is looked up again for a press, not remembered from the
  // start.
  const [, message] = window.webContents.sent.at(-1) ?? [];
  expect(message).toMatchObject({ displayWidth: 1280, displayHeight: 720 });
});

test('presses are ignored when tracking stops before the display lookup has finished', async () => {
  const window = await record();
  window.webContents.tell('start-tracking-window', source);
  // Sent before the lookup begun by the line above can finish. Its late result must not turn
  // tracking on again.
  window.webContents.tell('stop-tracking-window');
  await vi.advanceTimersByTimeAsync(0);
  await press();
  expect(clicks(window)).toBe(0);
});

test('one window shows all ripples: each ends with the next press, and a press on it counts', async () => {
  const window = await record();
  const ripple = asFake(BrowserWindow.getAllWindows().at(-1));
  expect([ripple.options.focusable, ripple.visible]).toEqual([false, false]);
  for (const count of [1, 2, 3]) {
    await press();
    expect([clicks(window), ripple.visible]).toEqual([count, false]);
    window.webContents.tell('capture-complete');
    expect(ripple.visible).toBe(true);
    // The ripple is 120 wide and centred on the press: 10 - 60 = -50. It therefore covers the
    // place of the next press, which has to count all the same.
    expect(ripple.getBounds()).toEqual({ x: -50, y: -50, width: 120, height: 120 });
    await vi.advanceTimersByTimeAsync(400);
  }
  // Together with the 400 ms in the loop, this is 600 ms without another press, after which the
  // ripple ends by itself.
  await vi.advanceTimersByTimeAsync(200);
  expect(ripple.visible).toBe(false);
  // The main window, the recording window and one ripple window, even after three presses.
  expect(BrowserWindow.getAllWindows()).toHaveLength(3);
  window.webContents.tell('cancel-recording');
  expect(ripple.isDestroyed()).toBe(true);
});

test('the page is told where the recording window and the last ripple were', async () => {
  const window = await record();
  const overlaysOfPress = async () => {
    await press();
    const [, , moment] = window.webContents.sent.at(-1) ?? [];
    window.webContents.tell('capture-complete');
    return (moment as PressMoment).overlays;
  };
  // Areas are fractions of the display, here 1920 by 1080, so they do not depend on the size of
  // the picture.
  const area = { x: 1600 / 1920, y: 800 / 1080, width: 300 / 1920, height: 260 / 1080 };
  // Taken before the press, which advances the clock. A window counts as gone only 20 ms after the
  // press that hides it.
  const goneAt = Date.now() + 20;
  expect((await overlaysOfPress()).at(-1)).toMatchObject({ kind: 'window', area, goneAt });
  // A window that was hidden before the press is not in the picture, so only the ripple remains in
  // the list.
  window.hide();
  await vi.advanceTimersByTimeAsync(400);
  const ripple = { kind: 'ripple', shownAt: Date.now() - 400, goneAt: Date.now() + 20 };
  expect(await overlaysOfPress()).toMatchObject([ripple]);
});

test('the page is told the way of the pointer to a click, and where it rested', async () => {
  const window = await record();
  // Separates the place noted at the start from the first move. With less than 15 ms between them,
  // the move at 0 would be dropped too.
  await vi.advanceTimersByTimeAsync(100);
  const start = Date.now();
  // The move at 5 is dropped when the one at 10 arrives, since that is less than 15 ms after the
  // move at 0. The move at 405 replaces nothing: the last but one before it was at 10. So a fast
  // movement is thinned out, but its latest place is always kept.
  for (const [time, x] of [
    [0, 300],
    [5, 200],
    [10, 110],
    [400, 12],
    [405, 10],
  ] as const) {
    vi.advanceTimersByTime(start + time - Date.now());
    input.emit('mousemove', { x, y: 10 });
  }
  await vi.advanceTimersByTimeAsync(300);
  await press();
  const [, , moment] = window.webContents.sent.at(-1) ?? [];
  // Places are relative to the press at x = 10, so 300 becomes 290. The first entry, 490, is where
  // the cursor was when tracking began.
  expect((moment as PressMoment).pointerPath).toEqual([
    { x: 490, y: 0, at: expect.any(Number) },
    { x: 290, y: 0, at: start },
    { x: 100, y: 0, at: start + 10 },
    { x: 2, y: 0, at: start + 400 },
    { x: 0, y: 0, at: start + 405 },
  ]);
});

// Places and ripples noted before the change have to be moved to the new clock. With the clock an
// hour back, they would otherwise lie after the press and be left out of the path; with 200 ms
// back, they would seem 200 ms too recent.
test.each([-3_600_000, -200, 3_600_000])(
  'when the clock is set by %d ms, no click is lost, and earlier events keep their distance in time',
  async (change) => {
    const window = await record();
    input.emit('mousemove', { x: 30, y: 10 });
    await vi.advanceTimersByTimeAsync(100);
    await press();
    window.webContents.tell('capture-complete');
    vi.setSystemTime(Date.now() + change);
    await vi.advanceTimersByTimeAsync(400);
    await press();
    const pressedAt = Date.now() - 40;
    expect(clicks(window)).toBe(2);
    // The move was 100 + 40 + 400 = 540 ms before the second press, and the ripple appeared 400 ms
    // before it, whatever the clock says.
    expect(window.webContents.sent.at(-1)?.[2]).toMatchObject({
      pressedAt,
      overlays: [{ kind: 'ripple', shownAt: pressedAt - 400 }, { goneAt: pressedAt + 20 }],
      pointerPath: [{ x: 490 }, { x: 20, at: pressedAt - 540 }],
    });
  },
);

test('Enter is stamped before the slow query for the cursor', async () => {
  const window = await record({ captureWithEnter: true });
  Object.assign(screen, {
    // Stands for a query that takes 50 ms. A time taken after it would be 50 ms late, and the page
    // would choose its frame by that.
    getCursorScreenPoint() {
      vi.advanceTimersByTime(50);
      return { x: 10, y: 10 };
    },
  });
  const pressedAt = Date.now();
  input.emit('keydown', { keycode: 28 });
  expect(window.webContents.sent.at(-1)).toMatchObject(['prepare-capture', { pressedAt }]);
});

test('a crashed main page is closed without a question, since the recording is on disk', async () => {
  const window = await record();
  await press();
  main.webContents.emit('render-process-gone', {}, { reason: 'crashed' });
  // If the question is not open under this text, nothing is answered and the windows remain, so
  // the test fails below.
  dialog.open.get('The page has stopped working.')?.('Close');
  await vi.advanceTimersByTimeAsync(0);
  expect([main.isDestroyed(), window.isDestroyed()]).toEqual([true, true]);
});

test('the window moves between panel, tag and editor, and is restored inside the work area', async () => {
  const window = await record();
  const after = (channel: string) => {
    window.webContents.tell(`${channel}-recording-window`);
    return [...Object.values(window.getBounds()), window.level];
  };
  // Each row is x, y, width, height and level. Panel and editor keep 20 from the corner: 1920 -
  // 300 - 20 = 1600 and 1080 - 260 - 20 = 800. The tag touches the right edge at half the height:
  // (1080 - 56) / 2 = 512.
  const panel = [1600, 800, 300, 260, 'screen-saver'];
  const tag = [1775, 512, 145, 56, 'screen-saver'];
  const editor = [1050, 460, 850, 600, 'floating'];
  // Each change is requested twice, since a repeated request must not move the window again.
  expect([after('collapse'), after('collapse')]).toEqual([tag, tag]);
  expect(after('expand-from-collapsed')).toEqual(panel);
  expect([after('expand'), after('expand')]).toEqual([editor, editor]);
  // This is the system's event after minimizing, while `after('restore')` below is the page's
  // request to come forward, which must change neither bounds nor level.
  window.emit('restore');
  const restoredEditor = [1070, 480, 850, 600, 'floating'];
  expect(after('restore')).toEqual(restoredEditor);
  expect([after('shrink'), after('shrink')]).toEqual([panel, panel]);
  window.emit('restore');
  expect(window.getBounds()).toMatchObject({ x: 1600, y: 720 });
  // The editor returns to where it was last, not to its first place.
  expect(after('expand')).toEqual(restoredEditor);
});

test('clicks are ignored while the editor is open and for 500 ms after it, also when it was reopened', async () => {
  const window = await record();
  // The 500 ms begun by `shrink` are still running when the editor opens again. Their end must not
  // let clicks through, which the press after 600 ms checks.
  for (const state of ['expand', 'shrink', 'expand'])
    window.webContents.tell(`${state}-recording-window`);
  await vi.advanceTimersByTimeAsync(600);
  await press();
  window.webContents.tell('shrink-recording-window');
  await press();
  expect(clicks(window)).toBe(0);
  await vi.advanceTimersByTimeAsync(500);
  await press();
  expect(clicks(window)).toBe(1);
});

test('a cancelled close hides the main window again, but only during a recording', async () => {
  const window = await record();
  main.webContents.tell(pageListens, 'onWindowCloseRequest', true);
  main.close();
  // The main window appears to ask its question, although a recording hides it.
  expect(main.visible).toBe(true);
  main.webContents.tell('cancel-window-close');
  await press();
  expect([main.visible, clicks(window)]).toEqual([false, 1]);
  window.webContents.tell('cancel-recording');
  // The same answer without a recording must leave the main window visible.
  main.webContents.tell('cancel-window-close');
  expect(await remains(window)).toEqual(nothing);
});

test('pictures are not lost by a close or by a second start', async () => {
  const window = await record();
  await press();
  // The recording has a picture, so the close is refused and the page is asked instead. Only
  // `cancel-recording` below really ends it.
  window.close();
  expect(window.isDestroyed()).toBe(false);
  expect(window.webContents.sent.at(-1)).toEqual(['on-window-close-request']);
  const windows = BrowserWindow.getAllWindows();
  main.webContents.tell('show-recorder-window', { source });
  await vi.advanceTimersByTimeAsync(0);
  expect(BrowserWindow.getAllWindows()).toHaveLength(windows.length);

  window.webContents.tell('cancel-recording');
  expect(await remains(window)).toEqual(nothing);
});

test('a new recording replaces one without pictures and is not affected by its end', async () => {
  const first = await record();
  // The hook stops but reports an error. The old session must still end completely, and the new
  // one must start.
  vi.spyOn(input, 'stop').mockImplementationOnce(() => {
    input.running--;
    throw new Error('The hook is busy.');
  });
  const second = await record();
  // A late event of the replaced window must not end the session that is now current.
  first.emit('closed');
  await press();
  expect(clicks(second)).toBe(1);
  expect(await remains(second)).toEqual({ window: true, hooks: 1, main: false });
  second.webContents.tell('capture-complete');
  second.webContents.tell('cancel-recording');
  expect(await remains(first)).toEqual(nothing);
});

test('a finished recording is held until a main page subscribes', async () => {
  const window = await record();
  main.destroy();
  window.webContents.tell('recording-complete', 'id');
  // Delivery has created a new main window. `remains` reads this variable, so it has to be updated
  // first.
  main = asFake(mainWindow());
  expect(await remains(window)).toEqual(nothing);
  expect(main.webContents.sent).toEqual([]);
  main.webContents.tell(pageListens, 'onProcessRecording', true);
  expect(main.webContents.sent).toEqual([['process-recording', 'id']]);
});

test('a recording page that crashes or does not load ends the recording, and the main page looks for what is left', async () => {
  const window = await record();
  await press();
  window.webContents.emit('render-process-gone', {}, { reason: 'crashed' });
  expect(await remains(window)).toEqual(nothing);
  // Exactly one message: the session is cleared before its window is destroyed, so the window's
  // `closed` event does not report the loss again.
  expect(main.webContents.sent).toEqual([['recording-lost']]);
  vi.spyOn(BrowserWindow.prototype, 'loadURL').mockRejectedValueOnce(new Error('no page'));
  main.webContents.tell('show-recorder-window', { source });
  await vi.advanceTimersByTimeAsync(0);
  expect(BrowserWindow.getAllWindows()).toEqual([main]);
  // One for the crash and one for the page that did not load.
  expect(dialog.errors).toHaveLength(2);
});

const wayland = { env: { XDG_SESSION_TYPE: 'wayland' } };
const windows = { platform: 'win32' };

// With a window as source on Windows there is no obstacle to the hook, but the active-window query
// finds nothing, which leads to the other question.
test.each([
  ['Clicks cannot be captured', wayland, 'screen:1:0', 'Cancel', 0],
  ['Clicks cannot be captured', wayland, 'screen:1:0', 'Record the video', 1],
  ['No pictures can be taken of a single window', windows, 'window:1:0', 'Cancel', 0],
])('"%s" is said before the recording: %j, %s, %s', async (title, system, id, answer, opened) => {
  const { platform } = process;
  vi.stubGlobal('process', { ...process, ...system });
  const before = BrowserWindow.getAllWindows().length;
  main.webContents.tell('show-recorder-window', { source: { ...source, id } });
  await vi.advanceTimersByTimeAsync(0);
  // Nothing is opened until the question is answered.
  expect(BrowserWindow.getAllWindows()).toHaveLength(before);
  expect([...dialog.open.keys()]).toContain(title);
  dialog.open.get(title)?.(answer);
  await vi.advanceTimersByTimeAsync(0);
  expect(BrowserWindow.getAllWindows()).toHaveLength(before + opened);
  vi.stubGlobal('process', { ...process, platform, env: { DISPLAY: ':0' } });
});
