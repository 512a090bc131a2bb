/*
 * Tests the recorder in a browser, with a canvas stream in place of the screen and a stub in place
 * of the desktop process. Tests call `press` and `prepare` as that process would, and `sent`
 * collects what the recorder answers. The red of the canvas serves as a clock: a test changes it,
 * waits until frames of that red have been read, presses, and then reads the red of the picture to
 * learn which moment it shows.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

import type {
  GlobalClick,
  PressMoment,
  RecordingResult,
  ScreenSource,
} from '#model/capture/records';
import type { desktop } from '#page/outside/desktop';
import { ScreenRecorder } from './screen-recorder';

const source: ScreenSource = {
  id: 'screen:1:0',
  name: 'Screen',
  thumbnail: null,
  display_id: '1',
  scaleFactor: 1,
};
const display = { displayWidth: 640, displayHeight: 480, scaleFactor: 1, platform: 'linux' };
/**
 * Without window bounds the picture covers the whole display of 640 by 480. A click without a
 * point counts as a press of Enter.
 */
const click = (change: Partial<GlobalClick> = {}) =>
  ({ ...display, windowBounds: null, clickPoint: { x: 100, y: 50 }, ...change }) as GlobalClick;

/** The messages sent to the desktop process, in order. */
let sent: string[];
let press: (click: GlobalClick, moment?: PressMoment) => void;
let prepare: (moment: PressMoment) => void;
/** The red channel of the recorded screen. */
let red: number;
/** The red of each frame that the recorder has read. */
let framesRead: (number | undefined)[];
let results: RecordingResult[];
let recorder: ScreenRecorder;
let drawing: ReturnType<typeof setInterval>;

