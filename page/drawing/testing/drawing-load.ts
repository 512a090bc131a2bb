/** The page's half of `bench/edit/drawing.bench.ts`. Times are milliseconds. */
import { sampleAnnotation as make } from '#model/annotation/testing/sample-annotations';
import { createContext, encodeCanvas, withBitmap } from '../canvas';
import { compressImage } from '../pictures';
import { renderFrameWithAnnotations } from '../render-frame';
import { paint } from './pixels';

const ROUNDS = 7;
const FRAMES = 100;

/**
 * Lines of text lie 22 px apart, so a height of 1080 gets 49 of them, from y = 20 to y = 1076. The
 * sentence is repeated once per 240 px of width, 8 times at 1920. Since `y` sets the hue, the
 * number and the indent, the lines differ from one another.
 */
export function screenshot(width: number, height: number): Promise<Blob> {
  return paint(width, height, 'white', (context) => {
    context.font = '15px sans-serif';
    for (let y = 20; y < height; y += 22) {
      context.fillStyle = `hsl(${y} 60% 30%)`;
      context.fillText(`Invoice ${y * 7919} was paid on time. `.repeat(width / 240), y % 90, y);
    }
  });
}

/**
 * The clock stops when the promise of `work` settles, so waiting counts as well as computing. If
 * the work fails, the measurement rejects with it.
 */
async function time(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

async function repeat(work: () => Promise<unknown>): Promise<number[]> {
  const times = [];
  // Each round ends before the next begins, so that rounds do not compete. The raw times go back
  // to the caller, without an average.
  for (let round = 0; round < ROUNDS; round++) times.push(await time(work));
  return times;
}

/** The yardstick: the bare work of the browser on one picture. */
function reencode(picture: Blob, factor: number, type: 'image/png' | 'image/jpeg') {
  return withBitmap(picture, 'No picture.', (bitmap) => {
    // A factor of 1/3 turns 3840 × 2160 into 1280 × 720.
    const context = createContext({ width: bitmap.width * factor, height: bitmap.height * factor });
    context.drawImage(bitmap, 0, 0, context.canvas.width, context.canvas.height);
    return encodeCanvas(context, { type, quality: 0.8 });
  });
}

/** Ten shapes and two blurs. */
export function busyAnnotations() {
  // The list is used twice, at indexes 0 to 4 and 5 to 9. The shadow follows even indexes, so each
  // type appears once with it and once without: the rectangle has one at 0 and none at 5.
  const types = ['rectangle', 'circle', 'arrow', 'text', 'numbering'] as const;
  return [
    ...[...types, ...types].map((type, index) =>
      make(type, [180 * index, 90 * index, 200, 120], { hasShadow: index % 2 === 0 }),
    ),
    make('blur', [900, 100, 600, 200]),
    make('blur', [100, 700, 600, 200], { blurType: 'pixelate' }),
  ];
}

export async function render() {
  const sourceImage = await screenshot(1920, 1080);
  const annotations = busyAnnotations();
  // The two series run one after the other, on a picture made before either clock starts.
  return {
    times: await repeat(() => renderFrameWithAnnotations({ sourceImage, annotations })),
    yardsticks: await repeat(() => reencode(sourceImage, 1, 'image/png')),
  };
}

export async function scale() {
  const frame = await screenshot(3840, 2160);
  const yardsticks = await repeat(() => reencode(frame, 1 / 3, 'image/jpeg'));
  let longestPause = 0;
  let lastTick = performance.now();
  // A busy main thread delays this tick, so the longest gap between ticks shows how long the page
  // stood still. The gap includes the interval itself, so even an idle page reports some
  // milliseconds.
  const ticker = setInterval(() => {
    longestPause = Math.max(longestPause, performance.now() - lastTick);
    lastTick = performance.now();
  }, 4);
  // All 100 calls start without waiting for one another. The total is the time of the whole batch,
  // not the sum of the single pictures.
  const total = await time(() =>
    Promise.all(Array.from({ length: FRAMES }, () => compressImage(frame, { format: 'jpeg' }))),
  );
  clearInterval(ticker);
  return { frames: FRAMES, total, longestPause, yardsticks };
}
