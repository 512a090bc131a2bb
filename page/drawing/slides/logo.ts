/** The logo on a slide: at full size, or as a watermark. */
import type { Rect, Size } from '#model/geometry';
import type { Context2D } from '../canvas';
import { type LoadedDesign, SLIDE_SIZE } from './design';

const LOGO_GLOW = 40;
export const WATERMARK_OPACITY = 0.5;
const WATERMARK_MARGIN = 0.02;

/** The size of a picture within a box. It is never enlarged. */
export function shrinkToFit(picture: Size, box: Size): Size {
  const scale = Math.min(1, box.width / picture.width, box.height / picture.height);
  return { width: picture.width * scale, height: picture.height * scale };
}

/** The top right corner, at a quarter of the logo's largest width. */
export function watermarkRect(slide: Size, logo: Size, logoMaxWidth: number): Rect {
  const width = (slide.width * logoMaxWidth) / 400;
  const margin = WATERMARK_MARGIN * slide.width;
  const height = (width * logo.height) / logo.width;
  return { x: slide.width - margin - width, y: margin, width, height };
}

/** Drawn twice, which strengthens the glow. */
export function drawGlowingLogo(context: Context2D, logo: ImageBitmap, rect: Rect): void {
  context.save();
  context.imageSmoothingQuality = 'high';
  context.shadowColor = '#ffffff';
  context.shadowBlur = LOGO_GLOW;
  context.drawImage(logo, rect.x, rect.y, rect.width, rect.height);
  context.drawImage(logo, rect.x, rect.y, rect.width, rect.height);
  context.restore();
}

/** The watermark of a video slide, if the design has a logo. */
export function addWatermark(context: Context2D, { logo, logoMaxWidth }: LoadedDesign): void {
  if (!logo) return;
  context.save();
  context.globalAlpha = WATERMARK_OPACITY;
  drawGlowingLogo(context, logo, watermarkRect(SLIDE_SIZE, logo, logoMaxWidth));
  context.restore();
}
