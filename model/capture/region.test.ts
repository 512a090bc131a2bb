import { expect, test } from 'vitest';
import { regionInCapture, sourceOfDisplay } from './region';

const display = { x: 1920, y: 0, width: 1000, height: 800 };
const rect = { x: 10, y: 20, width: 300, height: 200 };

test.each([
  ['at scale 2', display, 2, [20, 40, 600, 400]],
  ['under a menu bar', { ...display, y: 25 }, 2, [20, 90, 600, 400]],
  ['in a capture that is smaller than the display', display, 0.5, [5, 10, 150, 100]],
  ['cut at the edge of the capture', { ...display, y: 700 }, 1, [10, 720, 300, 80]],
])('a region %s', (_what, overlay, scale, [x, y, width, height]) => {
  const capture = { width: display.width * scale, height: display.height * scale };
  expect(regionInCapture(rect, { overlay, display, capture })).toEqual({ x, y, width, height });
});

test('a source without the id of its display is found by position, except on macOS', () => {
  const sources = [{ display_id: '7' }, { display_id: '' }];
  expect(sourceOfDisplay(sources, { id: 7, index: 1 }, 'win32')).toBe(sources[0]);
  expect(sourceOfDisplay(sources, { id: 8, index: 1 }, 'linux')).toBe(sources[1]);
  expect(sourceOfDisplay(sources, { id: 8, index: 1 }, 'darwin')).toBeUndefined();
});
