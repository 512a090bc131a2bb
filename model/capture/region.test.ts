/*
 * Checks two mappings: a marked rectangle to pixels of a picture, and a display to the source that
 * shows it. The first varies the picture's scale and the rectangle's place. The second looks up
 * both displays among the same sources, so that a row also shows which display gets none.
 */
import { expect, test } from 'vitest';
import { regionInPicture, sourceOfDisplay } from './region';

// In the last row the bottom edge, 720 + 200 = 920, is cut at 800, which leaves a height of 80.
test.each([
  ['at scale 2', [10, 20], 2, [20, 40, 600, 400]],
  ['in a picture that is smaller than the display', [10, 20], 0.5, [5, 10, 150, 100]],
  ['cut at the edge', [10, 720], 1, [10, 720, 300, 80]],
])('a region %s', (_what, [left = 0, top = 0], scale, [x, y, width, height]) => {
  const display = { width: 1000, height: 800 };
  const picture = { width: display.width * scale, height: display.height * scale };
  const rect = { x: left, y: top, width: 300, height: 200 };
  expect(regionInPicture(rect, display, picture)).toEqual({ x, y, width, height });
});

const wide = { width: 1920, height: 1080 };
const tall = { width: 1080, height: 1920 };
const displays = [
  { id: 7, size: wide },
  { id: 8, size: tall },
];

// The last column holds the source's index for displays 7 and 8 in turn. A 9 by 9 picture has the
// ratio 1, which fits neither display, so the first one gets it. In the last row the id 8
// outweighs the wide shape, which would fit 7.
test.each<[string, [display_id: string, size: typeof wide][], string, (number | undefined)[]]>([
  [
    'by the ids',
    [
      ['8', tall],
      ['7', wide],
    ],
    'win32',
    [1, 0],
  ],
  [
    'by their order',
    [
      ['', wide],
      ['', tall],
    ],
    'linux',
    [0, 1],
  ],
  [
    'on macOS only by the ids',
    [
      ['', wide],
      ['8', tall],
    ],
    'darwin',
    [undefined, 1],
  ],
  ['by its shape, if the user chose one', [['', tall]], 'linux', [undefined, 0]],
  ['as the first, if no shape fits', [['', { width: 9, height: 9 }]], 'linux', [0, undefined]],
  ['by its id, if there is one', [['8', wide]], 'linux', [undefined, 0]],
])('the sources of displays are found %s', (_how, found, platform, expected) => {
  const sources = found.map(([display_id, size]) => ({ display_id, size }));
  // The lookup by order uses `indexOf`, so `display` must be the very object in `displays`.
  const indices = displays.map((display) => {
    const source = sourceOfDisplay(sources, display, displays, platform);
    return source && sources.indexOf(source);
  });
  expect(indices).toEqual(expected);
});
