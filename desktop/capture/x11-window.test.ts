/*
 * Checks the geometry and the choice of the pressed window on plain data, so no X server is
 * needed.
 */
import { expect, test } from 'vitest';
import { pressedWindow, visibleBounds } from './x11-window';

const bounds = { x: 100, y: 100, width: 400, height: 300 };

// In the first case the left frame of 1 moves x from 100 to 99, and both sides widen 400 to 403. A
// shadow counts the other way: 400 - 26 - 26 is 348.
test.each([
  ['drawn by the window manager', [1, 2, 20, 3], [], { x: 99, y: 80, width: 403, height: 323 }],
  ['none', [], [], bounds],
  ['a client-side shadow', [], [26, 26, 23, 29], { x: 126, y: 123, width: 348, height: 248 }],
])('visible bounds with a frame: %s', (_name, frame, shadow, seen) => {
  expect(visibleBounds(bounds, frame, shadow)).toEqual(seen);
});

const [main, other, dialog] = [1, 2, 3];

test.each<[string, number, [active: number, ...open: number[]][]]>([
  ['the active window', main, [[main, main, other]]],
  [
    'another window, which gets the focus',
    other,
    [
      [main, main, other],
      [0, main, other],
      [other, main, other],
    ],
  ],
  [
    'a menu entry that opens a dialog',
    main,
    [
      [main, main],
      [0, main, dialog],
      [dialog, main, dialog],
    ],
  ],
  [
    'another window, whose button opens a dialog',
    other,
    [
      [main, main, other],
      [other, main, other],
      [dialog, main, other, dialog],
    ],
  ],
  [
    'a button that closes its dialog',
    dialog,
    [
      [dialog, main, dialog],
      [0, main],
      [main, main],
    ],
  ],
])('the press went to %s', (_name, pressed, [before, ...after]) => {
  // Sightings are 10 ms apart, so the press at 15 falls between `before` at 10 and the first of
  // `after` at 20. The extra one at 0 must not influence the result.
  const sightings = [[other, main, other], before, ...after].map(
    ([active = 0, ...open] = [], index) => ({
      at: index * 10,
      active,
      open,
    }),
  );
  expect(pressedWindow(sightings, 15)).toBe(pressed);
});
