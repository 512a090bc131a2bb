import type { Size } from '#model/geometry';
import type { Match } from '#model/matching/match-template';
import { withScript } from '../../e2e/support/script-page';
import { report, type Timing } from '../support/report';

const FRAMES = 100;
const LARGE_BOX = { width: 800, height: 58 };
const SMALL_BOX = { width: 60, height: 40 };
const PAUSE_LIMIT_MS = 100;
/** At least 30 times faster. */
const MAX_RATIO = 0.033;

interface AutoBlurLoad {
  blurGuide: (frames: number, box: Size) => Timing & { readonly blurred: number };
  match: (matcher: 'fast' | 'plain', box: Size) => Match & { readonly took: number };
}

/** Auto-blur on a long guide, and the matcher against its plain definition, which takes about a minute. */
export default async function autoBlur(): Promise<void> {
  await withScript<AutoBlurLoad>('page/editor/testing/auto-blur-load.ts', async (script) => {
    const guides = [];
    for (const box of [LARGE_BOX, SMALL_BOX])
      guides.push({ box, ...(await script.blurGuide(FRAMES, box)) });
    // Not before: the program's matcher has a worker, but this one has the page pause later to free its memory.
    for (const { box, took, pause, blurred } of guides) {
      const single = await script.match('fast', box);
      report(`${FRAMES} frames, box of ${box.width}x${box.height}, ${blurred} blurred`, took, {
        yardstick: { name: `${FRAMES} times the matcher alone`, value: FRAMES * single.took },
      });
      report('longest pause of the page', pause, { limit: PAUSE_LIMIT_MS });
    }
    const fast = await script.match('fast', LARGE_BOX);
    const plain = await script.match('plain', LARGE_BOX);
    report('the large box on one frame without a match', fast.took, {
      yardstick: { name: 'the plain matcher', value: plain.took, maxRatio: MAX_RATIO },
    });
    const distance = Math.hypot(fast.x - plain.x, fast.y - plain.y);
    report('distance between their results', distance, { unit: 'px', limit: 0 });
  });
}
