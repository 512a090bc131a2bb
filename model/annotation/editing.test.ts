/*
 * Follows the editor's operations on a frame without a screen: hitting and resizing annotations,
 * cropping and copying them, and adjusting the view and the resize form. The entry tests chain the
 * functions as an editing session would, from a stored frame through focus, resize or crop and
 * back to a frame. Pictures are dummy blobs with stated sizes, so only the geometry and the
 * bookkeeping are checked.
 */
import { expect, test } from 'vitest';
import { canRemoveFocus } from '../guide/frames/focus';
import type { Annotation } from './annotation';
import { createCopies, createImage } from './create';
import {
  clickPointOf,
  cropEntry,
  focusEntry,
  frameOf,
  loadEntry,
  replaceEntryImage,
  resizeEntry,
  unfocusEntry,
} from './editor-entry';
import { findObjectAtPos, getHandleAtPos } from './hit-test';
import { resizeAnnotation } from './resize';
import { editResizeForm, isInRange, parseCount, startResizeForm } from './resize-form';
import { sampleAnnotation as make } from './testing/sample-annotations';
import { cropAnnotations } from './transform';
import { centredView, fittingScale, toPicture, zoomView } from './view';

const boxOf = ({ x, y, width, height }: Annotation) => [x, y, width, height];
const image = (width: number, height: number) => ({ data: new Blob(['x']), width, height });

// Pointers are in picture pixels, while the tolerance is in screen pixels: 8 picture pixels at
// scale 0.5 are 4 on screen and still hit. A badge is tested as a disc, so (2, 2), about 42 from
// the centre, misses the radius of 32.
test.each([
  ['4 screen pixels off a box', make('rectangle', [100, 100, 50, 50]), [92, 120], 0.5, true],
  ['8 screen pixels off a box', make('rectangle', [100, 100, 50, 50]), [92, 120], 1, false],
  ['on a leftward arrow', make('arrow', [200, 200, -100, -100]), [150, 153], 1, true],
  ["in an arrow's box, off its shaft", make('arrow', [200, 200, -100, -100]), [110, 190], 1, false],
  ['beyond the end of a line', make('line', [0, 0, 100, 0]), [110, 0], 1, false],
  ['on a line without length', make('line', [5, 5, 0, 0]), [5, 5], 1, false],
  ["in the corner of a badge's box", make('numbering', [0, 0, 64, 64]), [2, 2], 1, false],
  ['on the rim of a badge', make('numbering', [0, 0, 64, 64]), [32, -4], 1, true],
] as const)('hit test: %s', (_, annotation, [x, y], scale, isHit) => {
  expect(findObjectAtPos([annotation], { x, y }, scale) !== undefined).toBe(isHit);
});

// With a negative size the "br" handle sits at the line's end, (50, 50). The pointer is 7 picture
// pixels away, which is 3.5 on screen at scale 0.5 and within half a handle, but 7 at scale 1.
test('handles are 8 screen pixels wide, and the click marker has none', () => {
  const line = make('line', [100, 100, -50, -50]);
  expect(getHandleAtPos(line, { x: 57, y: 50 }, 0.5)).toBe('br');
  expect(getHandleAtPos(line, { x: 57, y: 50 }, 1)).toBeUndefined();
  expect(getHandleAtPos(make('clickPoint', [0, 0, 90, 90]), { x: 0, y: 0 }, 1)).toBeUndefined();
});

// Boxes dragged past their opposite corner are turned to positive sizes, whereas an arrow keeps
// its signs. Text stops at 20 wide and takes its height from the callback. The badge keeps its
// centre at 132, from its size of 64 and not its box, and the larger distance, 132 - 92 = 40,
// becomes the radius.
test.each([
  ['rectangle', 'br', [50, 80], [50, 80, 50, 20]],
  ['blur', 'tl', [250, 300], [200, 200, 50, 100]],
  ['areaZoom', 'bl', [250, 50], [200, 50, 50, 50]],
  ['image', 'tr', [300, 50], [100, 50, 200, 150]],
  ['arrow', 'br', [50, 80], [100, 100, -50, -20]],
  ['text', 'tl', [500, 500], [180, 180, 20, 77]],
  ['numbering', 'tl', [92, 120], [92, 92, 80, 80]],
] as const)('resizing a %s by "%s" to %j gives the box %j', (type, handle, [x, y], box) => {
  const resized = resizeAnnotation(make(type, [100, 100, 100, 100]), handle, { x, y }, () => 77);
  expect(boxOf(resized)).toEqual(box);
});

