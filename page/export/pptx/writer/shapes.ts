/** What stands on a slide, as plain data. Lengths are inches from the top left, font sizes are points. */
import type { Size } from '#model/geometry';
import { estimateLines, LINE_HEIGHT } from '../../paged/text-metrics';
import type { PptxPicture } from '../content';

export const SLIDE_W = 13.33;
export const MARGIN_X = 0.5;
export const CONTENT_W = SLIDE_W - 2 * MARGIN_X;
export const MUTED_COLOR = '6c757d';

const MIN_FONT_SIZE = 6;
const POINTS_PER_INCH = 72;
/** PowerPoint's default padding of a text box, both sides together. */
const INSETS = { w: 0.2, h: 0.1 };

export interface Box {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

export interface TextShape extends Box {
  readonly text: string;
  readonly fontSize: number;
  readonly bold?: boolean;
  readonly color?: string;
  /** Default: the side on which the document's lines begin. */
  readonly align?: 'left' | 'center' | 'right';
  readonly valign?: 'top';
  /** Whether the font gets smaller until the text fits. */
  readonly shrinks?: boolean;
}

export interface PictureShape extends Box {
  readonly picture: PptxPicture;
  readonly hasFrame?: boolean;
}

export type Shape = TextShape | PictureShape;

/** From margin to margin. */
export function fullWidth(y: number, h: number): Box {
  return { x: MARGIN_X, y, w: CONTENT_W, h };
}

/** The largest box of these proportions in the middle of an area. */
export function centeredIn(area: Box, { width, height }: Size): Box {
  const scale = Math.min(area.w / width, area.h / height);
  const [w, h] = [width * scale, height * scale];
  return { x: area.x + (area.w - w) / 2, y: area.y + (area.h - h) / 2, w, h };
}

/**
 * PowerPoint ignores "shrink on overflow" until the text is edited, so the file must state a size that fits. Blank
 * lines are given up before the letters shrink.
 */
export function fitText(shape: TextShape, family: string): Pick<TextShape, 'text' | 'fontSize'> {
  const fontSize = fittedFontSize(shape, family);
  if (fontSize === shape.fontSize) return shape;
  const text = shape.text.replaceAll(/\n{2,}/g, '\n');
  return { text, fontSize: fittedFontSize({ ...shape, text }, family) };
}

function fittedFontSize(shape: TextShape, family: string): number {
  const width = (shape.w - INSETS.w) * POINTS_PER_INCH;
  const height = (shape.h - INSETS.h) * POINTS_PER_INCH;
  const fits = (size: number) =>
    estimateLines(shape.text, width, { family, size, isBold: shape.bold }) * size * LINE_HEIGHT <=
    height;
  let size = shape.fontSize;
  while (size > MIN_FONT_SIZE && !fits(size)) size--;
  return size;
}
