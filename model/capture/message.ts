import { contains, intersection, relativeTo, type Point, type Rect } from '../geometry';
import type { Display, ScreenPoint } from './displays';
import type { GlobalClick } from './records';

/** A press that passed the filters. */
export interface Press extends ScreenPoint {
  readonly kind: 'click' | 'enter';
  readonly isRightClick?: true;
}

/** The focused window. Its bounds are in the unit of the input hook: see `inHookUnit`. */
export interface ActiveWindow {
  readonly id: number;
  readonly bounds: Rect;
  /** It belongs to this app. */
  readonly own: boolean;
}

/** The message for the recording page, or the reason why the press is refused. */
export type Verdict = { readonly message: GlobalClick } | { readonly refused: string };

/** Smaller windows are tooltips and the like, not what a step is about. */
const minSide = 20;

/**
 * The input hook and the active-window query use logical pixels on macOS and physical pixels everywhere else.
 */
export function inHookUnit(point: ScreenPoint, platform: string): Point {
  return platform === 'darwin' ? point.logical : point.physical;
}

/**
 * Whether the focus has moved to the pressed window. At the first press it is still on one of our windows, and
 * on X11 the window manager can lag at any press.
 */
export function isSettled(
  press: Press,
  active: ActiveWindow | undefined,
  platform: string,
): active is ActiveWindow {
  if (!active || active.own) return false;
  return platform !== 'linux' || press.kind === 'enter' || contains(active.bounds, press.physical);
}

/**
 * Builds the message for a press while a screen is recorded.
 * @param active the active window when pictures are cropped to it; `undefined` when there is none or the
 *   whole display is wanted
 */
export function screenMessage(
  press: Press,
  display: Display,
  active: ActiveWindow | undefined,
  platform: string,
): Verdict {
  const { width: displayWidth, height: displayHeight } = display.bounds;
  const common = {
    scaleFactor: display.scaleFactor,
    platform,
    isRightClick: press.isRightClick,
    displayWidth,
    displayHeight,
  };
  const clickPoint =
    press.kind === 'click' ? relativeTo(display.physicalOrigin, press.physical) : undefined;
  const whole = { message: { ...common, clickPoint, windowBounds: null } };
  if (!active) return whole;
  // On other systems a press on a panel or the desktop may leave the focus where it was.
  if (active.own)
    return platform === 'win32' ? { refused: 'a window of the program is active' } : whole;

  const windowBounds = logicalFromDisplay(active.bounds, display, platform);
  if (!intersection(windowBounds, { x: 0, y: 0, width: displayWidth, height: displayHeight }))
    return whole;
  if (active.bounds.width < minSide || active.bounds.height < minSide) {
    const isClicked =
      press.kind === 'click' && contains(active.bounds, inHookUnit(press, platform));
    return isClicked ? { refused: 'the active window is too small' } : whole;
  }
  return { message: { ...common, clickPoint, windowBounds } };
}

function logicalFromDisplay(bounds: Rect, display: Display, platform: string): Rect {
  if (platform === 'darwin') return { ...bounds, ...relativeTo(display.bounds, bounds) };
  const { x, y } = relativeTo(display.physicalOrigin, bounds);
  const scale = display.scaleFactor;
  return { x: x / scale, y: y / scale, width: bounds.width / scale, height: bounds.height / scale };
}

/** Builds the message for a press while one window is recorded. */
export function windowMessage(
  press: Press,
  windowId: number | undefined,
  active: ActiveWindow | undefined,
  scaleFactor: number,
  platform: string,
): Verdict {
  if (!active || active.id !== windowId) return { refused: 'the recorded window is not active' };
  const { bounds } = active;
  if (bounds.width <= 0 || bounds.height <= 0)
    return { refused: 'the recorded window has no size' };
  const { isRightClick } = press;
  const common = { windowBounds: bounds, scaleFactor, platform, isRightClick };
  if (press.kind === 'enter') return { message: common };
  const at = inHookUnit(press, platform);
  // The window's right and bottom edges still receive clicks, so they count as inside.
  const reach = { ...bounds, width: bounds.width + 1, height: bounds.height + 1 };
  if (!contains(reach, at)) return { refused: 'the press was outside the recorded window' };
  return { message: { ...common, clickPoint: relativeTo(bounds, at) } };
}