test('a flat freehand stroke is stretched along its length only', () => {
  const points = [
    { x: 0, y: 5 },
    { x: 10, y: 5 },
  ];
  // The stroke has no height to derive a vertical factor from, so y stays 5 while x grows
  // threefold.
  const stroke = make('freehand', [0, 5, 10, 0], { points });
  expect(resizeAnnotation(stroke, 'br', { x: 30, y: 9 }, () => 0)).toMatchObject({
    points: [
      { x: 0, y: 5 },
      { x: 30, y: 5 },
    ],
  });
});

// Survivors are moved by the crop's corner but not clipped, so they may reach outside the new
// picture. The rectangle ends at x = 100, exactly where the crop begins, and is dropped.
test('a crop keeps leftward and flat lines that cross it, and drops what only touches it', () => {
  const kept = cropAnnotations(
    [
      make('arrow', [300, 300, -250, -250]),
      make('line', [0, 150, 400, 0]),
      make('rectangle', [50, 120, 50, 50]),
    ],
    { x: 100, y: 100, width: 100, height: 100 },
  );
  expect(kept.map(boxOf)).toEqual([
    [200, 200, -250, -250],
    [-100, 50, 400, 0],
  ]);
});

test("pasted copies get new ids, and put the group's corner at the pointer or 20 pixels off", () => {
  // The arrow runs back to (10, 30), which is therefore the group's corner. Moved to the origin,
  // the arrow starts at (40, 20) and the badge at (90, 70).
  const group = [make('arrow', [50, 50, -40, -20]), make('numbering', [100, 100, 64, 64])];
  let id = 1000;
  const atPointer = createCopies(group, () => ++id, { x: 0, y: 0 });
  expect(atPointer).toMatchObject([
    { id: 1001, x: 40, y: 20 },
    { id: 1002, x: 90, y: 70, number: 1 },
  ]);
  expect(createCopies(group, () => ++id)[0]).toMatchObject({ x: 70, y: 70 });
});

// The width is cut to 800 / 2 = 400 and the height follows in proportion, 500 * 400 / 2000 = 100.
test('an added picture is centred, and at most half as wide as the frame', () => {
  const added = createImage(
    1,
    new Blob([]),
    { width: 2000, height: 500 },
    { width: 800, height: 600 },
  );
  expect(boxOf(added)).toEqual([200, 250, 400, 100]);
});

const size = { width: 1920, height: 1080 };
const click = { x: 0.75, y: 0.25 };
const stored = [
  make('numbering', [0, 0, 64, 64], { number: 5 }),
  make('clickPoint', [0, 0, 90, 90]),
];
/**
 * Several tests start from this one entry, so the entry functions must return new entries and
 * leave their argument unchanged.
 */
const loaded = loadEntry({ sourceImage: new Blob(['a']), annotations: stored }, size, {
  point: click,
  id: 99,
  color: '#4ade80',
});

// The click lies at 0.75 * 1920 = 1440 and 0.25 * 1080 = 270. Less half the marker's 90 pixels,
// that gives the corner (1395, 225), whatever box was stored. The highest stored number is 5, so
// the next is 6.
test("loading replaces stored markers by the step's click, and continues the numbering", () => {
  expect(loaded.objects.map(boxOf)).toEqual([
    [0, 0, 64, 64],
    [1395, 225, 90, 90],
  ]);
  expect([clickPointOf(loaded), loaded.actionNumberCounter]).toEqual([click, 6]);
});

test('a focus drops no annotation, and its removal puts all back, also after a resize', () => {
  const focused = resizeEntry(focusEntry(loaded, click, image(600, 600)), image(300, 300));
  expect(clickPointOf(focused)).toEqual({ x: 0.5, y: 0.45 });
  const frame = frameOf(focused);
  // Fails the test if the frame carries no way back, before the removal is tried.
  if (!canRemoveFocus(frame)) throw new Error('Not focused.');
  const restored = unfocusEntry(focused, frame, size);
  expect(restored).toEqual({ ...loaded, isFocused: false });
  // Equality of structure would not tell two blobs apart, so identity shows that the original
  // picture itself returns.
  expect(restored.baseImage.data).toBe(loaded.baseImage.data);
});

