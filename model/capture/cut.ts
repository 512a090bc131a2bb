import { contains, intersection, type Point, type Rect, type Size } from '../geometry';
import type { GlobalClick, ScreenClick } from './records';

/** The part of a stream's picture that a step keeps, and the position of the click in it. */
export interface Cut {
  /** Whole pixels of the stream's picture. */
  readonly crop: Rect;
  /** In pixels of the crop; undefined when Enter was pressed. */
  readonly clickPoint: Point | undefined;
}

/** Windows includes an invisible border (left, right, bottom) in window bounds. In logical pixels. */
const windowsBorder = 8;

/** A smaller visible part of a window is not worth a picture. In pixels of the stream. */
const minSide = 20;

/** Returns the crop for a press, or undefined when too little of the active window is visible. */
export function cutOf(click: GlobalClick, bitmap: Size): Cut | undefined {
  const whole = { x: 0, y: 0, width: bitmap.width, height: bitmap.height };
  if (click.displayWidth === undefined)
    return { crop: whole, clickPoint: scaled(click.clickPoint, click.windowBounds, bitmap) };

  const { windowBounds } = click;
  const display = {
    width: click.displayWidth * click.scaleFactor,
    height: click.displayHeight * click.scaleFactor,
  };
  const at = scaled(click.clickPoint, display, bitmap);
  const window = windowBounds && intersection(whole, activeWindow(click, windowBounds, bitmap));
  // A click can lie outside the active window, for example on a menu that overhangs it.
  const crop = window && (!at || contains(window, at)) ? window : whole;
  if (crop.width < minSide || crop.height < minSide) return undefined;
  return { crop, clickPoint: at && { x: at.x - crop.x, y: at.y - crop.y } };
}

function scaled(point: Point | undefined, from: Size, to: Size): Point | undefined {
  return point && { x: (point.x * to.width) / from.width, y: (point.y * to.height) / from.height };
}

/** The active window in whole pixels of the stream; it may reach past the edges. */
function activeWindow(click: ScreenClick, bounds: Rect, bitmap: Size): Rect {
  const sx = bitmap.width / click.displayWidth;
  const sy = bitmap.height / click.displayHeight;
  const border = click.platform === 'win32' ? windowsBorder : 0;
  const x = Math.round((bounds.x + border) * sx);
  const y = Math.round(bounds.y * sy);
  const right = Math.round((bounds.x + bounds.width - border) * sx);
  const bottom = Math.round((bounds.y + bounds.height - border) * sy);
  return { x, y, width: right - x, height: bottom - y };
}
