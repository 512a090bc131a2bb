/*
 * Runs two loads inside a page, rendering annotated frames and scaling many large ones, and prints
 * the results. The measuring happens in the page's own script object, which returns plain numbers
 * in the shapes of Rendering and Scaling. The pause limit is printed for comparison and stops
 * nothing.
 */
import { openModule } from '../e2e/module-page';
import { median } from './median';

const ms = (time: number) => `${Math.round(time)} ms`;
const PAUSE_LIMIT_MS = 50;

interface Rendering {
  readonly times: number[];
  readonly yardsticks: number[];
}

interface Scaling {
  readonly frames: number;
  readonly total: number;
  readonly longestPause: number;
  readonly yardsticks: number[];
}

/** How long an annotated frame takes to render, and how smooth the page stays while many frames are scaled. */
export default async function drawing(): Promise<void> {
  const { page, close } = await openModule('page/drawing/testing/drawing-load.ts');
  try {
    const render = await page.evaluate<Rendering>('script.render()');
    console.log(
      `1920x1080 with ten shapes and two blurs: ${ms(median(render.times))}`,
      `(decoding and encoding alone: ${ms(median(render.yardsticks))})`,
    );
    const scale = await page.evaluate<Scaling>('script.scale()');
    // The yardstick is an estimate: the median for one frame times the number of frames. With 40
    // frames at 30 ms, it is 1,200 ms.
    console.log(
      `${scale.frames} frames of 4K scaled: ${ms(scale.total)}`,
      `(one after another on the page: ${ms(scale.frames * median(scale.yardsticks))})`,
    );
    console.log(
      `longest pause of the page: ${ms(scale.longestPause)} (limit: ${ms(PAUSE_LIMIT_MS)})`,
    );
  } finally {
    await close();
  }
}
