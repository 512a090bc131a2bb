/** Prepares a document's pictures in the worker pool, each in a single pass. */
import type { BackgroundTemplateConfig } from '#model/account/layout';
import type { FlatStep } from '#model/guide/flatten';
import { stepPicture, type StepType } from '#model/guide/guide';
import { renderTemplateConfig } from '#page/drawing/backgrounds/render';
import type { EncodedPicture } from '#page/drawing/canvas';
import { pictureOf } from '#page/drawing/data-url';
import { loadImageFromUrl } from '#page/drawing/decode';
import { pictureSize, transformPicture } from '#page/drawing/pictures';
import { fetchBlob } from '#page/outside/fetch-blob';

const MAX_WIDTH = 1200;
const QUALITY = 0.8;
/** A4 at 200 dots per inch. */
const MAX_BACKGROUND_WIDTH = 1654;
const BACKGROUND_QUALITY = 0.92;

type Prepared = Promise<EncodedPicture | undefined>;

/** The rendered frame with its click marker or play button. A frame that cannot be decoded fails the export. */
export async function prepareStepPicture({ guide, step }: FlatStep, signal: AbortSignal): Prepared {
  const frame = stepPicture(guide, step);
  if (!frame) return undefined;
  const marking = step.youtubeVideoId
    ? ({ playIcon: true, type: 'image/png' } as const)
    : ({ clickPoint: step.clickPoint, type: 'image/jpeg' } as const);
  const failureMessage = 'Failed to load image for compression.';
  const options = { ...marking, maxWidth: MAX_WIDTH, quality: QUALITY, failureMessage };
  return transformPicture(frame, options, signal);
}

export function prepareInlinePicture(src: string): Prepared {
  return optional('Error adding image to PDF:', () => reencode(src));
}

export async function prepareLogo(logo: string | null): Prepared {
  if (!logo) return undefined;
  return optional('Error processing logo for PDF cover:', () => reencode(logo));
}

export async function prepareIcon(type: StepType): Prepared {
  if (type === 'normal' || type === 'embedded_guide') return undefined;
  const url = `/assets/${type}.png`;
  return optional(`No se pudo cargar el icono: ${url}`, () => reencode(url));
}

export function prepareBackground(
  image: string | null,
  config: BackgroundTemplateConfig | null | undefined,
): Prepared {
  return optional('Error preparing a page background for PDF:', async () => {
    if (image) {
      return transformPicture(await readPicture(image), {
        type: 'image/jpeg',
        quality: BACKGROUND_QUALITY,
        maxWidth: MAX_BACKGROUND_WIDTH,
      });
    }
    if (!config) return undefined;
    const picture = await renderTemplateConfig(config);
    return { picture, ...(await pictureSize(picture)) };
  });
}

/** A JPEG stays one; anything else becomes a PNG, which keeps its transparency. */
async function reencode(url: string): Promise<EncodedPicture> {
  const picture = await readPicture(url);
  const type = picture.type === 'image/jpeg' ? 'image/jpeg' : 'image/png';
  return transformPicture(picture, { type, maxWidth: MAX_WIDTH, quality: QUALITY });
}

async function readPicture(url: string): Promise<Blob> {
  if (url.startsWith('data:')) return pictureOf(url);
  // The content policy limits images, but not fetches: an export must not call a server that the editor may not.
  await loadImageFromUrl(url);
  return fetchBlob(url);
}

async function optional(logMessage: string, prepare: () => Prepared): Prepared {
  try {
    return await prepare();
  } catch (error) {
    console.warn(logMessage, error);
    return undefined;
  }
}
