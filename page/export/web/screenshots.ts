import { type ClickPoint, type Guide, type GuideStep, stepPicture } from '#model/guide/guide';
import { dataUrlOf } from '#page/drawing/data-url';
import { compressImage } from '#page/drawing/pictures';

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
  const frames = new Set(entries.flatMap(({ guide, step }) => stepPicture(guide, step) ?? []));
  const options = { format: 'jpeg', quality, maxWidth: MAX_WIDTH } as const;
  // When one picture fails, the others need not keep the pool busy.
  const controller = new AbortController();
  const compress = async (frame: Blob) =>
    [frame, await dataUrlOf(await compressImage(frame, options, controller.signal))] as const;
  const results = await Promise.all([...frames].map(compress)).finally(() => controller.abort());
  const urls = new Map<Blob | undefined, string>(results);
  return ({ guide, step }) => urls.get(stepPicture(guide, step));
}

/** The style that centres a marker on a click point. */
export function markerPosition({ x, y }: ClickPoint): string {
  const percent = (fraction: number) => `${Number((fraction * 100).toFixed(2))}%`;
  return `left: ${percent(x)}; top: ${percent(y)}`;
}
