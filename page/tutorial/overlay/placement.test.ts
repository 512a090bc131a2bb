/*
 * Checks `placeCard` with one target size and one window size, so that only the target's position
 * decides the result.
 */
import { expect, test } from 'vitest';
import { placeCard } from './placement';

// At y = 560 the card's top is 560 + 40 + 20 = 620, exactly the limit of 800 - 180; one pixel more
// flips it.
test.each([
  ['in the middle', 450, 100, { side: 'below', left: 330, top: 160, arrowOffset: 50 }],
  ['with just enough room below', 450, 560, { side: 'below', top: 620 }],
  ['near the bottom', 450, 561, { side: 'above', top: 381 }],
  ['at the left edge', -20, 100, { left: 16, arrowOffset: 10 }],
  ['at the right edge', 920, 100, { left: 644, arrowOffset: 90 }],
])('the card of a target %s', (_, x, y, expected) => {
  const target = { x, y, width: 100, height: 40 };
  expect(placeCard(target, { width: 1000, height: 800 })).toMatchObject(expected);
});
