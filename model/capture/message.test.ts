/*
 * Follows presses from the screen to the picture. `toPhysical` gives a logical point its physical
 * twin, `screenMessage` or `windowMessage` turns the press into a message or a refusal, and
 * `cutOf` turns the message into a crop and a click position. The table runs this chain over
 * display layouts, and the tests after it take the edges: rounding, tiny windows, the app's own
 * window and refusals. Units change on the way, so inputs are in screen pixels and the expected
 * crops and marks in pixels of the stream.
 */
import { expect, test } from 'vitest';
import type { Rect } from '../geometry';
import { cutOf } from './cut';
import { displayAt, toPhysical, type Display } from './displays';
import { inHookUnit, isSettled, screenMessage, windowMessage, type Press } from './message';

/**
 * `bounds` is x, y, width, height in logical pixels; `origin` is the physical position of the same
 * corner.
 */
const display = (id: string, bounds: number[], scaleFactor: number, origin: number[]): Display => {
  const [x = 0, y = 0, width = 0, height = 0] = bounds;
  const [px = 0, py = 0] = origin;
  return { id, bounds: { x, y, width, height }, scaleFactor, physicalOrigin: { x: px, y: py } };
};

const plain = display('plain', [0, 0, 1920, 1080], 1, [0, 0]);
/**
 * Its physical size is 1280 × 1.5 by 720 × 1.5, so 1920 by 1080.
 */
const dense = display('dense', [0, 0, 1280, 720], 1.5, [0, 0]);
const retina = display('retina', [0, 0, 1440, 900], 2, [0, 0]);
// To the left of a plain display, and at another scale.
const left = display('left', [-1280, -200, 1280, 720], 2, [-2560, -400]);
/**
 * Both origins are 1920 because the display before it has scale 1. Inside it they diverge: logical
 * x 2120 is physical 1920 + 200 × 1.5 = 2220.
 */
const right = display('right', [1920, 0, 1280, 720], 1.5, [1920, 0]);

const at = (displays: Display[], x: number, y: number, kind: Press['kind'] = 'click'): Press => ({
  kind,
  logical: { x, y },
  physical: toPhysical(displays, { x, y }),
});
/**
 * The id matters only to `windowMessage`, which compares it with the recorded window's: 7 matches
 * and 8 does not.
 */
const active = (bounds: Rect, own = false) => ({ id: 7, bounds, own });
const rect = (x: number, y: number, width: number, height: number): Rect => ({
  x,
  y,
  width,
  height,
});

// Whatever the display layout, the mark must land on the clicked position.
test.each<{
  name: string;
  displays: Display[];
  recorded: Display;
  /**
   * In logical pixels of the whole desktop, so negative on a display to the left of the origin.
   */
  press: [number, number];
  platform?: string;
  /**
   * In the input hook's unit: logical pixels on macOS, physical ones elsewhere.
   */
  window?: Rect;
  /** Size of the stream; the display's physical size unless told otherwise. */
  bitmap?: { width: number; height: number };
  /**
   * In pixels of the stream. For the scaled Windows case, physical 150 to 1050 is logical 100 to
   * 700. Without the border of 8 on either side that is 108 to 692, and times 1.5 it is 162 to
   * 1038, a width of 876.
   */
  crop: Rect;
  /**
   * Relative to the crop's corner. In the same case the press at 300, 200 is 450, 300 in the
   * stream, and less the corner at 162, 150 it is 288, 150.
   */
  mark: [number, number];
}>([
  {
    name: 'whole display at scale 1',
    displays: [plain],
    recorded: plain,
    press: [300, 200],
    crop: rect(0, 0, 1920, 1080),
    mark: [300, 200],
  },
  {
    name: 'whole display at scale 1.5',
    displays: [dense],
    recorded: dense,
    press: [300, 200],
    crop: rect(0, 0, 1920, 1080),
    mark: [450, 300],
  },
  {
    name: 'whole display on macOS, streamed at its full resolution',
    displays: [retina],
    recorded: retina,
    press: [300, 200],
    platform: 'darwin',
    crop: rect(0, 0, 2880, 1800),
    mark: [600, 400],
  },
  {
    name: 'a stream smaller than the display',
    displays: [retina],
    recorded: retina,
    press: [300, 200],
    bitmap: { width: 1440, height: 900 },
    crop: rect(0, 0, 1440, 900),
    mark: [300, 200],
  },
  {
    name: 'a display with a negative origin and another scale',
    displays: [plain, left],
    recorded: left,
    press: [-1180, -100],
    crop: rect(0, 0, 2560, 1440),
    mark: [200, 200],
  },
  {
    name: 'an active window on a scaled second display',
    displays: [plain, right],
    recorded: right,
    press: [2120, 200],
    window: rect(1920 + 150, 75, 900, 600),
    crop: rect(150, 75, 900, 600),
    mark: [150, 225],
  },
  {
    name: 'an active window on macOS, whose bounds are logical',
    displays: [plain, left],
    recorded: left,
    press: [-1180, -100],
    platform: 'darwin',
    window: rect(-1230, -150, 400, 300),
    crop: rect(100, 100, 800, 600),
    mark: [100, 100],
  },
  {
    name: 'a window that hangs over the left and lower edges keeps its true corner',
    displays: [plain],
    recorded: plain,
    press: [300, 900],
    window: rect(-100, 800, 700, 500),
    crop: rect(0, 800, 600, 280),
    mark: [300, 100],
  },
  {
    name: 'a maximised window on Windows, larger than the display by its invisible border',
    displays: [plain],
    recorded: plain,
    press: [300, 200],
    platform: 'win32',
    window: rect(-8, -8, 1936, 1056),
    crop: rect(0, 0, 1920, 1040),
    mark: [300, 200],
  },
  {
    name: 'a window on Windows loses its invisible border, scaled',
    displays: [dense],
    recorded: dense,
    press: [300, 200],
    platform: 'win32',
    window: rect(150, 150, 900, 600),
    crop: rect(162, 150, 876, 588),
    mark: [288, 150],
  },
  {
    name: 'a window that is maximised on the next display reaches over with its invisible border only',
    displays: [plain, right],
    recorded: plain,
    press: [300, 200],
    platform: 'win32',
    window: rect(1920 - 8, -8, 1936, 1096),
    crop: rect(0, 0, 1920, 1080),
    mark: [300, 200],
  },
  {
    name: 'a click on a menu that overhangs the active window takes the whole display',
    displays: [plain],
    recorded: plain,
    press: [300, 420],
    window: rect(100, 100, 500, 300),
    crop: rect(0, 0, 1920, 1080),
    mark: [300, 420],
  },
  {
    name: 'a window on another display counts as none',
    displays: [plain, right],
    recorded: plain,
    press: [300, 200],
    window: rect(1920, 0, 500, 500),
    crop: rect(0, 0, 1920, 1080),
    mark: [300, 200],
  },
])('$name', ({ displays, recorded, press, platform = 'linux', window, bitmap, crop, mark }) => {
  const point = at(displays, ...press);
  // `toBe` compares identity, so `recorded` has to be the very object that is listed in
  // `displays`.
  expect(displayAt(displays, point.logical)).toBe(recorded);
  const verdict = screenMessage(point, recorded, window && active(window), platform);
  // Narrows the verdict to a message, and shows the reason for the refusal when the test fails
  // here.
  if (!('message' in verdict)) throw new Error(verdict.refused);
  const { width, height } = recorded.bounds;
  const full = { width: width * recorded.scaleFactor, height: height * recorded.scaleFactor };
  expect(cutOf(verdict.message, bitmap ?? full)).toEqual({
    crop,
    clickPoint: { x: mark[0], y: mark[1] },
  });
});

