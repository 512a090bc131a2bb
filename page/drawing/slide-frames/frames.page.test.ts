/*
 * Plays small slide shows through the real worker and checks the brightness of chosen pixels.
 * `play` applies the patches of each batch to one lasting frame buffer and collects what a `read`
 * callback finds after each frame. A frame's index stands for its time at 30 frames a second, so
 * the expected indices follow from the durations: 800 ms of fade are 24 frames. One test also
 * draws the same moments directly with a scene and compares the two results.
 */
import { expect, test, vi } from 'vitest';
import { applyPatch, rgbaToYuv, VIDEO_SIZE, yuvLength } from '#model/video-frames';
import { createContext } from '../canvas';
import { type SlideDesign, withDesign } from '../slides/design';
import { brokenPicture, fill, paint, svg } from '../testing/pixels';
import { createScene, createStage } from './scenes';
import { streamFrames } from './stream-frames';
import { frameTimes, momentAt, type Slide, type SlideShow } from './timeline';

/**
 * Luma here has the limited range of video: black is 16 and white 235, not 0 and 255.
 */
const BLACK = 16;
const WHITE = 235;
const black: SlideDesign = {
  primaryColor: '#ff0000',
  gradientColor: '#000000',
  gradientTemplate: 5,
  logoMaxWidth: 35,
};

function slide(fields: Partial<Slide>): Slide {
  const blank = { title: '', description: '', numbering: '', isEmbeddedTitle: false };
  return { ...blank, picture: undefined, clickPoint: undefined, durationMs: 1000, ...fields };
}

/** Plays a show as the desktop process does, and returns what `read` finds in each frame. */
async function play<T>(show: Partial<SlideShow>, read: (frame: Uint8Array, index: number) => T) {
  // One buffer serves the whole show, because patches hold only changes. `read` gets this same
  // array each time and must copy what it wants to keep.
  const frame = new Uint8Array(yuvLength(VIDEO_SIZE));
  const found: T[] = [];
  await streamFrames(
    { slides: [], design: black, includeSubtitles: true, ...show },
    ({ batch }) => {
      // Starts again at 0 for each batch, as each has its own pixel array with the patches packed
      // one after another.
      let offset = 0;
      for (const patches of batch.frames) {
        for (const patch of patches) {
          applyPatch(frame, patch, batch.pixels.subarray(offset));
          offset += yuvLength(patch);
        }
        found.push(read(frame, found.length));
      }
    },
  );
  return found;
}

function luma(frame: Uint8Array, x: number, y: number): number {
  // The brightness plane comes first, one byte per pixel, row by row. A point past the end gives
  // NaN, which fails the comparisons.
  return frame[y * VIDEO_SIZE.width + x] ?? NaN;
}

test('a hundred odd lengths do not drift from their running total', () => {
  const frames = Array.from({ length: 100 }, (_, index) => frameTimes(index * 1016, 1016));
  // 1016 ms are 30.48 frames. Rounding each slide alone would give 30 × 100 = 3000 frames, 48
  // fewer than the 101.6 seconds need.
  expect(frames.flat()).toHaveLength(3048);
});

test('without slides there is only the closing fade, and a transparent background lies on white', async () => {
  const backgroundImage = await paint(320, 180, 'transparent');
  const frames = await play({ design: { ...black, backgroundImage } }, (frame) =>
    luma(frame, 9, 9),
  );
  expect(frames).toEqual(Array.from({ length: 24 }, () => WHITE));
});

test('the first slide fades in within its length; subtitle, bar and ripple start after the fade', async () => {
  const picture = await paint(800, 400, '#ffffff');
  const slides = [slide({ picture, clickPoint: { x: 0, y: 0.5 }, durationMs: 2800 })];
  const frames = await play({ slides }, (frame) => ({
    card: luma(frame, 960, 540),
    // The top of the empty band is at 947 when it has arrived, and 8 pixels lower half-way.
    band: [luma(frame, 960, 950), luma(frame, 960, 960)],
    isBarHalfFull: luma(frame, 940, 1077) > 150,
    ring: luma(frame, 560 - 35, 540),
  }));
  expect(frames).toHaveLength(84 + 24);
  const cardAt = (index: number) => frames[index]?.card;
  // Frame 84 is the first of the closing fade, where the new picture still has opacity 0.
  expect([0, 24, 84].map(cardAt)).toEqual([BLACK, WHITE, WHITE]);
  // At frame 6 the fade is a quarter through: 2 × 0.25² = 0.125, and 16 + 0.125 × 219 is about 43.
  // Frames 12 and 96 are half-way through their fades. The precision of -1 allows a difference of
  // 5.
  expect([6, 12, 96].map(cardAt)).toEqual([43, 126, 126].map((value) => expect.closeTo(value, -1)));

  const isBandAt = (index: number) => frames[index]?.band.map((value) => value > BLACK + 10);
  expect([24, 30, 36].map(isBandAt)).toEqual([
    [false, false],
    [false, true],
    [true, true],
  ]);
  // The bar moves for 2000 ms after the fade. Thirty frames in, it is 960 pixels wide and passes x
  // = 940; one frame earlier it reaches only 928.
  expect(frames.findIndex((frame) => frame.isBarHalfFull)).toBe(24 + 30);
  // The ring is 35 pixels from its centre half-way through its growth: 500 + 750 ms.
  const rings = frames.map((frame) => frame.ring);
  // 1250 ms are 37.5 frames, which puts the peak at 24 + 37.5 = 61.5, so either neighbour will do.
  expect([61, 62]).toContain(rings.indexOf(Math.max(...rings)));
});

