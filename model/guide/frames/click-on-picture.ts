import { clamp } from '../../clamp';
import type { ClickPoint } from '../guide';

/** A click that lies on the edge can come out this far beyond it by rounding. */
const EDGE_TOLERANCE = 1e-9;

/** The click, or null if it lies outside its picture: there nobody could see its marker, or press it in a tutorial. */
export function clickOnPicture(click: ClickPoint): ClickPoint | null {
  const inside = { x: clamp(click.x, 0, 1), y: clamp(click.y, 0, 1) };
  return Math.hypot(click.x - inside.x, click.y - inside.y) <= EDGE_TOLERANCE ? inside : null;
}