test('a press belongs to the display that it lies on, and to the nearest when it was rounded off', () => {
  const both = [plain, left];
  expect(displayAt(both, { x: 0, y: 10 })?.id).toBe('plain');
  expect(displayAt(both, { x: -1, y: 10 })?.id).toBe('left');
  // One past the last column, since `contains` leaves out the right edge. The distance to the
  // plain display is 0 and to the left one 1920.
  expect(displayAt(both, { x: 1920, y: 10 })?.id).toBe('plain');
});

test('tiny active window: Enter takes the whole display without a mark, a click on it is refused', () => {
  const enter = at([plain], 300, 200, 'enter');
  // A height of 19 is one pixel below the minimum side.
  const tiny = active(rect(0, 0, 300, 19));
  expect(screenMessage(enter, plain, tiny, 'linux')).toMatchObject({
    message: { windowBounds: null, clickPoint: undefined },
  });
  expect(screenMessage(at([plain], 100, 10), plain, tiny, 'linux')).toHaveProperty('refused');
});

test('our own window stays focused: refused on Windows, the whole display elsewhere', () => {
  const click = at([plain], 300, 200);
  const own = active(rect(0, 0, 1920, 1080), true);
  // A window of the app never counts as settled, whatever the platform.
  expect(isSettled(click, own, 'win32')).toBe(false);
  expect(screenMessage(click, plain, own, 'win32')).toHaveProperty('refused');
  expect(screenMessage(click, plain, own, 'linux')).toMatchObject({
    message: { windowBounds: null },
  });
});

test('too little of a window on the display makes no picture', () => {
  // The window itself is large enough for `screenMessage`, but it ends at -281 + 300 = 19, so the
  // visible part is one pixel too narrow for `cutOf`.
  const verdict = screenMessage(at([plain], 5, 5), plain, active(rect(-281, 0, 300, 300)), 'linux');
  if (!('message' in verdict)) throw new Error(verdict.refused);
  expect(cutOf(verdict.message, plain.bounds)).toBeUndefined();
});

test('recorded window: the mark is relative to its corner and scaled to the stream', () => {
  const bounds = rect(100, 50, 400, 300);
  const press = at([retina], 300, 200);
  const onMac = windowMessage(press, 7, active(bounds), 2, 'darwin');
  if (!('message' in onMac)) throw new Error(onMac.refused);
  // On macOS the logical press is used: 300 - 100 and 200 - 50 give 200, 150 in a window of 400 by
  // 300. The stream is twice that size, so the mark doubles.
  expect(cutOf(onMac.message, { width: 800, height: 600 })).toEqual({
    crop: rect(0, 0, 800, 600),
    clickPoint: { x: 400, y: 300 },
  });
  expect(inHookUnit(press, 'win32')).toEqual({ x: 600, y: 400 });

  const edge = (x: number) => windowMessage(at([plain], x, 60), 7, active(bounds), 1, 'linux');
  // The window spans 100 to 500. The edge at 500 is accepted only because `windowMessage` widens
  // the bounds by one pixel.
  expect(edge(500)).toHaveProperty('message');
  expect(edge(501)).toHaveProperty('refused');
  expect(windowMessage(press, 8, active(bounds), 1, 'linux')).toHaveProperty('refused');
  expect(windowMessage(press, 7, undefined, 1, 'linux')).toHaveProperty('refused');
  // Enter acts on the focused window, wherever the pointer is.
  expect(
    windowMessage(at([plain], 900, 900, 'enter'), 7, active(bounds), 1, 'linux'),
  ).toMatchObject({ message: { windowBounds: bounds } });
});
