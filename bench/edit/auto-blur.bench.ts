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
  compareMatchers: (box: Size) => Record<'fast' | 'plain', Match & { readonly took: number }>;
}

/** Auto-blur on a long guide, and the matcher against its plain definition, which takes about a minute. */
export default async function autoBlur(): Promise<void> {
  await withScript<AutoBlurLoad>('page/editor/testing/auto-blur-load.ts', async (script) => {
    for (const box of [LARGE_BOX, SMALL_BOX]) {
      const { took, pause, blurred } = await script.blurGuide(FRAMES, box);
      report(`${FRAMES} frames, box of ${box.width}x${box.height}, ${blurred} blurred`, took);
      report('longest pause of the page', pause, { limit: PAUSE_LIMIT_MS });
    }
    const { fast, plain } = await script.compareMatchers(LARGE_BOX);
    report('the large box on one frame without a match', fast.took, {
      yardstick: { name: 'the plain matcher', value: plain.took, maxRatio: MAX_RATIO },
    });
    const distance = Math.hypot(fast.x - plain.x, fast.y - plain.y);
    report('distance between their results', distance, { unit: 'px', limit: 0 });
  });
}
