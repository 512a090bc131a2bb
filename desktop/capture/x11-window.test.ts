import { expect, test } from 'vitest';
import { visibleBounds } from './x11-window';

const bounds = { x: 100, y: 100, width: 400, height: 300 };

test.each([
  ['drawn by the window manager', [1, 2, 20, 3], [], { x: 99, y: 80, width: 403, height: 323 }],
  ['none', [], [], bounds],
  ['a client-side shadow', [], [26, 26, 23, 29], { x: 126, y: 123, width: 348, height: 248 }],
])('visible bounds with a frame: %s', (_name, frame, shadow, seen) => {
  expect(visibleBounds(bounds, frame, shadow)).toEqual(seen);
});
