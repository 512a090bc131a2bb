import type { Point, Rect } from '../geometry';
import type { Annotation } from './annotation';
import { diameterOf, normalizeBox } from './boxes';

export function moveAnnotation(annotation: Annotation, by: Point): Annotation {
  return mapPoints(annotation, ({ x, y }) => ({ x: x + by.x, y: y + by.y }));
}

/** An annotation on its picture resized by these factors. Blur strength and zoom level stay. */
export function scaleAnnotation(annotation: Annotation, factors: Point): Annotation {
  const mean = (factors.x + factors.y) / 2;
  const scaled: Annotation = {
    ...mapPoints(annotation, ({ x, y }) => ({ x: x * factors.x, y: y * factors.y })),
    width: annotation.width * factors.x,
    height: annotation.height * factors.y,
    lineWidth: annotation.lineWidth && annotation.lineWidth * mean,
  };
  if (scaled.type === 'text') return { ...scaled, fontSize: scaled.fontSize * factors.y };
  if (annotation.type !== 'numbering' && annotation.type !== 'clickPoint') return scaled;
  // A disc stays round, and its centre keeps its place on the picture.
  const before = diameterOf(annotation);
  const size = before * mean;
  return {
    ...scaled,
    x: scaled.x + (before * factors.x - size) / 2,
    y: scaled.y + (before * factors.y - size) / 2,
    width: size,
    height: size,
    ...(annotation.size && { size }),
  };
}

/** The annotations that reach into an area, moved onto the picture cut from it. They are not clipped. */
export function cropAnnotations(annotations: readonly Annotation[], area: Rect): Annotation[] {
  return annotations
    .filter((annotation) => overlaps(normalizeBox(annotation), area))
    .map((annotation) => moveAnnotation(annotation, { x: -area.x, y: -area.y }));
}

/** Unlike `intersection`, true for a horizontal or vertical line, whose box has no area. */
function overlaps(a: Rect, b: Rect): boolean {
  return a.x < b.x + b.width && a.x + a.width > b.x && a.y < b.y + b.height && a.y + a.height > b.y;
}

function mapPoints(annotation: Annotation, map: (point: Point) => Point): Annotation {
  const mapped = { ...annotation, ...map(annotation) };
  return mapped.type === 'freehand' ? { ...mapped, points: mapped.points.map(map) } : mapped;
}
