import { clamp } from '#model/clamp';
import type { Rect, Size } from '#model/geometry';

export const CARD_WIDTH = 340;
/** The room that the card needs, with its gap to the target. */
const CARD_ROOM = 180;
const GAP = 20;
const WINDOW_MARGIN = 16;
/** How close the arrow may come to a corner of the card, in percent of its width. */
const ARROW_INSET = 10;

export interface Placement {
  readonly side: 'below' | 'above';
  readonly left: number;
  readonly top: number;
  /** In percent of the card's width. */
  readonly arrowOffset: number;
}

/** Puts the card below the target, or above it if there is no room, and inside the window. */
export function placeCard(target: Rect, viewport: Size): Placement {
  const below = target.y + target.height + GAP;
  const side = below > viewport.height - CARD_ROOM ? 'above' : 'below';
  const top = side === 'below' ? below : Math.max(WINDOW_MARGIN, target.y - CARD_ROOM);
  const centre = target.x + target.width / 2;
  const left = clamp(
    centre - CARD_WIDTH / 2,
    WINDOW_MARGIN,
    viewport.width - CARD_WIDTH - WINDOW_MARGIN,
  );
  const arrowOffset = clamp(((centre - left) / CARD_WIDTH) * 100, ARROW_INSET, 100 - ARROW_INSET);
  return { side, left, top, arrowOffset };
}
