/*
 * Checks how a frame is cropped to a window around its click, how that is undone, and how the
 * result enters a guide. The pictures serve as tokens compared by reference or byte size, since
 * the tested functions take dimensions as arguments and decode no image. Most cases go through
 * `focused`, whose result then feeds `withFocusRemoved` or `applyFocusChange`. A click at the
 * centre of the 1920 x 1080 screen gives the window at (660, 240), from which several expected
 * numbers follow.
 */
import { assert, expect, test } from 'vitest';
import { sampleAnnotation } from '../../annotation/testing/sample-annotations';
import type { Frame } from '../guide';
import { sampleFrame, sampleGuide, samplePicture } from '../testing/sample-guide';
import {
  applyFocusChange,
  canRemoveFocus,
  focusWindow,
  withFocus,
  withFocusRemoved,
} from './focus';

const screen = { width: 1920, height: 1080 };
const sizes = { original: screen, focused: { width: 600, height: 600 } };
const centre = { x: 0.5, y: 0.5 };
const whole = samplePicture('whole');
const cut = samplePicture('cut');

/**
 * The assertion also narrows the type, so that callers can hand the frame to `withFocusRemoved`.
 */
function focused(frame: Frame, click = centre) {
  const result = withFocus(frame, click, screen, cut);
  assert(canRemoveFocus(result.frame));
  return { ...result, frame: result.frame };
}

// In the second row 1900 - 300 = 1600 is held at 1920 - 600 = 1320. The third picture is smaller
// than the window, so the upper bound is negative and the lower bound, 0, has to win. The last row
// keeps its half pixel.
test.each([
  [1920, 1080, 0.5, 0.5, [660, 240, 600, 600]],
  [1920, 1080, 1900 / 1920, 50 / 1080, [1320, 0, 600, 600]],
  [500, 400, 0.9, 0.9, [0, 0, 500, 400]],
  [1001, 400, 0.5, 0.5, [200.5, 0, 600, 400]],
])('the window in %i x %i around (%d, %d) is %j', (width, height, x, y, expected) => {
  expect(Object.values(focusWindow({ width, height }, { x, y }))).toEqual(expected);
});

test('focusing moves the click and all annotations, those outside the window too', () => {
  const annotations = [
    sampleAnnotation('blur', [10, 700, 50, 20]),
    sampleAnnotation('freehand', [1400, 5, 0, 0], { points: [{ x: 1400, y: 5 }] }),
  ];
  // The click lies at (1824, 54), so the window starts at (1320, 0): 10 becomes -1310, and the
  // click's x becomes (1824 - 1320) / 600 = 0.84.
  const { frame, clickPoint } = focused({ sourceImage: whole, annotations }, { x: 0.95, y: 0.05 });
  expect(frame.annotations).toMatchObject([
    { x: -1310, y: 700 },
    { x: 80, points: [{ x: 80, y: 5 }] },
  ]);
  expect(clickPoint).toEqual({ x: 0.84, y: 0.09 });
  expect(frame.originalAnnotations).toBe(annotations);
});

test('focus fields left on an unfocused frame are neither restored nor kept', () => {
  const stale = {
    ...sampleFrame(whole),
    originalImage: samplePicture('old'),
    originalClickPoint: { x: 0, y: 0 },
  };
  expect(canRemoveFocus(stale)).toBe(false);
  const { frame } = focused(stale);
  expect(frame.originalImage).toBe(whole);
  expect(frame.originalClickPoint).toBe(centre);
});

// The window's corner is fractional here, about (412.5, 338.6), so subtracting and adding it back
// could change the last digits. Equality holds because untouched annotations and clicks take their
// stored values.
test('an untouched round trip is exact', () => {
  const click = { x: 0.3711, y: 0.5913 };
  const annotations = [
    sampleAnnotation('freehand', [0.1, 0.7, 1, 1], { points: [{ x: 0.1, y: 0.7 }] }),
  ];
  const { frame, clickPoint } = focused({ sourceImage: whole, annotations }, click);
  const restored = withFocusRemoved(frame, clickPoint, sizes);
  // Strict equality also rejects leftover `original...` keys that are set to undefined.
  expect(restored.frame).toStrictEqual({ sourceImage: whole, annotations, isFocused: false });
  expect(restored.frame.sourceImage).toBe(whole);
  expect(restored.clickPoint).toEqual(click);
});

// At 300 wide each focused pixel stands for two, so x = 100 * 2 + 660 = 860. The click is a
// fraction and comes out the same at either size.
test.each([
  [600, { x: 760, y: 290, width: 40, height: 10 }],
  [300, { x: 860, y: 340, width: 80, height: 20 }],
])(
  'a blur added to a focused picture %i wide stays on its spot; what was deleted stays so',
  (side, box) => {
    const { frame } = focused({
      sourceImage: whole,
      annotations: [sampleAnnotation('line', [0, 0, 5, 5])],
    });
    const edited = { ...frame, annotations: [sampleAnnotation('blur', [100, 50, 40, 10])] };
    const restored = withFocusRemoved(
      edited,
      { x: 0, y: 1 },
      { original: screen, focused: { width: side, height: side } },
    );
    expect(restored.frame.annotations).toMatchObject([{ type: 'blur', ...box }]);
    expect(restored.clickPoint).toEqual({ x: 660 / 1920, y: 840 / 1080 });
  },
);

test('a change reaches every step that shows the frame, unless the frame has changed meanwhile', () => {
  const previous = sampleFrame(whole);
  const step = { title: '', description: '', frameIndex: 1, clickPoint: { x: 0.5, y: 0.25 } };
  const guide = sampleGuide({
    steps: [
      { ...step, id: 'a', clickPoint: centre },
      { ...step, id: 'b' },
      { ...step, id: 'c', frameIndex: 0 },
    ],
    frames: [sampleFrame(whole), previous],
    renderedFrames: [whole, whole],
  });
  const change = { ...focused(previous), previous, renderedImage: cut };
  const changed = applyFocusChange(guide, 'a', change);
  // Step b's click moves from 270 to (270 - 240) / 600 = 0.05, while step c shows another frame
  // and keeps its 0.25.
  expect(changed.steps.map(({ clickPoint }) => clickPoint?.y)).toEqual([0.5, 0.05, 0.25]);
  expect(changed.frames[1]).toBe(change.frame);
  expect(changed.renderedFrames.map(({ size }) => size)).toEqual([whole.size, cut.size]);
  // Frame 1 is no longer `previous`, so a second application returns the very same guide.
  expect(applyFocusChange(changed, 'a', change)).toBe(changed);
  expect(applyFocusChange(guide, 'gone', change)).toBe(guide);
});
