/*
 * Tests the real generator by decoding the GIF that it returns. `generate` builds an export from a
 * small guide and hands the file to `decode`, which paints each frame on a canvas. The tests then
 * compare sizes, durations and the colours of single points. Plain red, green and blue tell the
 * picture, the background or logo, and the primary colour apart.
 */
import { expect, test } from 'vitest';
import type { Guide } from '#model/guide/guide';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { createContext } from '#page/drawing/canvas';
import { dataUrlOf } from '#page/drawing/data-url';
import { brokenPicture, colorAt, paint, svg } from '#page/drawing/testing/pixels';
import { testExportInput } from '#page/export/testing/test-guide';
import { generateGif, type GifOptions } from './generate';

const RED = '#ff0000';
const GREEN = '#00ff00';
const BLUE = '#0000ff';
/**
 * The index points into `renderedFrames`. A step without one has no picture and gets a frame of
 * text.
 */
const step = (frameIndex?: number) => ({
  id: `${frameIndex}`,
  title: 'Open',
  description: '',
  frameIndex,
});

async function generate(guide: Partial<Guide>, options: Partial<GifOptions> = {}, logo?: Blob) {
  const input = await testExportInput({
    guide: sampleGuide({ description: '', steps: [], ...guide }),
    logo: logo ? await dataUrlOf(logo) : null,
    primaryColor: BLUE,
  });
  // With these defaults and a guide without steps, description or logo, only the title frame is
  // left. Each test adds what it needs.
  const defaults = {
    durationPerStep: 2,
    endingText: '',
    includeSubtitles: true,
    includeStepNumbers: true,
  };
  const file = await generateGif(input, { ...defaults, ...options }, new AbortController().signal);
  return { ...file, ...(await decode(file.blob)) };
}

async function decode(gif: Blob) {
  const decoder = new ImageDecoder({ type: gif.type, data: await gif.arrayBuffer() });
  // The track and its number of frames are known only after this.
  await decoder.tracks.ready;
  const track = decoder.tracks.selectedTrack;
  const frames = [];
  for (let frameIndex = 0; frameIndex < (track?.frameCount ?? 0); frameIndex++) {
    const { image } = await decoder.decode({ frameIndex });
    const size = { width: image.displayWidth, height: image.displayHeight };
    const context = createContext(size);
    context.drawImage(image, 0, 0);
    const at = (x: number, y: number) => colorAt(context, x, y);
    // The decoder gives microseconds: 2,000,000 / 1e6 = 2 seconds.
    frames.push({ size, at, seconds: (image.duration ?? 0) / 1e6 });
    // Frees the frame at once. `at` can still be called later, as it reads the canvas and not the
    // image.
    image.close();
  }
  return { frames, loops: track?.repetitionCount };
}

test('logo, title, description, steps and ending follow each other in an endless loop', async () => {
  const guide = {
    title: 'Setup: step 1/2',
    description: '<p>About</p>',
    steps: [step(0), step()],
    renderedFrames: [await paint(400, 300, RED)],
  };
  const { frames, loops, fileName } = await generate(
    guide,
    { endingText: ' ' },
    svg(40, 20, GREEN),
  );
  // The colon and the slash are dropped from the title and spaces become underscores, so "Setup:
  // step 1/2" gives "Setup_step_12".
  expect([fileName, loops]).toEqual(['Setup_step_12.gif', Infinity]);
  // Logo, title, description and two steps take the 2 seconds of the options, the ending 3. A
  // single space is enough as ending text to get that last frame.
  expect(frames.map((frame) => frame.seconds)).toEqual([2, 2, 2, 2, 2, 3]);
  const [logo, , , picture, , ending] = frames;
  expect(picture?.at(640, 360)).toBe(RED);
  // The small logo is enlarged on its own frame, and not on the closing one.
  expect([logo?.at(500, 360), ending?.at(640, 314), ending?.at(600, 314)]).toEqual([
    GREEN,
    GREEN,
    '#ffffff',
  ]);
  // Any colour but pure white or black near the top right corner counts as the watermark. The logo
  // frame and the ending have none.
  const hasWatermark = frames.map((frame) => !['#ffffff', '#000000'].includes(frame.at(1240, 40)));
  expect(hasWatermark).toEqual([false, true, true, true, true, false]);
});

test('a broken logo, a hidden description and an empty ending get no frame; a broken picture gets a text frame', async () => {
  const guide = {
    description: 'About',
    descriptionVisible: false,
    steps: [step(0)],
    renderedFrames: [brokenPicture],
  };
  const { frames } = await generate(guide, { backgroundImage: brokenPicture }, brokenPicture);
  // What remains is the title and the step, drawn as text. Both are white at this point, as the
  // broken background picture is left out too.
  expect(frames.map((frame) => frame.at(50, 300))).toEqual(['#ffffff', '#ffffff']);
});

test('width and height each grow to the largest picture', async () => {
  const renderedFrames = [await paint(1366, 768, RED), await paint(1024, 1280, RED)];
  const { frames } = await generate({ steps: [step(0), step(1)], renderedFrames });
  // The width comes from the first picture and the height from the second, so the frame has a size
  // that neither of them has.
  expect(frames[0]?.size).toEqual({ width: 1366, height: 1280 });
});

test('a size that a GIF cannot have is refused', async () => {
  // GIF stores width and height in 16 bits each, so 65,535 is the limit and 70,000 is beyond it.
  await expect(generate({ videoDimensions: { width: 70_000, height: 10 } })).rejects.toThrow(
    'Could not create canvas',
  );
});

test.each([true, false])('number and subtitle lie over a framed picture: %s', async (isOn) => {
  const steps = [{ ...step(0), clickPoint: { x: 0.5, y: 0.5 } }];
  const { frames } = await generate(
    { steps, renderedFrames: [await paint(400, 300, RED)] },
    {
      backgroundImage: await paint(16, 9, GREEN),
      includeSubtitles: isOn,
      includeStepNumbers: isOn,
    },
  );
  // The first frame is the title. In the second, the three points lie on the background beside the
  // picture, on the picture, and where the step number goes.
  const [, frame] = frames;
  expect([frame?.at(100, 300), frame?.at(460, 360), frame?.at(22, 40)]).toEqual([
    GREEN,
    RED,
    isOn ? BLUE : GREEN,
  ]);
  // The click point of 0.5 by 0.5 is the middle of the picture, here the middle of the frame.
  expect(frame?.at(640, 360), 'the click marker').not.toBe(RED);
  // Close to the bottom edge, the shading that comes with the subtitle changes the green of the
  // background.
  expect(frame?.at(100, 715) !== GREEN, 'the shading').toBe(isOn);
});

test('a picture gets a card of its own size, also after larger ones', async () => {
  const renderedFrames = [await paint(800, 300, RED), await paint(400, 300, RED)];
  // Two of each, so that either worker meets the change of size.
  const steps = [step(0), step(0), step(1), step(1)];
  const backgroundImage = await paint(16, 9, GREEN);
  const { frames } = await generate({ steps, renderedFrames }, { backgroundImage });
  // Without the title frame, four steps are left. At x = 300 the wide picture still covers the
  // background, and the narrow one does not. Red in the last two would mean that a card kept the
  // earlier size.
  expect(frames.slice(1).map((frame) => frame.at(300, 360))).toEqual([RED, RED, GREEN, GREEN]);
});
