/** An A4 page. Lengths are millimetres, font sizes are points, and the y of a text is its baseline. */
import type { Size } from '#model/geometry';

export const PAGE_WIDTH = 210;
export const PAGE_HEIGHT = 297;
export const MARGIN = 15;
export const CONTENT_WIDTH = PAGE_WIDTH - 2 * MARGIN;
export const CONTENT_START_Y = 28;
export const CONTENT_END_Y = PAGE_HEIGHT - 18;
export const MM_PER_POINT = 25.4 / 72;
/** How far a line reaches above and below its baseline, as shares of the font size. */
export const ASCENT = 0.95;
export const DESCENT = 0.3;

/** "start" is the side on which the document's lines begin. */
export type Alignment = 'start' | 'left' | 'center' | 'right';

export interface Column {
  readonly left: number;
  readonly width: number;
  readonly isRightToLeft: boolean;
}

/** Narrows a column on the side where its lines begin. */
export function indent(column: Column, by: number): Column {
  const left = column.isRightToLeft ? column.left : column.left + by;
  return { ...column, left, width: column.width - by };
}

/** The left edge of something that is aligned in a column. */
export function alignedLeft(column: Column, width: number, alignment: Alignment = 'start'): number {
  const free = column.width - width;
  const start = column.isRightToLeft ? free : 0;
  return column.left + { start, left: 0, center: free / 2, right: free }[alignment];
}

/** The largest size of these proportions within the limits. Small pictures are enlarged. */
export function fitInto({ width, height }: Size, maxWidth: number, maxHeight: number): Size {
  const scale = Math.min(maxWidth / width, maxHeight / height);
  return { width: width * scale, height: height * scale };
}
