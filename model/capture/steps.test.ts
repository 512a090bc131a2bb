/*
 * Checks that a click becomes fractions of its frame's size, or null when it is absent or outside.
 */
import { expect, test } from 'vitest';
import { normalizeClick } from './steps';

const video = { width: 1000, height: 500 };

// Only the missing width falls back to the video's: 50 / 1000 is 0.05, while y stays 50 / 100. 200
// / 200 is still inside, 201 / 200 is not.
test.each([
  ["by the frame's own size", 200, { x: 50, y: 50 }, { x: 0.25, y: 0.5 }],
  ["by the video's width, if the frame has none", 0, { x: 50, y: 50 }, { x: 0.05, y: 0.5 }],
  ['on the far edge', 200, { x: 200, y: 100 }, { x: 1, y: 1 }],
  ['a pixel beyond the edge', 200, { x: 201, y: 50 }, null],
  ['above the frame', 200, { x: 50, y: -1 }, null],
  ['that is a press of Enter', 200, undefined, null],
])('normalizes a click %s', (_what, width, clickPoint, expected) => {
  const frame = { frame: new Blob([]), width, height: 100, clickPoint };
  expect(normalizeClick(frame, video)).toEqual(expected);
});
