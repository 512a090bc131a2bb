/*
 * Has a script in the page render an annotated frame and then scale a batch of 4K frames, and
 * reports the timings it returns. Each figure is set against simpler work that the same script
 * timed.
 */
import { withScript } from '../../e2e/support/script-page';
import { median, report } from '../support/report';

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

interface DrawingLoad {
  render: () => Rendering;
  scale: () => Scaling;
}

/** How long an annotated frame takes to render, and how smooth the page stays while many frames are scaled. */
export default async function drawing(): Promise<void> {
  await withScript<DrawingLoad>('page/drawing/testing/drawing-load.ts', async (script) => {
    // Awaited before the scaling begins, so that the two loads do not slow each other.
    const render = await script.render();
    report('1920x1080 with ten shapes and two blurs', median(render.times), {
      yardstick: { name: 'decoding and encoding alone', value: median(render.yardsticks) },
    });
    const scale = await script.scale();
    // The yardstick is the median for one frame times their number: 20 frames at 50 ms would make
    // 1000 ms.
    report(`${scale.frames} frames of 4K scaled`, scale.total, {
      yardstick: {
        name: 'one after another on the page',
        value: scale.frames * median(scale.yardsticks),
      },
    });
    report('longest pause of the page', scale.longestPause, { limit: PAUSE_LIMIT_MS });
  });
}
