/** The page's half of `bench/edit/auto-blur.bench.ts`. Times are milliseconds. */
import type { BlurAnnotation } from '#model/annotation/annotation';
import { sampleAnnotation } from '#model/annotation/testing/sample-annotations';
import type { Size } from '#model/geometry';
import { sampleFrame, sampleGuide } from '#model/guide/testing/sample-guide';
import { matchTemplate } from '#model/matching/match-template';
import { plainMatch } from '#model/matching/testing/plain-matcher';
import { prepareMatch, withPictures } from '#page/drawing/matching/match-pictures';
import { screenshot } from '#page/drawing/testing/drawing-load';
import { paint } from '#page/drawing/testing/pixels';
import { pretendOpen } from '#page/guides/testing/open-guide';
import { currentHub } from '#page/hub/store';
import { timed } from '#page/ui/testing/timed';
import { handleAutoBlur } from '../image-editing/auto-blur';

const SCREEN = { width: 1920, height: 1080 };
const CORNER = { x: 200, y: 300 };

function pictureWithSecret(): Promise<Blob> {
  return paint(SCREEN.width, SCREEN.height, 'white', (context) => {
    context.fillStyle = 'black';
    context.font = '36px serif';
    context.fillText(
      'Margaret Okafor, 14 Harbour Road, account 4471 0093',
      CORNER.x,
      CORNER.y + 36,
    );
  });
}

/** Every other frame shows the content. The rest are full of text, and cost all five scales. */
export async function blurGuide(count: number, box: Size) {
  const picture = await pictureWithSecret();
  const other = await screenshot(SCREEN.width, SCREEN.height);
  const pictures = Array.from({ length: count }, (_, index) => (index % 2 ? other : picture));
  const guide = sampleGuide({ frames: pictures.map(sampleFrame), renderedFrames: pictures });
  pretendOpen(guide);
  const blur = sampleAnnotation('blur', [
    CORNER.x,
    CORNER.y,
    box.width,
    box.height,
  ]) as BlurAnnotation;
  const timing = await timed(() => handleAutoBlur(guide.id, { frameIndex: 0, picture, blur }));
  const blurred = currentHub().currentGuide?.frames.filter(({ annotations }) => annotations.length);
  return { ...timing, blurred: blurred?.length ?? 0 };
}

/** One frame without a match, on the page's own thread. */
export async function match(matcher: 'fast' | 'plain', box: Size) {
  const { template, target } = await withPictures(
    {
      source: await pictureWithSecret(),
      roi: { ...CORNER, ...box },
      target: await screenshot(SCREEN.width, SCREEN.height),
    },
    prepareMatch,
  );
  const start = performance.now();
  const found = (matcher === 'fast' ? matchTemplate : plainMatch)(template, target);
  return { ...found, took: performance.now() - start };
}
