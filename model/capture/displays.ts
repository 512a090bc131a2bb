import { contains, relativeTo, type Point, type Rect } from '../geometry';

/**
 * A display in both units. Logical pixels are those in which the shell places windows; physical ones are
 * the device's. The two planes only agree inside one display: with mixed scale factors a point must be
 * measured from its display's own corner.
 */
export interface Display {
  readonly id: string;
  readonly bounds: Rect;
  readonly scaleFactor: number;
  readonly physicalOrigin: Point;
}

/** One place on the screen in both units. */
export interface ScreenPoint {
  readonly logical: Point;
  readonly physical: Point;
}

/** The display that holds a logical point, or the nearest one when rounding put the point just outside. */
export function displayAt(displays: readonly Display[], point: Point): Display | undefined {
  let nearest: Display | undefined;
  let least = Infinity;
  for (const display of displays) {
    if (contains(display.bounds, point)) return display;
    const { x, y, width, height } = display.bounds;
    const dx = Math.max(x - point.x, 0, point.x - (x + width));
    const dy = Math.max(y - point.y, 0, point.y - (y + height));
    const distance = Math.hypot(dx, dy);
    if (distance < least) [nearest, least] = [display, distance];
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
