/*
 * Checks which frame `findUncovered` cuts the label strip from, using synthetic frames. The
 * pointer drawn into the frames and the path reported for it are given separately, so a case can
 * make them disagree. A strip's first pixel lies far from the drawn pointer and gives back the
 * index of the frame it came from.
 */
import { expect, test } from 'vitest';
import type { GlobalClick, PointerPlace } from '#model/capture/records';
import type { FrameCopy } from './frame-pixels';
import { findUncovered } from './label-strip';

const size = { width: 1000, height: 100 };
const click: GlobalClick = {
  clickPoint: { x: 500, y: 50 },
  scaleFactor: 1,
  platform: 'linux',
  windowBounds: null,
  displayWidth: size.width,
  displayHeight: size.height,
};
const pressedAt = 1000;
/**
 * The pointer's area then starts 80 pixels right of the click: clear of what a pointer there would
 * cover, but still on the label.
 */
const away = { x: 90, y: 0 };
const there = { x: 0, y: 0 };
/** Beside any label. */
const farAway = { x: 300, y: 0 };

/** A frame every 100 ms until the press. Its brightness tells its index; the pointer is white. */
const framesWith = (pointers: readonly (typeof away)[], scale = 1): FrameCopy[] =>
  pointers.map((pointer, index) => {
    const [width, height] = [size.width * scale, size.height * scale];
    // 16 is black in YUV video, and `cut` stretches 16 to 235 over 0 to 255, so index 2 is stored
    // as 18 and read as 2.33, rounded to 2. Such small steps stay within the noise that `isSame`
    // allows.
    const data = new Uint8Array(width * height * 1.5).fill(16 + index);
    for (let y = 0; y < 10 * scale; y++) {
      const start = (50 * scale + pointer.y * scale + y) * width + (500 + pointer.x) * scale;
      data.fill(235, start, start + 10 * scale);
    }
    // Two planes make the code read luma bytes; a single plane would be read as RGB.
    const layout = [
      { offset: 0, stride: width },
      { offset: width * height, stride: width },
    ];
    const init = {
      format: 'NV12' as const,
      codedWidth: width,
      codedHeight: height,
      timestamp: 0,
      layout,
    };
    // Of five frames, the first is from 500 ms before the press and the last from 100 ms before
    // it.
    return { data, init, capturedAt: pressedAt - 100 * (pointers.length - index) };
  });
const pathOf = (...places: readonly (readonly [msBefore: number, { x: number; y: number }])[]) =>
  places.map(([msBefore, place]): PointerPlace => ({ ...place, at: pressedAt - msBefore }));

/**
 * With 100 ms of pointer lag, the frame from 300 ms before the press still counts as away, while
 * the one from 200 ms before may show either place.
 */
const approach = pathOf([600, away], [250, there]);
const ripple = (shownAt: number, x: number) => ({
  kind: 'ripple' as const,
  area: { x: x / size.width, y: 0, width: 0.12, height: 1 },
  shownAt,
  goneAt: shownAt + 1,
});

// Each row has the pointer as drawn, its reported path, the overlays and the expected index. In
// the second, the path clears frame 2, but the pointer is already drawn there; it looks unlike
// frame 1, which matches frame 0, so 1 is taken.
test.each([
  ['the newest before the pointer came', [away, away, away, there, there], approach, [], 2],
  [
    'an older one if the pointer is drawn early',
    [away, away, there, there, there],
    approach,
    [],
    1,
  ],
  [
    'an older one if the pointer is drawn late',
    [away, there, there, there, there],
    pathOf([600, away], [450, there], [350, away], [250, there]),
    [],
    0,
  ],
  [
    'an older one in which the pointer is beside the label, not on it',
    [farAway, away, there, there],
    pathOf([900, farAway], [350, away], [250, there]),
    [],
    0,
  ],
  [
    'the newest if the one with the pointer beside the label shows other content',
    // The white square of the first frame is other content.
    [there, away, away, there],
    pathOf([900, farAway], [350, away], [150, there]),
    [],
    2,
  ],
  ['the only one', [away, there, there], approach, [], 0],
  ['one without a ripple', [away, away, away, there, there], approach, [ripple(650, 500)], 1],
  ['one with a ripple far away', [away, away, away, there, there], approach, [ripple(650, 100)], 2],
  ['none if the pointer stayed', [there, there], pathOf([600, { x: 5, y: 5 }]), [], undefined],
  ['none if the way of the pointer is not known', [away, there], [], [], undefined],
])('takes %s', (_title, pointers, pointerPath, overlays, index) => {
  const frames = framesWith(pointers);
  const found = findUncovered(frames, click, { pressedAt, pointerPath, overlays });
  expect(found?.pixels[0]).toBe(index);
});

test('on a scaled display, the strip is in logical pixels', () => {
  const scaled = { ...click, clickPoint: { x: 1000, y: 100 }, scaleFactor: 2 };
  const pointerPath = pathOf([600, { x: 180, y: 0 }], [150, there]);
  const found = findUncovered(framesWith([away, there], 2), scaled, {
    pressedAt,
    pointerPath,
    overlays: [],
  });
  // The strip is 840 logical pixels wide with the click at column 420, so the square, 10 wide and
  // 90 to the right, fills columns 510 to 519.
  const row = found?.pixels.subarray(840 * 30, 840 * 31);
  expect([row?.indexOf(255), row?.lastIndexOf(255)]).toEqual([420 + 90, 420 + 99]);
  // The path is in physical pixels: 180 / 2 is 90, less the 10 that a pointer may reach to the
  // left.
  expect(found?.pointer.x).toBe(80);
});
