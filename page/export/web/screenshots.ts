import { type ClickPoint, type Guide, type GuideStep, stepPicture } from '#model/guide/guide';
import { dataUrlOf } from '#page/drawing/data-url';
import { compressImage } from '#page/drawing/pictures';
import { prepareEach } from '../pictures';

const MAX_WIDTH = 1920;

interface OwnedStep {
  readonly guide: Guide;
  readonly step: GuideStep;
}

/** Compresses each distinct frame of these steps once. Returns the look-up of a step's JPEG data URL. */
export async function prepareScreenshots(
  entries: readonly OwnedStep[],
  quality: number,
): Promise<(entry: OwnedStep) => string | undefined> {
  const frames = entries.map(({ guide, step }) => stepPicture(guide, step));
  const options = { format: 'jpeg', quality, maxWidth: MAX_WIDTH } as const;
  const urls = await prepareEach(
    frames,
    async (frame, signal) => frame && dataUrlOf(await compressImage(frame, options, signal)),
  );
  return ({ guide, step }) => urls.get(stepPicture(guide, step));
}

/** The style that centres a marker on a click point. */
export function markerPosition({ x, y }: ClickPoint): string {
  const percent = (fraction: number) => `${Number((fraction * 100).toFixed(2))}%`;
  return `left: ${percent(x)}; top: ${percent(y)}`;
}
