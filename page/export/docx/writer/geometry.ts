/** Lengths are twips (1/20 point), except the sizes of pictures, which are in 1/96 inch. */
import type { Size } from '#model/geometry';

export const TWIPS_PER_POINT = 20;
export const POINTS_PER_PICTURE_UNIT = 72 / 96;

export const PAGE = {
  size: { width: 11906, height: 16838 },
  margin: { top: 1440, bottom: 1440, left: 1440, right: 1440, header: 720, footer: 720 },
};
export const TEXT_WIDTH = PAGE.size.width - PAGE.margin.left - PAGE.margin.right;
export const TEXT_HEIGHT = PAGE.size.height - PAGE.margin.top - PAGE.margin.bottom;
export const STEP_MARGINS = { top: 200, bottom: 200, left: 240, right: 240 };

export const INDENT = 720;
export const LIST_HANGING = 360;
/** Deeper nesting is not indented further, or no room would be left for the text. */
const MAX_STEP_LEVEL = 2;
const MAX_LIST_LEVEL = 6;

export const COVER_LOGO_FULL_WIDTH = 479;
export const SLOT_LOGO_HEIGHT = 20;
/** Slightly larger than the page. */
export const BACKGROUND_SIZE: Size = { width: 803.655, height: 1136.565 };
const STEP_PICTURE_BOX: Size = { width: 431.1, height: 336.76 };
/** A picture that is taller than a page would be cut off. */
const INLINE_PICTURE_BOX: Size = { width: 400, height: 800 };

export function stepIndent(level: number): number {
  return Math.min(level, MAX_STEP_LEVEL) * INDENT;
}

export function listIndent(level: number): number {
  return INDENT + Math.min(level, MAX_LIST_LEVEL) * LIST_HANGING;
}

export function stepPictureSize(picture: Size): Size {
  return scaled(picture, scaleToFit(picture, STEP_PICTURE_BOX));
}

export function inlinePictureSize(picture: Size): Size {
  return scaled(picture, Math.min(1, scaleToFit(picture, INLINE_PICTURE_BOX)));
}

export function scaled({ width, height }: Size, factor: number): Size {
  return { width: width * factor, height: height * factor };
}

function scaleToFit(size: Size, box: Size): number {
  return Math.min(box.width / size.width, box.height / size.height);
}
