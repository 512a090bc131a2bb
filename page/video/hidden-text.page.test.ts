/*
 * Exports a picture with a blurred number, once as a GIF and once as the frames of a slide video,
 * and reads the text back from the resulting pixels. Both tests use the same guide and make the
 * same two checks: a phrase beside the number must be legible, and the number must not be. The GIF
 * is decoded frame by frame, while the video is rebuilt from the patches that the frame stream
 * delivers.
 */
import { expect, test } from 'vitest';
import { applyPatch, VIDEO_SIZE, yuvLength } from '#model/video-frames';
import { createContext, encodeCanvas } from '#page/drawing/canvas';
import { streamFrames } from '#page/drawing/slide-frames/stream-frames';
import { readText } from '#page/drawing/testing/read-text';
import { testExportInput } from '#page/export/testing/test-guide';
import { generateGif } from './gif/generate';

/**
 * One group of digits is enough to match, so a partly legible number fails the test too.
 */
const SECRET = /4929|7761|0358/;
const BLURRED_FRAME = 2;

/** The export of the one step whose picture has a blurred number. */
async function blurredInput() {
  const input = await testExportInput({ logo: null });
  const steps = [{ id: 'a', title: '', description: '', frameIndex: BLURRED_FRAME }];
  return { ...input, guide: { ...input.guide, description: '', steps } };
}

test('nothing under a blur can be read in a GIF', async () => {
  const options = {
    durationPerStep: 2,
    endingText: '',
    includeSubtitles: false,
    includeStepNumbers: false,
  };
  const { blob } = await generateGif(await blurredInput(), options, new AbortController().signal);
  const decoder = new ImageDecoder({ type: blob.type, data: await blob.arrayBuffer() });
  await decoder.tracks.ready;
  const texts = [];
  for (let frame = 0; frame < (decoder.tracks.selectedTrack?.frameCount ?? 0); frame++) {
    const { image } = await decoder.decode({ frameIndex: frame });
    const context = createContext({ width: image.displayWidth, height: image.displayHeight });
    context.drawImage(image, 0, 0);
    image.close();
    texts.push(await readText((await encodeCanvas(context)).picture));
  }
  // Shows that the reader works on these frames. Without it, blank or unreadable pictures would
  // pass the next check.
  expect(texts.join()).toContain('of the current year');
  expect(texts.join()).not.toMatch(SECRET);
});

test('nothing under a blur can be read in a slide video', async () => {
  const { guide } = await blurredInput();
  const picture = guide.renderedFrames[BLURRED_FRAME];
  const text = { title: '', description: '', numbering: '', isEmbeddedTitle: false };
  const slides = [{ ...text, picture, clickPoint: undefined, durationMs: 2000 }];
  const design = {
    primaryColor: '#ff0000',
    gradientColor: '#000000',
    gradientTemplate: 5,
    logoMaxWidth: 35,
  };
  // One buffer for the whole video: a patch changes only its own area, so each frame builds on the
  // one before.
  const video = new Uint8Array(yuvLength(VIDEO_SIZE));
  let shown = 0;
  let still: Promise<string> | undefined;
  await streamFrames({ slides, design, includeSubtitles: false }, ({ batch }) => {
    // The patches of a batch lie end to end in `pixels`, across its frames, so the offset restarts
    // per batch and not per frame.
    let offset = 0;
    for (const patches of batch.frames) {
      for (const patch of patches) {
        applyPatch(video, patch, batch.pixels.subarray(offset));
        offset += yuvLength(patch);
      }
      // Counts across batches. `readLuma` copies the pixels before its first await, so later
      // patches cannot change this still.
      if (++shown === 30) still = readLuma(video);
    }
  });
  expect(await still).toContain('of the current year');
  expect(await still).not.toMatch(SECRET);
});

/**
 * Reads the first width × height bytes, one brightness value per pixel, and repeats each as red,
 * green and blue. Pixel 3 fills bytes 12 to 15.
 */
async function readLuma(video: Uint8Array): Promise<string> {
  const context = createContext(VIDEO_SIZE);
  const image = context.createImageData(VIDEO_SIZE.width, VIDEO_SIZE.height);
  for (let pixel = 0; pixel < VIDEO_SIZE.width * VIDEO_SIZE.height; pixel++)
    image.data.set([video[pixel] ?? 0, video[pixel] ?? 0, video[pixel] ?? 0, 255], 4 * pixel);
  context.putImageData(image, 0, 0);
  return readText((await encodeCanvas(context)).picture);
}
