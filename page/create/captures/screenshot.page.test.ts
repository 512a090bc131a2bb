/*
 * Runs the screenshot flow in a browser with a real canvas stream, replacing the desktop bridge
 * and the screen picker. The bridge records its calls as text, so the tests can check the order of
 * countdown and completion. Success, cancellation and failure must each end with a stopped stream
 * and the "captureFinished" call.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { stepPicture } from '#model/guide/guide';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { pretendOpen } from '#page/guides/testing/open-guide';
import { closeDialog } from '#page/hub/dialogs';
import { changeHub, currentHub, initialHub } from '#page/hub/store';
import { setLanguage } from '#page/ui/text/translation';
import { startCaptureWithSource } from './screenshot';

/**
 * A scale factor of 2 means that two captured pixels make one logical pixel.
 */
const source = { id: 'screen:2', name: '', thumbnail: null, display_id: '2', scaleFactor: 2 };
/**
 * The target updates step A, so its video has to give way to the picture.
 */
const target = { type: 'update', guideId: 'g', stepId: 'A' } as const;
let calls: string[];
let stream: MediaStream;

beforeEach(() => {
  vi.restoreAllMocks();
  calls = [];
  // Any property read from the bridge becomes an async function that notes its name and arguments,
  // such as "startCountdown 2 1". Each resolves to the source.
  const member =
    (_target: object, name: string) =>
    async (...values: unknown[]) => {
      calls.push([name, ...values].join(' '));
      return source;
    };
  vi.stubGlobal('desktopApi', new Proxy({}, { get: member }));
  // The odd width shows the rounding: 401 / 2 is 200.5, and the expected picture is 200 wide.
  const canvas = Object.assign(document.createElement('canvas'), { width: 401, height: 200 });
  stream = canvas.captureStream();
  // Drawing on the canvas gives the stream a frame to capture.
  canvas.getContext('2d')?.fillRect(0, 0, 401, 200);
  vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockResolvedValue(stream);
  setLanguage('en');
  changeHub(initialHub);
  const steps = [{ id: 'A', title: 'A', description: '', youtubeVideoId: 'abc' }];
  pretendOpen(sampleGuide({ id: 'g', steps }));
});

test('after its countdown, a screenshot of the logical size replaces the video of its step', async () => {
  await startCaptureWithSource(source, target, 1);
  // Other bridge calls are filtered out, so only the order of these four matters.
  expect(calls.filter((call) => /Countdown|Finished/.test(call))).toEqual([
    'startCountdown 2 1',
    'updateCountdown 0',
    'stopCountdown',
    'captureFinished',
  ]);
  const guide = currentHub().currentGuide;
  const step = guide?.steps[0];
  const picture = (guide && step && stepPicture(guide, step)) ?? new Blob();
  expect(await createImageBitmap(picture)).toMatchObject({ width: 200, height: 100 });
  expect(step?.youtubeVideoId).toBeUndefined();
  expect(stream.active).toBe(false);
});

// The event is dispatched by hand because stopping a track from code does not fire "ended".
test.each([
  ['the user cancels', () => closeDialog('captureCountdown')],
  ['the source goes away', () => stream.getTracks()[0]?.dispatchEvent(new Event('ended'))],
])('nothing is left of a countdown when %s', async (_what, cancel) => {
  const run = startCaptureWithSource(source, target, 5);
  // The run is not awaited yet. Cancelling makes sense only once the countdown dialog is there.
  await expect.poll(() => currentHub().dialogs).toHaveLength(1);
  cancel();
  await run;
  expect(calls.slice(-2)).toEqual(['stopCountdown', 'captureFinished']);
  expect(currentHub()).toMatchObject({ dialogs: [], topErrors: [], currentGuide: { frames: [] } });
  expect(stream.active).toBe(false);
});

test('a failure is shown, stops the stream and brings the windows back', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Playback fails after the stream was obtained, so the test covers cleanup of a stream that is
  // already active.
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockRejectedValue(new Error('No frames'));
  await startCaptureWithSource(source, target, 0);
  expect(currentHub().topErrors[0]?.message).toBe('Could not capture the image. No frames');
  expect([calls.at(-1), stream.active]).toEqual(['captureFinished', false]);
});
