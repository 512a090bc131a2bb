/** A step's picture on its card, with the shading, subtitle and number that lie over it. */
import { clamp } from '#model/clamp';
import type { Point, Rect, Size } from '#model/geometry';
import { directionOf } from '#model/line-breaks';
import type { Context2D } from '../canvas';
import { hexToRgba } from '../colors';
import { shrinkToFit } from './logo';
import { slideTextStyles, type TextStyle, wrapLines } from './text';

export const CARD_RADIUS = 12;
const CARD_SHARE = 0.88;
/** The middle of the lowest 15 % of the slide. */
const SUBTITLE_CENTER = 0.925;
/** How much of a disc's width its number may take. */
const NUMBER_SHARE = 0.85;

/** Where the card lies: centred, and never larger than the picture. */
export function getImageRect(slide: Size, image: Size): Rect {
  const box = { width: CARD_SHARE * slide.width, height: CARD_SHARE * slide.height };
  const { width, height } = shrinkToFit(image, box);
  return { x: (slide.width - width) / 2, y: (slide.height - height) / 2, width, height };
}

/** Draws the empty white card of a picture with its shadow, over what the canvas holds. */
export function drawCard(context: Context2D, image: Size): void {
  context.save();
  context.fillStyle = '#ffffff';
  context.shadowColor = 'rgba(0, 0, 0, 0.35)';
  context.shadowBlur = 30;
  context.shadowOffsetY = 8;
  context.fill(roundedRect(getImageRect(context.canvas, image), CARD_RADIUS));
  context.restore();
}

/** Draws a picture on the card that `drawCard` made for it. */
export function drawImageCentered(context: Context2D, image: ImageBitmap): void {
  const rect = getImageRect(context.canvas, image);
  context.save();
  context.clip(roundedRect(rect, CARD_RADIUS));
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, rect.x, rect.y, rect.width, rect.height);
  context.restore();
}

/** Darkens the lowest sixth of the canvas, under the subtitle. */
export function addTextOverlayGradient(context: Context2D): void {
  shadeLowestSixth(context, '#000000', 0.6);
}

/** A band that has this opacity at the bottom edge, and fades out upwards. */
export function shadeLowestSixth(context: Context2D, color: string, opacity: number): void {
  const { width, height } = context.canvas;
  const top = (height * 5) / 6;
  const gradient = context.createLinearGradient(0, height, 0, top);
  gradient.addColorStop(0, hexToRgba(color, opacity));
  gradient.addColorStop(1, hexToRgba(color, 0));
  context.fillStyle = gradient;
  context.fillRect(0, top, width, height - top);
}

export interface Subtitle {
  readonly lines: readonly string[];
  readonly style: TextStyle;
  readonly band: Rect;
}

/** A title of many lines grows upwards, from the slide's lower edge. */
export function layOutSubtitle(context: Context2D, text: string): Subtitle {
  const slide = context.canvas;
  const style = slideTextStyles(slide).subtitle;
  const lines = wrapLines(context, text, style);
  const widest = Math.max(...lines.map((line) => context.measureText(line).width));
  const width = widest + 2 * 1.2 * style.size;
  const height = lines.length * style.lineHeight + 2 * 0.6 * style.size;
  const y = clamp(SUBTITLE_CENTER * slide.height - height / 2, 0, slide.height - height);
  return { lines, style, band: { x: (slide.width - width) / 2, y, width, height } };
}

export function drawSubtitle(context: Context2D, subtitle: Subtitle, color: string): void {
  const { lines, style, band } = subtitle;
  context.fillStyle = hexToRgba(color, 0.45);
  context.fill(roundedRect(band, 0.8 * style.size));
  setWhiteCentredText(context, style.font);
  context.direction = directionOf(lines.join(''));
  const firstLine = band.y + (band.height - (lines.length - 1) * style.lineHeight) / 2;
  for (const [index, line] of lines.entries()) {
    context.fillText(line, band.x + band.width / 2, firstLine + index * style.lineHeight);
  }
}

/** A step's number on a disc. One that is too wide for it, such as "10.1", gets smaller digits. */
export function drawNumberDisc(
  context: Context2D,
  numbering: string,
  { x, y, radius }: Point & { readonly radius: number },
  color: string,
): void {
  context.fillStyle = color;
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fill();
  const size = Math.floor(1.1 * radius);
  setWhiteCentredText(context, `bold ${size}px sans-serif`);
  const excess = context.measureText(numbering).width / (NUMBER_SHARE * 2 * radius);
  if (excess > 1) context.font = `bold ${Math.floor(size / excess)}px sans-serif`;
  context.fillText(numbering, x, y);
}

function setWhiteCentredText(context: Context2D, font: string): void {
  context.font = font;
  context.fillStyle = '#ffffff';
  context.textAlign = 'center';
  context.textBaseline = 'middle';
}

/** Its corners are quadratic curves, which are a little tighter than those of `roundRect`. */
function roundedRect({ x, y, width, height }: Rect, radius: number): Path2D {
  const right = x + width;
  const bottom = y + height;
  const path = new Path2D();
  path.moveTo(x + radius, y);
  path.lineTo(right - radius, y);
  path.quadraticCurveTo(right, y, right, y + radius);
  path.lineTo(right, bottom - radius);
  path.quadraticCurveTo(right, bottom, right - radius, bottom);
  path.lineTo(x + radius, bottom);
  path.quadraticCurveTo(x, bottom, x, bottom - radius);
  path.lineTo(x, y + radius);
  path.quadraticCurveTo(x, y, x + radius, y);
  return path;
}
