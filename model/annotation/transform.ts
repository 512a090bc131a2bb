import type { Point } from '../geometry';
import type { Annotation } from './annotation';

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
  if ('size' in scaled && scaled.size) return { ...scaled, size: scaled.size * mean };
  return scaled;
}

function mapPoints(annotation: Annotation, map: (point: Point) => Point): Annotation {
  const mapped = { ...annotation, ...map(annotation) };
  return mapped.type === 'freehand' ? { ...mapped, points: mapped.points.map(map) } : mapped;
}
