import { contains, relativeTo, type Point, type Rect } from '../geometry';

/**
 * A display in logical pixels, in which Electron places windows, and physical (device) pixels. With mixed scale
 * factors the two map onto each other only within one display, so points are converted from its own origin.
 */
export interface Display {
  readonly id: string;
  readonly bounds: Rect;
  readonly scaleFactor: number;
  readonly physicalOrigin: Point;
}

/** A screen position in logical and physical pixels. */
export interface ScreenPoint {
  readonly logical: Point;
  readonly physical: Point;
}

/** Returns the display that contains a logical point, or the nearest one when rounding put the point just outside. */
export function displayAt(displays: readonly Display[], point: Point): Display | undefined {
  let nearest: Display | undefined;
  let minDistance = Infinity;
  for (const display of displays) {
    if (contains(display.bounds, point)) return display;
    const { x, y, width, height } = display.bounds;
    const dx = Math.max(x - point.x, 0, point.x - (x + width));
    const dy = Math.max(y - point.y, 0, point.y - (y + height));
    const distance = Math.hypot(dx, dy);
    if (distance < minDistance) [nearest, minDistance] = [display, distance];
  }
  return nearest;
}

export function toPhysical(displays: readonly Display[], logical: Point): Point {
  const display = displayAt(displays, logical);
  if (!display) return logical;
  const { x, y } = relativeTo(display.bounds, logical);
  return {
    x: Math.round(display.physicalOrigin.x + x * display.scaleFactor),
    y: Math.round(display.physicalOrigin.y + y * display.scaleFactor),
  };
}