test('cropping or replacing a focused picture leaves no way back to the old one', () => {
  const focused = focusEntry(loaded, click, image(600, 600));
  const cropped = cropEntry(focused, { x: 0, y: 0, width: 50, height: 50 }, image(50, 50));
  for (const entry of [cropped, replaceEntryImage(focused, image(9, 9))]) {
    // `toEqual` rejects extra members that hold a value, so a leftover original picture or
    // annotation list in the frame would fail here.
    expect(frameOf(entry)).toEqual({
      sourceImage: expect.any(Blob),
      annotations: [],
      isFocused: false,
    });
    expect(clickPointOf(entry)).toBeNull();
  }
});

// The marker's centre is (100, 100). A crop that cuts it off still keeps the marker as an object,
// but there is no click point any more. A centre exactly on the crop's edge counts as inside,
// hence x = 1.
test.each([
  ['left of its centre', { x: 0, y: 0, width: 90, height: 200 }, null],
  ['through its centre', { x: 0, y: 0, width: 100, height: 200 }, { x: 1, y: 0.5 }],
  ['below its centre', { x: 50, y: 110, width: 100, height: 90 }, null],
])('a crop that cuts the click marker %s gives the click %j', (_, area, expected) => {
  // Loaded without a step's click, so the stored marker stays in place.
  const frame = { sourceImage: new Blob(), annotations: [make('clickPoint', [55, 55, 90, 90])] };
  const entry = cropEntry(loadEntry(frame, size), area, image(area.width, area.height));
  expect(entry.objects).toHaveLength(1);
  expect(clickPointOf(entry)).toEqual(expected);
});

test('a large picture is fitted with a margin; zooming is limited and keeps the centre', () => {
  const area = { width: 960, height: 800 };
  // The width alone would allow 960 / 1920 = 0.5, and the margin lowers that to 0.49. A picture
  // that already fits the area is not reduced, even with one pixel to spare.
  expect([fittingScale(size, area), fittingScale({ width: 959, height: 10 }, area)]).toEqual([
    0.49, 1,
  ]);
  // The requested 9 is cut to 5, and the middle of the area still shows the middle of the picture.
  const zoomed = zoomView(centredView(size, area, 0.5), area, 9);
  expect(zoomed.scale).toBe(5);
  expect(toPicture(zoomed, { x: 480, y: 400 })).toEqual({ x: 960, y: 540 });
});

// With the sides locked, height 500 gives 500 / 720 * 1280 = 889 and 69 percent; the fraction
// typed is dropped. Unlocked, the height changes alone, and a percentage sets only the width.
// Empty input leaves sides of 1 but 0 percent, which is out of range.
test.each([
  ['width', '640', true, [640, 360, 50], true],
  ['height', '500.9', true, [889, 500, 69], true],
  ['height', '500', false, [1280, 500, 100], true],
  ['percentage', '50', false, [640, 720, 50], true],
  ['width', '', true, [1, 1, 0], false],
  ['width', '7680', true, [7680, 4320, 600], false],
] as const)('resize form: %s "%s", locked: %s', (field, text, isLocked, expected, isValid) => {
  const picture = { width: 1280, height: 720 };
  const form = editResizeForm(
    startResizeForm(picture),
    { field, value: parseCount(text), isLocked },
    picture,
  );
  expect([form.width, form.height, form.percentage, isInRange(form)]).toEqual([
    ...expected,
    isValid,
  ]);
});

// One percent would be 0.4 by 0.2 pixels, so both sides are raised to 1.
test('resize form: no side falls below 1', () => {
  const picture = { width: 40, height: 20 };
  const edit = { field: 'percentage', value: 1, isLocked: true } as const;
  expect(editResizeForm(startResizeForm(picture), edit, picture)).toMatchObject({
    width: 1,
    height: 1,
  });
});
