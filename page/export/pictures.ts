/** Prepares a document's pictures in the worker pool, each in a single pass. */
import type { BackgroundTemplateConfig } from '#model/account/layout';
import { type Guide, type GuideStep, stepPicture } from '#model/guide/guide';
import { renderTemplateConfig } from '#page/drawing/backgrounds/render';
import type { EncodedPicture } from '#page/drawing/canvas';
import { pictureOf } from '#page/drawing/data-url';
import { loadImageFromUrl, rasterizeSvg } from '#page/drawing/decode';
import { pictureSize, transformPicture } from '#page/drawing/pictures';
import type { Transform } from '#page/drawing/tasks/transform';
import { fetchBlob } from '#page/outside/fetch-blob';

/** A4 at 200 dots per inch. */
const MAX_BACKGROUND_WIDTH = 1654;
const BACKGROUND_QUALITY = 0.92;
export const failureMessage = 'Failed to load image for compression.';

export type Prepared = Promise<EncodedPicture | undefined>;
type PictureOptions = Pick<Transform, 'maxWidth' | 'quality' | 'edgeColor'>;

/** The rendered frame with its click marker or play button. A frame that cannot be decoded fails the export. */
export async function prepareStepPicture(
  { guide, step }: { readonly guide: Guide; readonly step: GuideStep },
  options: PictureOptions,
  signal: AbortSignal,
): Prepared {
  const frame = stepPicture(guide, step);
  if (!frame) return undefined;
  const marking = step.youtubeVideoId
    ? ({ playIcon: true, type: 'image/png' } as const)
    : ({ clickPoint: step.clickPoint, type: 'image/jpeg' } as const);
  return transformPicture(frame, { ...options, ...marking, failureMessage }, signal);
}

/** The picture if there is one, else the generated background. */
export async function preparePageBackground(
  image: string | null,
  config: BackgroundTemplateConfig | null | undefined,
): Prepared {
  if (image) {
    return transformPicture(await readPicture(image), {
      type: 'image/jpeg',
      quality: BACKGROUND_QUALITY,
      maxWidth: MAX_BACKGROUND_WIDTH,
      failureMessage,
    });
  }
  if (!config) return undefined;
  const picture = await renderTemplateConfig(config);
  return { picture, ...(await pictureSize(picture)) };
}

export async function reencode(url: string | null, options: PictureOptions): Prepared {
  return url ? encodeAgain(await readPicture(url), options) : undefined;
}

/** Covers enlarge a logo, so an SVG is drawn as large as the limit. */
export async function prepareLogo(
  url: string | null,
  options: PictureOptions & { readonly maxWidth: number },
): Prepared {
  if (!url) return undefined;
  return encodeAgain(await rasterizeSvg(await readPicture(url), options.maxWidth), options);
}

/** A JPEG stays one; anything else becomes a PNG, which keeps its transparency. */
function encodeAgain(picture: Blob, options: PictureOptions): Prepared {
  const type = picture.type === 'image/jpeg' ? 'image/jpeg' : 'image/png';
  return transformPicture(picture, { ...options, type, failureMessage });
}

async function readPicture(url: string): Promise<Blob> {
  if (url.startsWith('data:')) return pictureOf(url);
  // The content policy limits images, but not fetches: an export must not call a server that the editor may not.
  await loadImageFromUrl(url);
  return fetchBlob(url);
}

/** For a picture without which the export goes on. */
export async function optional(logMessage: string, prepared: Prepared): Prepared {
  try {
    return await prepared;
  } catch (error) {
    console.warn(logMessage, error);
    return undefined;
  }
}

/** Prepares each distinct key once. When one fails, the signal tells the others not to keep the pool busy. */
export async function prepareEach<Key, Result>(
  keys: readonly Key[],
  prepare: (key: Key, signal: AbortSignal) => Promise<Result>,
): Promise<Map<Key, Result>> {
  const controller = new AbortController();
  const entries = [...new Set(keys)].map(
    async (key) => [key, await prepare(key, controller.signal)] as const,
  );
  return new Map(await Promise.all(entries).finally(() => controller.abort()));
}
