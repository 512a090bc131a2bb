/*
 * Runs the panel in a real browser, with a real PanelController behind it. The desktop bridge is
 * replaced by mocks, and the screen's stream comes from a canvas. Tests act through the buttons,
 * through the listeners registered on the bridge or on the controller itself, and then check the
 * texts, the calls to the bridge and the recorder's state. They share the panel variable, which
 * each test must set, because the cleanup finishes that panel and waits for its delivery before
 * the mocks are removed.
 */
import { Profiler } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '#page/ui/theme.css';
import { addFrame } from '#model/capture/frames';
import type { RecorderConfig } from '#model/capture/records';
import { openRecording, recordingsOf } from '#page/outside/recordings/recordings';
import { sampleConfig } from '#page/outside/recordings/testing/sample-config';
import { setLanguage } from '#page/ui/text/translation';
import { PanelController } from './controller';
import { RecordingControlPanel } from './RecordingControlPanel';

/**
 * The header shows the name of this source, as in "Capturing: Notes".
 */
const config: RecorderConfig = {
  ...sampleConfig,
  source: { id: 'window:7:0', name: 'Notes', thumbnail: null, display_id: '', scaleFactor: 1 },
};

/** Every member of the bridge is a mock. */
let bridge: Record<string, ReturnType<typeof vi.fn> | undefined>;
let panel: PanelController;