test('only a first slide of text lacks the watermark; an embedded title does not fade in', async () => {
  const design = { ...black, logo: svg(400, 200, '#ffffff') };
  const hasWatermark = (frame: Uint8Array) => luma(frame, 1800, 80) > 100;
  const texts = [slide({ picture: brokenPicture }), slide({ durationMs: 100 })];
  const frames = await play({ slides: texts, design }, hasWatermark);
  // The fade starts from the empty stage, which has the watermark. The first slide lasts 24 + 6
  // frames, so 29 is its last and 30 belongs to the second.
  expect([frames[0], frames[29], frames[30]]).toEqual([true, false, true]);

  const title = slide({ title: '█', isEmbeddedTitle: true, durationMs: 100 });
  const [first] = await play({ slides: [title], design }, (frame) => [
    hasWatermark(frame),
    luma(frame, 960, 540) > BLACK,
  ]);
  expect(first).toEqual([true, true]);
});

test.each([1920, 3000])(
  'on a background %i wide, patches add up to the whole drawing',
  async (width) => {
    const backgroundImage = await paint(width, 1080, '#204080', (context) => {
      for (let x = 0; x < width; x += 200)
        fill(context, '#e0c040', { x, y: 0, width: 90, height: 1080 });
    });
    const design = { ...black, backgroundImage, logo: await paint(400, 200, '#00ff00') };
    const step = slide({
      title: 'A title that is long enough to need a second line. '.repeat(2),
      numbering: '1.2',
      picture: await paint(1001, 701, '#808080'),
      clickPoint: { x: 1, y: 1 },
      durationMs: 2200,
    });
    // The empty title yields no frames and no fade. The step is thus not the first slide, and
    // frame n shows it at n/30 s.
    const slides = [slide({ isEmbeddedTitle: true, durationMs: 0 }), step];
    // Chosen by state: the subtitle entering (167 ms), just arrived (433 ms), the ripple growing
    // (1333 ms), and the ripple just gone (2000 ms), where a missed patch would leave its ring
    // behind.
    const checked = [5, 13, 40, 60];
    const frames = await play({ slides, design }, (frame, index) =>
      checked.includes(index) ? frame.slice() : undefined,
    );

    await withDesign(design, async (loaded) => {
      const scene = await createScene(createStage(loaded, true), step, false);
      for (const index of checked) {
        const context = createContext(VIDEO_SIZE);
        scene.draw(context, momentAt((index * 1000) / 30, step.durationMs));
        const expected = rgbaToYuv(context.getImageData(0, 0, 1920, 1080).data, VIDEO_SIZE);
        const wrong = frames[index]?.filter(
          (value, at) => Math.abs(value - (expected[at] ?? 0)) > 20,
        );
        // Curves that a patch cuts are smoothed a little differently.
        expect(wrong?.length, `frame ${index}`).toBeLessThan(20);
      }
    });
    // Nothing but the background reaches the top row here, so a difference between two moments can
    // only come from panning.
    const topRow = (index: number) => frames[index]?.slice(0, 1000).join();
    expect(topRow(5) !== topRow(60), 'pans').toBe(width > 1920);
  },
);

test('a long number stays on its disc', async () => {
  // The disc has a radius of 48 around x = 960 and ends at 1008; these 50 columns start at 1010.
  const beside = Array.from({ length: 50 }, (_, index) => 960 + 50 + index);
  const frames = await play({ slides: [slide({ numbering: '12.10.3' })] }, (frame) =>
    beside.map((x) => luma(frame, x, 526)),
  );
  expect(Math.max(...(frames[29] ?? [NaN]))).toBe(BLACK);
});

test("the consumer's failure ends the drawing", async () => {
  const consume = vi.fn().mockRejectedValue(new Error('disk full'));
  const show = { slides: [slide({})], design: black, includeSubtitles: true };
  await expect(streamFrames(show, consume)).rejects.toThrow('disk full');
  // One call only: after the rejection no further batch may be delivered.
  expect(consume).toHaveBeenCalledOnce();
});
