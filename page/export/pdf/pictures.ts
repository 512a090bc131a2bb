/** The PDF's pictures. It goes on without any but a step's. */
import type { BackgroundTemplateConfig } from '#model/account/layout';
import type { StepType } from '#model/guide/guide';
import { optional, type Prepared, preparePageBackground, reencode } from '../pictures';

export const PICTURE_OPTIONS = { maxWidth: 1200, quality: 0.8 };

/**
 * A failure is logged under this message and costs the document only this one picture.
 */
export function prepareInlinePicture(src: string): Prepared {
  return optional('Error adding image to PDF:', reencode(src, PICTURE_OPTIONS));
}

export function prepareLogo(logo: string | null): Prepared {
  return optional('Error processing logo for PDF cover:', reencode(logo, PICTURE_OPTIONS));
}

/**
 * Returns undefined without any request for the two types listed here. For the others the type
 * itself names the asset, so a new step type needs a PNG of the same name under `/assets`.
 */
export async function prepareIcon(type: StepType): Prepared {
  if (type === 'normal' || type === 'embedded_guide') return undefined;
  const url = `/assets/${type}.png`;
  return optional(`No se pudo cargar el icono: ${url}`, reencode(url, PICTURE_OPTIONS));
}

export function prepareBackground(
  image: string | null,
  config: BackgroundTemplateConfig | null | undefined,
): Prepared {
  // The message goes to `optional` together with the pending picture, so a failed background
  // leaves the pages plain.
  const failure = 'Error preparing a page background for PDF:';
  return optional(failure, preparePageBackground(image, config));
}