beforeEach(() => {
  setLanguage('en');
  localStorage.clear();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Reading a member creates its mock and keeps it, so the code under test and the checks see the
  // same calls. A new proxy for each test starts without any.
  bridge = new Proxy({} as typeof bridge, { get: (all, name: string) => (all[name] ??= vi.fn()) });
  vi.stubGlobal('desktopApi', bridge);
  const canvas = document.createElement('canvas');
  // The context is created first because a canvas without one may refuse to give a stream.
  canvas.getContext('2d');
  vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockResolvedValue(canvas.captureStream());
});
afterEach(async () => {
  panel.finish();
  // The delivery still needs the bridge and the other mocks, so they are restored only after it
  // has settled.
  await vi.waitUntil(isDeliverySettled, 30_000);
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/**
 * A recorder in its error state counts as settled too, so that a recording that could not start
 * does not keep the cleanup waiting for a call to the bridge.
 */
function isDeliverySettled(): boolean {
  return (
    panel.recorder.view.getState().recorderState === 'error' ||
    (bridge.sendRecordingComplete?.mock.calls.length ?? 0) > 0
  );
}

/**
 * Starts a real recording and adds the steps before the first render, so the panel is first drawn
 * with them in place.
 */
async function open(change: Partial<RecorderConfig> = {}, steps = 0) {
  panel = new PanelController({ ...config, ...change });
  await panel.start();
  for (let step = 0; step < steps; step++) capture();
  await render(<RecordingControlPanel panel={panel} />);
}
/**
 * Puts a frame straight into the recorder's state, without a click and even during a pause. The
 * controller's subscriptions still notice the longer list, so the flash, the counter and the
 * writer react as usual.
 */
function capture() {
  const frame = { frame: new Blob(['png']), width: 16, height: 9 };
  panel.recorder.view.setState((list) => addFrame(list, frame));
}
/**
 * The first argument of each call to the mock is the listener that was registered, so calling
 * those plays the part of the desktop process. With no listener, nothing happens.
 */
function emit(event: string, ...values: unknown[]) {
  for (const [listen] of bridge[event]?.mock.calls ?? []) listen(...values);
}
const button = (name: string) => page.getByRole('button', { name, exact: true });
const frames = () => panel.recorder.view.getState().frames;
const text = (content: string) => page.getByText(content, { exact: true });

test('the video runs only while no pause, hover, Shift or editor holds it, and only pauses stop captures', async () => {
  const start = vi.spyOn(MediaRecorder.prototype, 'start');
  panel = new PanelController(config);
  // The hover comes before the start, so the first row can check that the video begins paused.
  panel.setHovered(true);
  await panel.start();
  // The context of the first call is the MediaRecorder on which start was called.
  const video = start.mock.contexts[0] as MediaRecorder;
  const shift = (isHeld: boolean) => emit('onShiftStateChanged', isHeld);
  // State carries over from row to row. In row 2 the hover ends but Shift still holds the video,
  // which runs again in row 3 when Shift is released. Row 4 sets the hover again, and opening the
  // editor in row 7 clears it, so closing the editor in row 8 lets the video run. Rows 9 to 11
  // pause first, so closing the editor leaves the pause in place.
  const steps: [() => unknown, video: RecordingState, isPaused: boolean][] = [
    [() => undefined, 'paused', false],
    [() => shift(true), 'paused', false],
    [() => panel.setHovered(false), 'paused', false],
    [() => shift(false), 'recording', false],
    [() => panel.setHovered(true), 'paused', false],
    [() => panel.recorder.togglePause(), 'paused', true],
    [() => panel.recorder.togglePause(), 'paused', false],
    [() => panel.openEditor(), 'paused', true],
    [() => panel.closeEditor(), 'recording', false],
    [() => panel.recorder.togglePause(), 'paused', true],
    [() => panel.openEditor(), 'paused', true],
    [() => panel.closeEditor(), 'paused', true],
  ];
  for (const [index, [act, ...expected]] of steps.entries()) {
    act();
    // The second value is the last one sent to setPauseState. The row's index is the message, so
    // that a failure names its row.
    expect([video.state, bridge.setPauseState?.mock.lastCall?.[0]], `${index}`).toEqual(expected);
  }
});

test('the panel asks for clicks only while they are captured', async () => {
  // This stream is taken before the mock is replaced by one that stays pending until the test
  // resolves it.
  const stream = await navigator.mediaDevices.getDisplayMedia();
  const opening = Promise.withResolvers<MediaStream>();
  vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockReturnValue(opening.promise);
  panel = new PanelController({ ...config, isTutorialActive: true });
  // The start is not awaited, since it cannot end before the stream arrives, and the waiting text
  // has to be seen first.
  const starting = panel.start();
  await render(<RecordingControlPanel panel={panel} />);
  const hint = page.getByText('Now do the process');
  await expect.element(text('Please wait.')).toBeVisible();
  // The hint is already in the document, so its CSS visibility has to be checked, not its
  // presence.
  expect(hint.element().checkVisibility({ visibilityProperty: true })).toBe(false);
  opening.resolve(stream);
  await starting;
  await expect.element(hint).toBeVisible();

  const tip = 'Click on your screen to start capturing.';
  const steps: [() => unknown, text: string][] = [
    [() => undefined, tip],
    [() => panel.recorder.togglePause(), 'No captures yet'],
    [() => panel.recorder.togglePause(), tip],
    [() => emit('onShiftStateChanged', true), 'No captures yet'],
    [() => emit('onShiftStateChanged', false), tip],
  ];
  for (const [act, expected] of steps) {
    act();
    await expect.element(text(expected)).toBeVisible();
  }
});

test('a click elsewhere ends the hover, Enter does not', async () => {
  const start = vi.spyOn(MediaRecorder.prototype, 'start');
  await open();
  const video = start.mock.contexts[0] as MediaRecorder;
  // A real pointer move over the page sets the hover, which pauses the video.
  await button('Pause').hover();
  await expect.poll(() => video.state).toBe('paused');
  const press = (click: object) =>
    emit('onGlobalClick', click, { pressedAt: Date.now(), overlays: [] });
  // The pointer can rest on the panel while Enter is pressed.
  press({});
  expect(video.state).toBe('paused');
  // Only a click with a point clears the hover. The video state can be read at once, since the
  // controller's subscription resumes it synchronously.
  press({ clickPoint: { x: 5, y: 5 } });
  expect(video.state).toBe('recording');
});

test('the counter names the total from browsing until the next capture', async () => {
  await open({}, 3);
  await expect.element(text('Capturing: Notes')).toBeVisible();
  await expect.element(text('Step 3')).toBeVisible();
  await button('Previous').click();
  await expect.element(text('Step 2 of 3')).toBeVisible();
  // Going forward to the newest step does not end the browsing, so the total is still named. The
  // next capture ends it.
  await button('Next').click();
  await expect.element(text('Step 3 of 3')).toBeVisible();
  capture();
  await expect.element(text('Step 4')).toBeVisible();
});

test('"Don\'t ask again" is stored only on Yes, which deletes the step that was asked about', async () => {
  await open({}, 2);
  const [first] = frames();
  await button('Delete').click();
  await page.getByRole('checkbox').click();
  // The box is ticked, but No stores nothing, so the next click on Delete has to ask again.
  await button('No').click();
  await button('Delete').click();
  await expect.element(text('Are you sure you want to delete step 2?')).toBeVisible();
  capture();
  const newest = frames()[2];
  await button('Yes').click();
  // The question was about index 1, and a third step arrived while it was open. The first and the
  // newest must remain, in that order. Any other frame would give -1.
  expect(frames().map((frame) => [first, newest].indexOf(frame))).toEqual([0, 1]);
  // The tick survived the No and was stored by Yes, so this click deletes without asking and
  // leaves one step.
  await button('Delete').click();
  expect(frames()).toHaveLength(1);
});

test('the step limit keeps the window expanded and paused until a step is deleted', async () => {
  // A hundred steps alone do not raise the limit, so the first Collapse still works. The click
  // after them raises it, which expands the window and asks.
  await open({}, 100);
  await button('Collapse').click();
  emit('onGlobalClick', {});
  await expect.element(text('Step Limit Reached')).toBeVisible();
  expect(bridge.expandFromCollapsedRecordingWindow).toHaveBeenCalledOnce();
  await button('Cancel').click();
  await expect.element(button('Resume')).toBeDisabled();
  await button('Collapse').click();
  // Still one call, from the first Collapse. The second one asked the question again instead of
  // collapsing.
  expect(bridge.collapseRecordingWindow).toHaveBeenCalledOnce();
  await button('Cancel').click();
  await button('Delete').click();
  await button('Yes').click();
  // Deleting a step lifts the limit but not the pause, so the user has to resume.
  await expect.element(text('Paused')).toBeVisible();
  await expect.element(button('Resume')).toBeEnabled();
});

test('without AI and microphone a step is described by hand', async () => {
  await open({ noAiDescriptions: true }, 1);
  const field = page.getByRole('textbox');
  await expect.element(field).toHaveValue('Click here');
  await field.click();
  // The standing text is a suggestion, which gives way to an empty field on focus.
  await expect.element(field).toHaveValue('');
  await field.fill('Open the menu');
  expect(frames()[0]?.description).toBe('Open the menu');

  // Without a description the field falls back to a text for the kind of input. The next update
  // clears this flag, so that one flag is set at a time.
  panel.recorder.updateFrame(0, { description: undefined, isEnterPress: true });
  await expect.element(field).toHaveValue('Press Enter');
  panel.recorder.updateFrame(0, { isEnterPress: undefined, isRightClick: true });
  await expect.element(field).toHaveValue('Right-click here');
});

test('a microphone that cannot be opened is reported', async () => {
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new Error('busy'));
  await open({ withAudio: true, noAiDescriptions: true }, 1);
  await expect
    .element(text('Could not access microphone. Recording will continue without audio.'))
    .toBeVisible();
  await expect.element(button('Mute microphone')).toHaveTextContent('mic_off');
  // The step cannot be described by hand here, although AI is off as in the test before, because
  // this recording was set up with audio.
  await expect.element(page.getByRole('textbox')).not.toBeInTheDocument();
});

test('the dot pings while the recording runs, although its animation is paused', async () => {
  await open();
  const ping = () =>
    document
      .getAnimations()
      .find((animation) => animation instanceof CSSAnimation && animation.animationName === 'ping');
  // The time moves on while the play state is paused, which shows that the animation is stepped
  // from outside and does not run by itself.
  await expect.poll(() => Number(ping()?.currentTime)).toBeGreaterThan(0);
  expect(ping()?.playState).toBe('paused');
});

test('the level of the microphone does not redraw the panel', async () => {
  panel = new PanelController(config);
  await panel.start();
  capture();
  const onRender = vi.fn();
  // The capture has started the flash. Clearing it now means that the timer's later reset changes
  // nothing that could redraw the panel.
  panel.view.setState({ showCaptureFlash: false });
  await render(
    <Profiler id="panel" onRender={onRender}>
      <RecordingControlPanel panel={panel} />
    </Profiler>,
  );
  // The first render is not counted.
  onRender.mockClear();
  panel.recorder.view.setState({ audioLevel: 50 });
  // React applies a store's change in a microtask, so a redraw would have happened by the time
  // this resolves.
  await Promise.resolve();
  expect(onRender).not.toHaveBeenCalled();
});

test('the tutorial does not offer to discard a running recording', async () => {
  await open({ isTutorialActive: true });
  await button('Options').click();
  await expect.element(page.getByRole('menuitem')).toBeDisabled();
});

test('a recording that could not start can be discarded, in the tutorial too', async () => {
  vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockRejectedValue(new Error('refused'));
  await open({ isTutorialActive: true });
  await expect.element(text('Failed to start recording: (Error) refused')).toBeVisible();
  await button('Options').click();
  await page.getByRole('menuitem').click();
  await button('Yes, discard').click();
  await expect.poll(() => bridge.cancelRecording).toHaveBeenCalledOnce();
});

test('discarding deletes the recording before its window closes', async () => {
  await open({ userId: 'ben' }, 2);
  // The recording is stored in the background, so the test waits until there is something to
  // delete.
  await expect.poll(() => recordingsOf('ben')).toHaveLength(1);
  panel.askToDiscard();
  await button('Yes, discard').click();
  await expect.poll(() => bridge.cancelRecording).toHaveBeenCalledOnce();
  // The list is read once, without polling, since the recording must be gone by the time the
  // window is told to close.
  expect(await recordingsOf('ben')).toEqual([]);
});

test('a full disk is reported at once, and at the end offers to keep the pictures alone', async () => {
  const insertAt = { guideId: 'guide_1', afterStepId: 'step_3', index: 3 };
  await open({ insertAt }, 2);
  // From here on, each write to IndexedDB fails as on a full disk.
  const write = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('No room', 'QuotaExceededError');
  });
  panel.collapse();
  // The capture makes the writer try to write. Its failure expands the collapsed window and
  // restores it.
  capture();
  await expect
    .element(text('The disk is full. Free up space, or the recording may be lost.'))
    .toBeVisible();
  expect(bridge.restoreRecordingWindow).toHaveBeenCalledTimes(1);
  panel.collapse();
  panel.finish();
  const withoutVideo = page.getByRole('button', { name: 'Create Guide (No Video)' });
  await withoutVideo.click();
  // The failed write expanded the window the first time, and the failed delivery after finish did
  // so again.
  expect(bridge.expandFromCollapsedRecordingWindow).toHaveBeenCalledTimes(2);
  await expect.element(text('No room')).toBeVisible();
  expect(bridge.sendRecordingComplete).not.toHaveBeenCalled();
  // With room again, the loop waiting in Delivery hands the recording over without another click.
  write.mockRestore();
  await expect.element(withoutVideo).not.toBeInTheDocument();
  const [id] = bridge.sendRecordingComplete?.mock.lastCall ?? [];
  // The two steps from the start and the one captured on the full disk are all kept. The file is
  // missing because the user gave up the video, and that choice holds although its own attempt
  // failed.
  expect(await openRecording(id)).toMatchObject({
    result: { file: undefined, clickFrames: { length: 3 } },
    noAiDescriptions: true,
    autoFocus: true,
    insertAt,
  });
});
