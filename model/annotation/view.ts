/** How the image editor shows a picture in its editing area. */
import { clamp } from '../clamp';
import type { Point, Size } from '../geometry';

/** A point of the picture is shown at (point + offset) × scale. */
export interface ViewTransform {
  readonly scale: number;
  readonly offsetX: number;
  readonly offsetY: number;
}

const MIN_SCALE = 0.2;
const MAX_SCALE = 5;
/** Leaves a thin margin around a fitted picture. */
const FIT_FACTOR = 0.98;

export function toPicture({ scale, offsetX, offsetY }: ViewTransform, point: Point): Point {
  return { x: point.x / scale - offsetX, y: point.y / scale - offsetY };
}

export function toScreen({ scale, offsetX, offsetY }: ViewTransform, point: Point): Point {
  return { x: (point.x + offsetX) * scale, y: (point.y + offsetY) * scale };
}

/** A picture that fits is not enlarged. */
export function fittingScale(picture: Size, area: Size): number {
  if (picture.width < area.width && picture.height < area.height) return 1;
  return Math.min(area.width / picture.width, area.height / picture.height) * FIT_FACTOR;
}

export function centredView(picture: Size, area: Size, scale: number): ViewTransform {
  return {
    scale,
    offsetX: (area.width / scale - picture.width) / 2,
    offsetY: (area.height / scale - picture.height) / 2,
  };
}

/** Zooms about the centre of the area. */
export function zoomView(view: ViewTransform, area: Size, requested: number): ViewTransform {
  const scale = clamp(requested, MIN_SCALE, MAX_SCALE);
  const centre = { x: area.width / 2, y: area.height / 2 };
  const fixed = toPicture(view, centre);
  return { scale, offsetX: centre.x / scale - fixed.x, offsetY: centre.y / scale - fixed.y };
}

/** `by` is in screen pixels. */
export function panView({ scale, offsetX, offsetY }: ViewTransform, by: Point): ViewTransform {
  return { scale, offsetX: offsetX + by.x / scale, offsetY: offsetY + by.y / scale };
}
