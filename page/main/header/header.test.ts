/*
 * Tests the two pure calculations behind the header: the next zoom factor and whether scrolling
 * shows the header.
 */
import { expect, test } from 'vitest';
import { isVisibleAfterScroll } from './visibility';
import { steppedZoom } from './zoom';

// A factor of 0.9 is 100 %. In the fourth row 0.95 is about 105.6 %, which snaps to 110 and then
// rises to 120, or 1.08.
test.each([
  [0.9, 10, 0.99],
  [1.17, 10, 1.17],
  [0.72, -10, 0.72],
  [0.95, 10, 1.08],
  [0.95, -10, 0.9],
])('the zoom factor %d changed by %d points is %d', (factor, delta, expected) => {
  expect(steppedZoom(factor, delta)).toBe(expected);
});

// In the last case 1800 - 800 - 999.4 leaves 0.6 px, within the tolerance for the end, so the
// header stays hidden although the position moved up.
test.each([
  ['down to 80 px', 0, 80, true],
  ['down past 80 px', 80, 81, false],
  ['up', 500, 499, true],
  ['back, because the end of the guide moved', 1040, 999.4, false],
])('a hidden header after scrolling %s', (_, from, scrollTop, expected) => {
  const position = { scrollTop, scrollHeight: 1800, clientHeight: 800 };
  expect(isVisibleAfterScroll(false, from, position)).toBe(expected);
});
