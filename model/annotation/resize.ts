/*
 * Gives an annotation a new box from one dragged corner. A raw box is computed first, and its size
 * may be negative. Each type then fits that box to its own rules: lines keep the sign, discs grow
 * about their centre, text keeps a least width, and the rest are normalized.
 */
import type { Point, Rect } from '../geometry';
import type { Annotation, TextAnnotation } from './annotation';
import { centreOf, normalizeBox, squareAround } from './boxes';
import type { Handle } from './hit-test';

const MIN_TEXT_SIZE = 20;

/** An annotation, as it was when a handle was grabbed, with that handle dragged to the pointer. */
export function resizeAnnotation(
  original: Annotation,
  handle: Handle,
  pointer: Point,
  textHeight: (text: TextAnnotation) => number,
): Annotation {
  const box = dragCorner(original, handle, pointer);
  switch (original.type) {
    case 'line':
    case 'arrow':
      // The signs must stay, because they tell which end is the start.
      return { ...original, ...box };
    case 'numbering': {
      const centre = centreOf(original);
      // The longer distance wins: centre 50,50 and pointer 80,60 give 2 × 30 = 60.
      const size = 2 * Math.max(Math.abs(pointer.x - centre.x), Math.abs(pointer.y - centre.y));
      return { ...original, ...squareAround(centre, size), size };
    }
    case 'text': {
      // The right edge holds when a left handle goes too far: x 100 and width 200, dragged to 295,
      // give x 280 and width 20.
      const text = {
        ...original,
        x: isLeft(handle) ? Math.min(box.x, box.x + box.width - MIN_TEXT_SIZE) : box.x,
        y: isTop(handle) ? Math.min(box.y, box.y + box.height - MIN_TEXT_SIZE) : box.y,
        width: Math.max(box.width, MIN_TEXT_SIZE),
      };
      return { ...text, height: textHeight(text) };
    }
    case 'freehand': {
      // Without a width there is nothing to divide by, so the points only move. Past the opposite
      // corner the factor is negative and mirrors the stroke.
      const factorX = original.width ? box.width / original.width : 1;
      const factorY = original.height ? box.height / original.height : 1;
      const points = original.points.map(({ x, y }) => ({
        x: box.x + (x - original.x) * factorX,
        y: box.y + (y - original.y) * factorY,
      }));
      return { ...original, ...normalizeBox(box), points };
    }
    default:
      return { ...original, ...normalizeBox(box) };
  }
}

/** The opposite corner stays. Past it, the size is negative. */
function dragCorner({ x, y, width, height }: Rect, handle: Handle, pointer: Point): Rect {
  return {
    x: isLeft(handle) ? pointer.x : x,
    y: isTop(handle) ? pointer.y : y,
    width: isLeft(handle) ? x + width - pointer.x : pointer.x - x,
    height: isTop(handle) ? y + height - pointer.y : pointer.y - y,
  };
}

const isLeft = (handle: Handle) => handle === 'tl' || handle === 'bl';
const isTop = (handle: Handle) => handle === 'tl' || handle === 'tr';
