/*
 * Checks the pictures of a guide on real pixels, from the click frames of a recording to the
 * result of auto-focus. Painted white frames pass through the description step with AI turned off,
 * and the resulting guide is then handed to auto-focus where a test needs it. Sizes, annotation
 * positions and single pixels are read back, so scaling and cropping have to agree with each
 * other.
 */
import { expect, test, vi } from 'vitest';
import { sampleAnnotation } from '#model/annotation/testing/sample-annotations';
import type { ClickFrame } from '#model/capture/records';
import type { Guide } from '#model/guide/guide';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { brokenPicture, paint, readPixels } from '#page/drawing/testing/pixels';
import { idleJob } from '../testing/idle-job';
import { sampleRecording } from '../testing/sample-recording';
import { applyAutoFocus } from './auto-focus';
import { describeRecording, withoutAi } from './describe';

async function guideOf(...clickFrames: ClickFrame[]): Promise<Guide> {
  // With AI off, the titles come from the clicks and no request is made.
  const recording = withoutAi(sampleRecording({ clickFrames }));
  const { steps, frames, renderedFrames } = await describeRecording(recording, idleJob, {
    stepIdPrefix: 'step_',
    chunkSize: 15,
    quality: 0.7,
    asksForHeader: true,
    audioTooLargeMessage: 'notifications.audioTooLargeMessage',
  });
  return sampleGuide({ steps, frames, renderedFrames });
}

async function whiteFrame(width: number, height: number): Promise<ClickFrame> {
  // The middle of the frame, in pixels of the unscaled picture.
  const clickPoint = { x: width / 2, y: height / 2 };
  return { frame: await paint(width, height, 'white'), width, height, clickPoint };
}

/**
 * A missing picture is replaced by the broken one, so that it cannot pass for a picture of the
 * right size.
 */
const sizeOf = async (picture = brokenPicture) => (await readPixels(picture)).size;

test('a 4K frame is kept as one JPEG of half the size', async () => {
  const { frames, renderedFrames } = await guideOf(await whiteFrame(3840, 2160));
  // One object serves as source and as rendered picture, so nothing is stored twice.
  expect(frames[0]?.sourceImage).toBe(renderedFrames[0]);
  expect(renderedFrames[0]?.type).toBe('image/jpeg');
  expect(await sizeOf(renderedFrames[0])).toEqual([1920, 1080]);
});

test('an annotation stays on its spot through scaling and auto-focus', async () => {
  const white = await whiteFrame(3840, 2160);
  // A square of 200 around the click at (1920, 1080).
  const annotations = [sampleAnnotation('rectangle', [1820, 980, 200, 200], { lineWidth: 20 })];
  const guide = await guideOf({ ...white, sourceFrame: white.frame, annotations });
  // Halved along with the frame: 1820 becomes 910, 980 becomes 490 and 200 becomes 100.
  expect(guide.frames[0]?.annotations).toMatchObject([{ x: 910, y: 490, width: 100 }]);

  const focused = await applyAutoFocus(guide, idleJob);
  // The click is now at (960, 540). A crop of 600 around it starts at (660, 240), so 910 - 660 and
  // 490 - 240 both give 250.
  expect(focused.frames[0]?.annotations).toMatchObject([{ x: 250, y: 250, width: 100 }]);
  const { at } = await readPixels(focused.renderedFrames[0] ?? brokenPicture);
  // This point lies left of the rectangle and the next one on its left edge, which proves that the
  // drawing moved with the crop.
  expect(at(200, 300)).toBe('#ffffff');
  expect(at(250, 300)).not.toBe('#ffffff');
});

test("auto-focus follows each step's frame, and leaves a frame without a click whole", async () => {
  const frame = await whiteFrame(1000, 800);
  const guide = await guideOf({ ...frame, clickPoint: undefined }, frame);
  // A step without a picture comes first, so positions of steps and frames differ. Matching them
  // by position would crop the wrong frame.
  const steps = [{ id: 'text', title: 'No picture', description: '' }, ...guide.steps];
  const { frames, renderedFrames } = await applyAutoFocus({ ...guide, steps }, idleJob);
  expect(await Promise.all(renderedFrames.map(sizeOf))).toEqual([
    [1000, 800],
    [600, 600],
  ]);
  expect(frames[1]?.sourceImage).toBe(renderedFrames[1]);
});

test('a failed auto-focus leaves the guide as it is', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const frames = [{ sourceImage: brokenPicture, annotations: [] }];
  const guide = { ...(await guideOf(await whiteFrame(100, 100))), frames };
  // The same object, not a copy with some of its frames changed.
  expect(await applyAutoFocus(guide, idleJob)).toBe(guide);
});
