import type { Point, Rect, Size } from '../geometry';
import type { Annotation, ClickAnnotation, NumberAnnotation, ZoomAnnotation } from './annotation';
import { defaultToolOptions } from './tool-options';

/** The rectangle between two opposite corners. */
export function getNormalizedRect(a: Point, b: Point): Rect {
  return {
    x: Math.min(a.x, b.x),
    y: Math.min(a.y, b.y),
    width: Math.abs(a.x - b.x),
    height: Math.abs(a.y - b.y),
  };
}

/** The same box without negative sizes, which lines have, and anything resized past its opposite edge. */
export function normalizeBox({ x, y, width, height }: Rect): Rect {
  return {
    x: Math.min(x, x + width),
    y: Math.min(y, y + height),
    width: Math.abs(width),
    height: Math.abs(height),
  };
}

/** The smallest box around at least one point. */
export function boundsOf(points: readonly Point[]): Rect {
  const xs = points.map(({ x }) => x);
  const ys = points.map(({ y }) => y);
  return getNormalizedRect(
    { x: Math.min(...xs), y: Math.min(...ys) },
    { x: Math.max(...xs), y: Math.max(...ys) },
  );
}

export function squareAround({ x, y }: Point, size: number): Rect {
  return { x: x - size / 2, y: y - size / 2, width: size, height: size };
}

export function diameterOf(disc: NumberAnnotation | ClickAnnotation): number {
  return disc.size ?? disc.width;
}

/** A disc is as large as its `size`, which differs from its box on a stretched picture. */
export function centreOf(annotation: Annotation): Point {
  const { x, y, width, height } = annotation;
  const size = 'size' in annotation ? annotation.size : undefined;
  return { x: x + (size ?? width) / 2, y: y + (size ?? height) / 2 };
}

/** Every pixel that a box touches. */
export function pixelBounds(box: Rect): Rect {
  const { x, y, width, height } = normalizeBox(box);
  return getNormalizedRect(
    { x: Math.floor(x), y: Math.floor(y) },
    { x: Math.ceil(x + width), y: Math.ceil(y + height) },
  );
}

/** The part of the picture that an area zoom magnifies. It has no area where the box has left the picture. */
export function zoomSource(zoom: ZoomAnnotation, picture: Size): Rect {
  const box = normalizeBox(zoom);
  const level = zoom.zoomLevel || defaultToolOptions.areaZoom.zoomLevel;
  const width = box.width / level;
  const height = box.height / level;
  const x = Math.max(0, box.x + (box.width - width) / 2);
  const y = Math.max(0, box.y + (box.height - height) / 2);
  return {
    x,
    y,
    width: Math.min(width, picture.width - x),
    height: Math.min(height, picture.height - y),
  };
}
