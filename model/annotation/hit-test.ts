/** What lies under the pointer. Points are in picture pixels; `scale` is screen pixels for each of them. */
import type { Point, Rect } from '../geometry';
import type { Annotation } from './annotation';
import { boundsOf, centreOf, diameterOf, normalizeBox, squareAround } from './boxes';

/** Of a line, "tl" is the start and "br" the end. */
export type Handle = 'tl' | 'tr' | 'bl' | 'br';

/** In screen pixels. */
const HANDLE_SIZE = 8;
const HIT_TOLERANCE = 5;

/** The topmost annotation at a point. */
export function findObjectAtPos(
  objects: readonly Annotation[],
  point: Point,
  scale: number,
): Annotation | undefined {
  return objects.findLast((annotation) => isHit(annotation, point, HIT_TOLERANCE / scale));
}

function isHit(annotation: Annotation, point: Point, tolerance: number): boolean {
  switch (annotation.type) {
    case 'line':
    case 'arrow':
      return isNear(annotation, point, tolerance) && distanceToLine(annotation, point) <= tolerance;
    case 'numbering':
    case 'clickPoint': {
      const { x, y } = centreOf(annotation);
      return Math.hypot(point.x - x, point.y - y) <= diameterOf(annotation) / 2 + tolerance;
    }
    case 'freehand': {
      const { points } = annotation;
      return isNear(points.length ? boundsOf(points) : annotation, point, tolerance);
    }
    default:
      return isNear(annotation, point, tolerance);
  }
}

function isNear(box: Rect, point: Point, tolerance: number): boolean {
  const { x, y, width, height } = normalizeBox(box);
  const isWithin = (offset: number, length: number) =>
    offset >= -tolerance && offset <= length + tolerance;
  return isWithin(point.x - x, width) && isWithin(point.y - y, height);
}

/** NaN for a line without length. */
function distanceToLine({ x, y, width, height }: Rect, point: Point): number {
  return Math.abs(height * (point.x - x) - width * (point.y - y)) / Math.hypot(width, height);
}

/** The squares by which an annotation is resized. The click marker has none. */
export function handlesOf(annotation: Annotation, scale: number): [Handle, Rect][] {
  if (annotation.type === 'clickPoint') return [];
  const { x, y, width, height } = annotation;
  const size = HANDLE_SIZE / scale;
  return [
    ['tl', squareAround({ x, y }, size)],
    ['tr', squareAround({ x: x + width, y }, size)],
    ['bl', squareAround({ x, y: y + height }, size)],
    ['br', squareAround({ x: x + width, y: y + height }, size)],
  ];
}

export function getHandleAtPos(
  annotation: Annotation,
  point: Point,
  scale: number,
): Handle | undefined {
  return handlesOf(annotation, scale).find(([, square]) => isNear(square, point, 0))?.[0];
}