beforeEach(() => {
  sent = [];
  results = [];
  red = 0;
  framesRead = [];
  // Keeps the name and the boolean arguments only: `setPauseState(true)` becomes "pause true",
  // while `startTrackingWindow(source)` is just "track".
  const sender =
    (name: string) =>
    (...values: unknown[]) =>
      void sent.push([name, ...values.filter((value) => typeof value === 'boolean')].join(' '));
  vi.stubGlobal('desktopApi', {
    chooseCaptureSource: async () => {},
    startTrackingWindow: sender('track'),
    stopTrackingWindow: sender('untrack'),
    setPauseState: sender('pause'),
    sendCaptureComplete: sender('complete'),
    restoreRecordingWindow: sender('restore'),
    onPrepareCapture(callback) {
      prepare = callback;
      return () => {};
    },
    onGlobalClick(callback) {
      // The default is evaluated at each call, so a press without a moment happens now.
      press = (pressed, moment = now()) => callback(pressed, moment);
      return () => {};
    },
  } satisfies Partial<typeof desktop>);

  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: 640, height: 480 });
  const context = canvas.getContext('2d');
  let turn = 0;
  drawing = setInterval(() => {
    if (!context) return;
    // The blue alternates between 128 and 129, so each drawing differs from the last even while
    // the red stays the same.
    context.fillStyle = `rgb(${red} ${red} ${128 + (turn++ % 2)})`;
    context.fillRect(0, 0, 640, 480);
  }, 15);
  // Each call captures a new stream, so a recorder that stops its tracks does not end the stream
  // of another.
  vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockImplementation(async () =>
    canvas.captureStream(60),
  );
  // Taken before the spy replaces it, or the mock would call itself.
  const { copyTo } = VideoFrame.prototype;
  const pixel = new OffscreenCanvas(1, 1).getContext('2d');
  vi.spyOn(VideoFrame.prototype, 'copyTo').mockImplementation(async function (
    this: VideoFrame,
    ...target
  ) {
    pixel?.drawImage(this, 0, 0);
    const [shown] = pixel?.getImageData(0, 0, 1, 1).data ?? [];
    const layout = await copyTo.apply(this, target);
    // Pushed after the copy, so a frame whose copy fails is not counted as read.
    framesRead.push(shown);
    return layout;
  });
  // `results` gets a new array before each test. This constant ties the recorder to the array of
  // its own test, even if it delivers late.
  const delivered = results;
  recorder = new ScreenRecorder((result) => delivered.push(result));
});
afterEach(() => {
  clearInterval(drawing);
  // Must come before the globals are restored, because stopping still sends a message to the stub.
  recorder.stopRecording();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const now = () => ({ pressedAt: Date.now(), overlays: [] });
/** A press before the first frame would find no picture on a busy machine. */
async function start(withAudio = false) {
  await recorder.startRecording({ source, withAudio, withCamera: false });
  await waitForFrames(1);
}
const frames = () => recorder.view.getState().frames;
const expectPictures = (length: number) => expect.poll(frames).toHaveLength(length);
/** A video encoder may take 30 s for its last frames. */
const expectResults = (length: number) =>
  expect.poll(() => results, { timeout: 60_000 }).toHaveLength(length);
/** Waits until the recorder has read this many frames with the present red. */
const waitForFrames = (count: number) =>
  expect
    .poll(() => framesRead.filter((shown) => shown === red).length)
    .toBeGreaterThanOrEqual(count);
async function redOf(picture: Blob): Promise<number | undefined> {
  // One pixel is enough, since the whole canvas has a single colour.
  const context = new OffscreenCanvas(1, 1).getContext('2d');
  context?.drawImage(await createImageBitmap(picture), 0, 0);
  return context?.getImageData(0, 0, 1, 1).data[0];
}
const count = (what: string) => sent.filter((line) => line === what).length;

test('a click keeps its surroundings from before the pointer came, until its picture is edited', async () => {
  await start();
  await waitForFrames(3);
  const arrivedAt = Date.now();
  // Frames read so far are dark, with red 0. Those from now on are brighter, and stand for the
  // time when the pointer covers the label.
  red = 200;
  await waitForFrames(10);
  // The pointer is still 300 pixels to the right one second before the red changes, and arrives at
  // the moment of the change.
  const pointerPath = [
    { x: 300, y: 0, at: arrivedAt - 1000 },
    { x: 0, y: 0, at: arrivedAt },
  ];
  press(click(), { ...now(), pointerPath });
  await expectPictures(1);
  const strip = await frames()[0]?.labelStrip?.bytes();
  // The strip has one byte per pixel in rows of 840, so row 90 is read at 90 * 840 + 420 = 76020.
  // Row 30 has to be darker, as it comes from a frame before the pointer arrived.
  const brightnessAt = (y: number) => strip?.[y * 840 + 420] ?? 0;
  expect(brightnessAt(90) - brightnessAt(30)).toBeGreaterThan(20);

  recorder.updateFrame(0, { description: 'A name' });
  expect(frames()[0]?.labelStrip).toBeDefined();
  recorder.updateFrame(0, { frame: new Blob() });
  expect(frames()[0]?.labelStrip).toBeUndefined();
});

test('presses become pictures in their order, and each is acknowledged once', async () => {
  await start();
  // The picture is cut to the window and the point moves with it: 100 - 60 = 40 and 50 - 20 = 30.
  const windowBounds = { x: 60, y: 20, width: 200, height: 100 };
  press(click());
  press(click({ windowBounds, isRightClick: true }));
  // A window 19 pixels wide gives no picture but is still acknowledged, hence three pictures for
  // four presses.
  press(click({ windowBounds: { ...windowBounds, x: 90, width: 19 } }));
  press(click({ clickPoint: undefined }));
  await expectPictures(3);
  expect(count('complete')).toBe(4);
  expect(frames().map(({ width, height, clickPoint }) => [width, height, clickPoint])).toEqual([
    [640, 480, { x: 100, y: 50 }],
    [200, 100, { x: 40, y: 30 }],
    [640, 480, undefined],
  ]);
  expect(frames().map(({ isEnterPress }) => isEnterPress)).toEqual([undefined, undefined, true]);
  expect(frames().map(({ isRightClick }) => isRightClick)).toEqual([undefined, true, undefined]);
  const picture = await createImageBitmap(frames()[1]?.frame ?? new Blob());
  expect([picture.width, picture.height]).toEqual([200, 100]);

  recorder.stopRecording();
  // A press after the stop is acknowledged as the fifth, but leaves the click count at 3.
  press(click());
  await expectResults(1);
  expect(count('complete')).toBe(5);
  expect(results[0]).toMatchObject({ clickCount: 3, hasAudio: false });
  expect(results[0]?.file?.name).toMatch(/^recording-[\dT-]+\.\d{3}Z\.webm$/);
  expect(results[0]?.videoDimensions).toEqual({ width: 640, height: 480 });
});

test('an early grab is used only for its own press', async () => {
  await start();
  await waitForFrames(2);
  const early = now();
  // The same moment goes to `prepare` and later to `press`. Its `pressedAt` is what links the two.
  prepare(early);
  red = 100;
  // Enough for the frame before the press to be evicted.
  await waitForFrames(31);
  press(click(), early);
  // Nobody accepts this grab, which is made while the red is 100. If the next press took it, the
  // second picture would not show 200.
  prepare(now());
  red = 200;
  await waitForFrames(2);
  press(click());
  await expectPictures(2);
  expect(await Promise.all(frames().map(({ frame }) => redOf(frame)))).toEqual([0, 200]);
});

test.each([-3_600_000, 3_600_000])(
  'after the clock was set by %d ms a picture still shows the moment before its press',
  async (change) => {
    await start();
    await waitForFrames(2);
    press(click());
    await expectPictures(1);
    // Taken before the spy, as the mock adds the change to the true time. An hour either way puts
    // the second press far from the first by the clock, though only a few frames lie between them.
    const { now: unchanged } = Date;
    vi.spyOn(Date, 'now').mockImplementation(() => unchanged() + change);
    red = 200;
    await waitForFrames(3);
    press(click());
    await expectPictures(2);
    expect(await Promise.all(frames().map(({ frame }) => redOf(frame)))).toEqual([0, 200]);
  },
);

test('pictures keep the order of their presses when an earlier one waits longer for its frame', async () => {
  await start();
  // This press claims to lie 300 ms ahead, so its frame comes later than that of the second press.
  // The x of each point tells the pictures apart.
  press(click({ clickPoint: { x: 1, y: 1 } }), { pressedAt: Date.now() + 300, overlays: [] });
  press(click({ clickPoint: { x: 2, y: 2 } }));
  await expectPictures(2);
  expect(frames().map(({ clickPoint }) => clickPoint?.x)).toEqual([1, 2]);
});

test('a frame that cannot be read costs no other picture', async () => {
  // Only the first copy fails. Later ones fall back to the mock of `beforeEach`, and `start` waits
  // for one of them.
  vi.spyOn(VideoFrame.prototype, 'copyTo').mockRejectedValueOnce(new Error('The card is gone'));
  await start();
  press(click());
  await expectPictures(1);
  expect(count('complete')).toBe(frames().length);
});

test('a full list pauses the recording until a picture is deleted', async () => {
  await start();
  // The presses do not wait for one another, because pictures still in the queue count towards the
  // limit as well.
  for (let i = 0; i < 100; i++)
    press(click({ windowBounds: { x: 0, y: 0, width: 30, height: 30 } }));
  await expect.poll(frames, { timeout: 100_000 }).toHaveLength(100);
  expect(recorder.view.getState().isStepLimitReached).toBe(false);
  press(click());
  await expect.poll(() => count('complete')).toBe(101);
  // The order matters: the recording is paused and its window restored before the press is
  // acknowledged.
  expect(sent.slice(-3)).toEqual(['pause true', 'restore', 'complete']);
  expect(frames()).toHaveLength(100);

  recorder.resume();
  // Resuming has no effect while the list is full.
  expect(recorder.view.getState().isPaused).toBe(true);
  recorder.deleteCurrentFrame();
  // Deleting a picture lifts the limit but does not resume by itself.
  expect(recorder.view.getState()).toMatchObject({ isPaused: true, isStepLimitReached: false });
  recorder.resume();
  press(click());
  await expectPictures(100);
});

test('hasAudio is true with a microphone, and false if it is refused or delivers nothing', async () => {
  // Until then, the page may not play sound.
  await userEvent.click(document.body);
  const streamOf = (audio: AudioContext) => {
    const microphone = audio.createMediaStreamDestination();
    const hum = audio.createOscillator();
    hum.connect(microphone);
    hum.start();
    return microphone.stream;
  };
  // Made now because `AudioContext` is stubbed away before this stream is used.
  const unmeasured = streamOf(new AudioContext());
  const dead = new AudioContext();
  // A suspended context produces no sound, so its stream stands for a microphone that delivers
  // nothing.
  await dead.suspend();
  const microphone = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  microphone.mockImplementation(async () => streamOf(new AudioContext()));
  await start(true);
  recorder.toggleMute();
  expect(recorder.view.getState()).toMatchObject({ error: null, isMuted: true });
  press(click());
  await expectPictures(1);
  recorder.stopRecording();
  await expectResults(1);
  expect(results).toMatchObject([{ hasAudio: true, file: expect.any(File) }]);

  const error = 'Could not access microphone. Recording will continue without audio.';
  // Stops at once, since only the state after the start and the delivered result matter.
  const startAnother = async () => {
    const another = new ScreenRecorder((result) => results.push(result));
    await another.startRecording({ source, withAudio: true, withCamera: false });
    another.stopRecording();
    return another.view.getState();
  };
  microphone.mockResolvedValue(streamOf(dead));
  expect(await startAnother()).toMatchObject({ hasMicrophone: false, error });
  microphone.mockRejectedValue(new Error('refused'));
  expect(await startAnother()).toMatchObject({ hasMicrophone: false, error });
  microphone.mockResolvedValue(unmeasured);
  // Without `AudioContext` the level cannot be measured, which must neither cost the recording its
  // microphone nor show an error.
  vi.stubGlobal('AudioContext', undefined);
  expect(await startAnother()).toMatchObject({ hasMicrophone: true, error: null });
  await expectResults(4);
  expect(results.slice(1, 3)).toMatchObject([{ hasAudio: false }, { hasAudio: false }]);
});

test('a video recorder that fails delivers the pictures once, without a video', async () => {
  // Replaced when the fake recorder starts, so calling it earlier does nothing.
  let fail = () => {};
  vi.stubGlobal(
    'MediaRecorder',
    class extends EventTarget {
      state = 'recording';
      start() {
        fail = () => {
          // The state changes before the events, and "stop" follows "error", as with a real
          // MediaRecorder.
          this.state = 'inactive';
          this.dispatchEvent(new Event('error'));
          this.dispatchEvent(new Event('stop'));
        };
      }
    },
  );
  await start();
  press(click());
  // The picture is still being encoded when the recorder fails.
  await expect.poll(() => count('complete')).toBe(1);
  fail();
  // Stopping after the failure must not deliver a second result.
  recorder.stopRecording();
  await expectResults(1);
  expect(results[0]).toMatchObject({ file: undefined, clickCount: 1 });
});

test('a source that cannot be recorded is an error, and presses are still acknowledged', async () => {
  vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockRejectedValue(
    new DOMException('It has gone', 'NotFoundError'),
  );
  await recorder.startRecording({ source, withAudio: false, withCamera: false });
  expect(recorder.view.getState()).toMatchObject({
    recorderState: 'error',
    error: 'Failed to start recording: (NotFoundError) It has gone',
  });
  // "pause false" comes from the constructor. Tracking begins before the stream is opened, so the
  // failure has to end it.
  expect(sent).toEqual(['pause false', 'track', 'untrack']);
  press(click());
  expect(count('complete')).toBe(1);
  expect(results).toEqual([]);
});

test('a source that closes while the microphone opens is an error', async () => {
  // Opened beforehand and then returned by the mock, so that the test holds the very stream that
  // the recorder gets.
  const stream = await navigator.mediaDevices.getDisplayMedia();
  vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockResolvedValue(stream);
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => {
    // `stop()` fires no "ended" event, so the recorder can notice this only by the state of the
    // track. The refused microphone alone would not end the recording.
    for (const track of stream.getTracks()) track.stop();
    throw new Error('refused');
  });
  await recorder.startRecording({ source, withAudio: true, withCamera: false });
  expect(recorder.view.getState()).toMatchObject({
    recorderState: 'error',
    error: 'Failed to start recording: (Error) The source has closed.',
  });
});
