/**
 * The images of a template. They are stored inside its cloud document, which holds 1 MiB, so the logo and both
 * backgrounds each get a share of that, in characters of a data URL.
 */
import { PAGE_SIZE } from './backgrounds/render';
import type { Encoding } from './canvas';
import { dataUrlOf } from './data-url';
import { pictureSize, transformPicture } from './pictures';
import { runPictureTask } from './pool/picture-pool';

export const MAX_LOGO_LENGTH = 200_000;
const MAX_BACKGROUND_LENGTH = 350_000;

const SHRUNK_QUALITY = 0.8;
/** The longer side of the first attempt: anything larger has little chance to fit. */
const MAX_SHRUNK_SIDE = 2400;
/** Aims below the limit, since the size of a file is only roughly proportional to its area. */
const SHRINK_MARGIN = 0.95;

/** Keeps transparency. Rejects if the file is not a picture. */
export function fitLogo(picture: Blob): Promise<string> {
  return fitDataUrl(picture, MAX_LOGO_LENGTH, { type: 'image/png' });
}

/** Rejects if the file is not a picture. */
export function fitBackground(picture: Blob): Promise<string> {
  const encoding: Encoding = { type: 'image/jpeg', quality: SHRUNK_QUALITY };
  return fitDataUrl(picture, MAX_BACKGROUND_LENGTH, encoding);
}

/** Covers a page with the picture, faded over white. `opacity` is in percent. */
export async function bakeBackground(picture: Blob, opacity: number): Promise<string> {
  const baked = await runPictureTask('fadeBackground', { picture, opacity, size: PAGE_SIZE });
  return fitBackground(baked);
}

/** Returns the picture unchanged if it fits, and otherwise scaled down without cropping. */
async function fitDataUrl(picture: Blob, maxLength: number, encoding: Encoding): Promise<string> {
  const { width, height } = await pictureSize(picture);
  let side = Math.min(MAX_SHRUNK_SIDE, Math.max(width, height));
  let fitted = picture;
  while (dataUrlLength(fitted) > maxLength) {
    const limits = { maxWidth: side, maxHeight: side };
    fitted = (await transformPicture(picture, { ...encoding, ...limits })).picture;
    side = Math.floor(side * Math.sqrt(maxLength / dataUrlLength(fitted)) * SHRINK_MARGIN);
  }
  return dataUrlOf(fitted);
}

function dataUrlLength({ type, size }: Blob): number {
  return `data:${type || 'application/octet-stream'};base64,`.length + 4 * Math.ceil(size / 3);
}
