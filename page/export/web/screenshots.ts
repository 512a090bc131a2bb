import { type ClickPoint, type Guide, type GuideStep, stepPicture } from '#model/guide/guide';
import { dataUrlOf } from '#page/drawing/data-url';
import { transformPicture } from '#page/drawing/pictures';
import { failureMessage, prepareEach } from '../pictures';

const MAX_WIDTH = 1920;

interface OwnedStep {
  readonly guide: Guide;
  readonly step: GuideStep;
}

interface ScreenshotOptions {
  readonly quality: number;
  /** Draws the click markers into the pictures. */
  readonly withMarkers?: boolean;
}

/** Compresses each distinct picture of these steps once. Returns the look-up of a step's JPEG data URL. */
export async function prepareScreenshots(
  entries: readonly OwnedStep[],
  { quality, withMarkers = false }: ScreenshotOptions,
): Promise<(entry: OwnedStep) => string | undefined> {
  const markerOf = ({ step }: OwnedStep) => (withMarkers ? step.clickPoint : undefined);
  const keyOf = (entry: OwnedStep) =>
    JSON.stringify([entry.guide.id, entry.step.frameIndex, markerOf(entry)]);
  const entriesByKey = new Map(entries.map((entry) => [keyOf(entry), entry]));

  const urls = await prepareEach([...entriesByKey.values()], async (entry, signal) => {
    const frame = stepPicture(entry.guide, entry.step);
    if (!frame) return undefined;
    const options = { type: 'image/jpeg', quality, maxWidth: MAX_WIDTH, failureMessage } as const;
    const marked = { ...options, clickPoint: markerOf(entry) };
    return dataUrlOf((await transformPicture(frame, marked, signal)).picture);
  });
  return (entry) => {
    const drawn = entriesByKey.get(keyOf(entry));
    return drawn && urls.get(drawn);
  };
}

/** The style that centres a marker on a click point. */
export function markerPosition({ x, y }: ClickPoint): string {
  const percent = (fraction: number) => `${Number((fraction * 100).toFixed(2))}%`;
  return `left: ${percent(x)}; top: ${percent(y)}`;
}
