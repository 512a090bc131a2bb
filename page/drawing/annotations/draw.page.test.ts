/*
 * Draws annotations on small synthetic pictures and mostly judges the outcome by reading pixels
 * back. Stripes and digits stand for content that must become unreadable, plain colours show what
 * a blur or zoom was made from. `contrast` finds sharp steps between neighbours, `grayRange` finds
 * shapes that survive as soft shadows. The caching tests repaint a picture behind the cache's
 * back, so that an outdated colour proves reuse. The last tests measure text without drawing a
 * whole picture.
 */
import { expect, test, vi } from 'vitest';
import type { Annotation } from '#model/annotation/annotation';
import { sampleAnnotation as make } from '#model/annotation/testing/sample-annotations';
import { createContext, type Context2D, type DecodedPicture } from '../canvas';
import { colorAt, fill } from '../testing/pixels';
import { BlurCache } from './blur';
import { drawCanvasWithAnnotations, EDITOR_BADGE, OFFSCREEN_BADGE, type DrawOptions } from './draw';
import { calculateTextHeight, wrapAndDrawText } from './text';

const size = { width: 300, height: 200 };
/**
 * Never decoded: the tests that use it pass `pictures`, whose `get` returns a blue canvas.
 */
const pastedPicture = new Blob(['picture']);

/** Black lines one pixel wide: the sharpest contrast that a blur has to remove. */
function stripes(background: string): OffscreenCanvas {
  const context = createContext(size);
  fill(context, background, { x: 0, y: 0, ...size });
  // Even columns are black and odd ones keep the background. On a transparent background the two
  // differ in alpha only.
  for (let x = 0; x < size.width; x += 2)
    fill(context, 'black', { x, y: 0, width: 1, height: size.height });
  return context.canvas;
}

function plain(color: string): OffscreenCanvas {
  const context = createContext(size);
  fill(context, color, { x: 0, y: 0, ...size });
  return context.canvas;
}

/** Draws on a canvas element, as the image editor does. */
function draw(
  baseImage: DecodedPicture,
  objects: Annotation[],
  options: Partial<DrawOptions> = {},
) {
  const context = document.createElement('canvas').getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('No canvas.');
  drawCanvasWithAnnotations(context, { baseImage, objects }, { badge: EDITOR_BADGE, ...options });
  return context;
}

/** The greatest step between neighbours in a row, in any channel, from 0 to 1. */
function contrast(context: Context2D, x: number, y: number, width: number): number {
  const { data } = context.getImageData(x, y, width, 1);
  // Dropping the first four values pairs each value with the same channel of the pixel to its
  // left. Alpha counts too, which the transparent stripes need. The row must be at least two
  // pixels wide.
  return (
    Math.max(...data.subarray(4).map((value, index) => Math.abs(value - (data[index] ?? 0)))) / 255
  );
}

const strengths = [
  { intensity: 2 },
  { intensity: 10 },
  { intensity: 20 },
  { blurType: 'pixelate' },
] as const;

// Four strengths on two grounds make eight cases. The transparent ground shows whether the sharp
// original is cleared before the patch is drawn.
test.each(
  strengths.flatMap((strength) =>
    ['white', 'transparent'].map((ground) => [strength, ground] as const),
  ),
)(
  'a blur with %j on %s leaves no contrast in its box, up to the edges, and nothing changes outside',
  (strength, ground) => {
    // The first box runs from 100.6 to 199.4 across and from 100.6 to 119.4 down, and must hide
    // every pixel it touches: 100 to 199 and 100 to 119. The second has a negative size, as if
    // dragged from its lower right corner, and covers 150 to 249 by 150 to 169.
    const context = draw(stripes(ground), [
      make('blur', [100.6, 100.6, 98.8, 18.8], strength),
      make('blur', [250, 170, -100, -20], strength),
    ]);
    for (const y of [100, 110, 119]) expect(contrast(context, 100, y, 100)).toBeLessThan(0.02);
    expect(contrast(context, 150, 160, 100)).toBeLessThan(0.02);
    // The pixels just left of the box and just below it keep the full step from black to the
    // ground.
    expect([contrast(context, 98, 110, 2), contrast(context, 100, 120, 2)]).toEqual([1, 1]);
  },
);

test.each(strengths)(
  "a blur with %j over the picture's corner hides, and stays opaque",
  (strength) => {
    const context = draw(stripes('white'), [make('blur', [-30, -30, 130, 50], strength)]);
    expect(contrast(context, 0, 0, 100)).toBeLessThan(0.05);
    // This is the corner's alpha. A blur fades out where its input ends, so a lower value would
    // mean that the area beyond the picture was not filled in.
    expect(context.getImageData(0, 0, 1, 1).data[3]).toBe(255);
  },
);

test.each(strengths)(
  'a zoom shows what a blur with %j hides as hidden, in either order',
  (strength) => {
    // The zoom magnifies x = 100 to 200, y = 75 to 125. The blur hides the left half of that.
    const blur = make('blur', [90, 70, 60, 60], strength);
    // The magnification is 2, so row 60 shows the picture's row 80, and the blur's right edge at x
    // = 150 appears at x = 150 here too.
    const zoom = make('areaZoom', [50, 50, 200, 100]);
    for (const objects of [
      [blur, zoom],
      [zoom, blur],
    ]) {
      // A fresh cache for each order, so that the second cannot profit from the first.
      const context = draw(stripes('white'), objects, { blurCache: new BlurCache() });
      expect(contrast(context, 55, 60, 90)).toBeLessThan(0.02);
      // The counterpart: the half that is not blurred still shows stripes, softened by the
      // enlargement.
      expect(contrast(context, 155, 60, 90)).toBeGreaterThan(0.4);
    }
  },
);

/**
 * Outline and fill share one blue, so the shape has no inner edge that would count as contrast.
 */
const opaque = { fill: '#0000ff', color: '#0000ff', opacity: 1 };

test.each<[string, Annotation]>([
  ['an opaque shape', make('rectangle', [100, 50, 100, 100], opaque)],
  ['a strong blur', make('blur', [100, 50, 100, 100], { intensity: 20 })],
  ['a pasted picture', make('image', [100, 50, 100, 100], { src: pastedPicture })],
])('neither a weak blur nor a zoom shows what %s hides', (_, cover) => {
  const pictures = { get: () => plain('#0000ff') };
  const weak = make('blur', [90, 60, 120, 20], { intensity: 2 });
  const covered = draw(stripes('white'), [cover, weak], { pictures });
  expect(contrast(covered, 105, 70, 90)).toBeLessThan(0.02);
  // The zoom magnifies x = 110 to 190, y = 80 to 120.
  const zoom = make('areaZoom', [70, 60, 160, 80], { lineWidth: 1 });
  for (const objects of [
    [cover, zoom],
    [zoom, cover],
  ]) {
    const magnified = draw(stripes('white'), objects, { pictures });
    // Row 62 shows the picture's row 81, inside the cover. The zoom's thin border at y = 60 stays
    // clear of it.
    expect(contrast(magnified, 75, 62, 150)).toBeLessThan(0.02);
  }
});

/** A number in black on white, whose baseline is at y = 120. */
function digits(height: number): OffscreenCanvas {
  const text = createContext(size);
  fill(text, 'white', { x: 0, y: 0, ...size });
  text.fillStyle = 'black';
  text.font = `${height}px Arial`;
  text.fillText('4929 18', 20, 120);
  return text.canvas;
}

/** The difference between the lightest and the darkest pixel of a row. */
function grayRange(context: Context2D, x: number, y: number, width: number): number {
  const { data } = context.getImageData(x, y, width, 1);
  // Red alone is enough, since the text is black on white.
  const grays = data.filter((_, index) => index % 4 === 0);
  return Math.max(...grays) - Math.min(...grays);
}

test('two blurs that share a line of text hide it as one does', () => {
  // The boxes meet at y = 98, in the middle of the digits, so neither holds a whole one. The
  // height has to be measured around the box: the upper one, grown by its 28 pixels, reaches from
  // 42 to 126.
  const halves = draw(digits(60), [
    make('blur', [10, 70, 280, 28]),
    make('blur', [10, 98, 280, 28]),
  ]);
  // From the middle of the first digit to that of the last.
  expect(grayRange(halves, 40, 85, 180)).toBeLessThan(18);
});

// The second blur must measure the letters without the first. Otherwise only their sharp lower
// parts would count, and it would turn out too weak.
test('a blur hides a line of text, although another one covers its upper half', () => {
  const strength = { intensity: 5 };
  const upperHalf = make('blur', [10, 94, 280, 15], strength);
  const whole = make('blur', [10, 94, 280, 30], strength);
  expect(grayRange(draw(digits(30), [upperHalf, whole]), 30, 115, 90)).toBeLessThan(30);
});

// Both are made from the picture and its covers alone. At an opacity of 0.9 the rectangle is no
// cover, so even its blue must be gone.
test('arrows, texts and translucent shapes vanish under a blur and a zoom', () => {
  const marks = [
    make('line', [0, 30, 300, 0]),
    make('text', [10, 20, 200, 60]),
    make('rectangle', [0, 0, 300, 200], { ...opaque, opacity: 0.9 }),
  ];
  const context = draw(plain('white'), [
    ...marks,
    make('blur', [10, 10, 100, 60]),
    make('areaZoom', [150, 10, 100, 60], { lineWidth: 1 }),
  ]);
  expect([colorAt(context, 60, 30), colorAt(context, 200, 30)]).toEqual(['#ffffff', '#ffffff']);
});

test('a cached blur is made again when something below it changes, and only then', () => {
  const blurCache = new BlurCache();
  const base = plain('#ffffff');
  const blur = make('blur', [100, 50, 100, 100]);
  const shape = make('rectangle', [0, 0, 300, 200], opaque);
  const lower = make('blur', [90, 40, 120, 120]);
  const centre = (...objects: Annotation[]) =>
    colorAt(draw(base, objects, { blurCache }), 150, 100);
  // The calls run in this order on one cache. The shape turns the blur blue, and without it the
  // blur has to become white again, although `lower` is there both times.
  expect([centre(blur), centre(shape, lower, blur), centre(lower, blur)]).toEqual([
    '#ffffff',
    '#0000ff',
    '#ffffff',
  ]);
  // The canvas keeps its identity, so the cache cannot notice the new colour.
  base.getContext('2d')?.drawImage(plain('#00ff00'), 0, 0);
  // White on a picture that is now green: the result was reused. The extra rectangle comes after
  // the blur and lies away from its box.
  expect(centre(lower, blur, make('rectangle', [0, 0, 20, 20], opaque))).toBe('#ffffff');
});

test('pixelation draws flat blocks with hard edges', () => {
  const base = createContext(size);
  fill(base, 'white', { x: 0, y: 0, ...size });
  fill(base, 'black', { x: 0, y: 0, width: 40, height: 200 });
  // The box is four blocks wide, and the black part ends at x = 40, on the border between the
  // second and the third. Each must be flat, with the whole step between them.
  const context = draw(base.canvas, [
    make('blur', [0, 0, 80, 20], { blurType: 'pixelate', pixelSize: 20 }),
  ]);
  expect([contrast(context, 20, 5, 20), contrast(context, 40, 5, 20)]).toEqual([0, 0]);
  expect(contrast(context, 39, 5, 2)).toBeGreaterThan(0.5);
});

test('a cached blur is reused for the same annotation and picture only', () => {
  const blurCache = new BlurCache();
  const blur = make('blur', [0, 0, 50, 50]);
  const base = plain('#ff0000');
  const centre = (picture: DecodedPicture, annotation: Annotation) =>
    colorAt(draw(picture, [annotation], { blurCache }), 25, 25);
  expect(centre(base, blur)).toBe('#ff0000');
  base.getContext('2d')?.drawImage(plain('#0000ff'), 0, 0);
  // The same pair gives the old red. An equal copy of the annotation is another key and sees the
  // repainted blue, and another picture has results of its own.
  expect([centre(base, blur), centre(base, { ...blur }), centre(plain('#00ff00'), blur)]).toEqual([
    '#ff0000',
    '#0000ff',
    '#00ff00',
  ]);
});

test('empty boxes, and boxes off the picture, draw nothing and do not throw', () => {
  const context = draw(plain('white'), [
    make('blur', [10, 10, 0, 0]),
    make('blur', [-500, 10, 20, 20], { blurType: 'pixelate' }),
    make('areaZoom', [900, 10, 20, 20]),
    make('text', [10, 10, 0, 20]),
    make('freehand', [0, 0, 0, 0]),
  ]);
  // Covers alpha as well: the picture is still white and opaque everywhere.
  expect(context.getImageData(0, 0, 300, 200).data.every((value) => value === 255)).toBe(true);
});

test("the editor's canvas shows the click marker, and a smaller number in badges", () => {
  // The middle of the top edge of the marker's box, which spans 10 to 100.
  expect(colorAt(draw(plain('white'), [make('clickPoint', [10, 10, 90, 90])]), 55, 10)).toBe(
    '#4ade80',
  );
  const whitePixels = (badge: DrawOptions['badge']) => {
    // Black on black, so the badge's own colour adds nothing to the count of light pixels.
    const context = draw(
      plain('black'),
      [make('numbering', [0, 0, 64, 64], { color: '#000000' })],
      { badge },
    );
    return context
      .getImageData(0, 0, 64, 64)
      .data.filter((value, index) => index % 4 === 0 && value > 127).length;
  };
  expect(whitePixels(OFFSCREEN_BADGE)).toBeGreaterThan(1.15 * whitePixels(EDITOR_BADGE));
});

test('text has a white outline', () => {
  // Black text on black would leave no contrast at all, so what is measured comes from the
  // outline.
  const context = draw(plain('black'), [make('text', [10, 10, 200, 60], { color: '#000000' })]);
  expect(contrast(context, 0, 35, 200)).toBeGreaterThan(0.7);
});

// The first word decides, whatever script follows it.
test.each([
  ['افتح PDF', 'rtl'],
  ['PDF حفظ', 'ltr'],
])('the text %s runs %s', (text, direction) => {
  const context = createContext(size);
  // Checked at the moment of drawing, because the context's state may be different afterwards.
  const fillText = vi.spyOn(context, 'fillText').mockImplementation(() => {
    expect(context.direction).toBe(direction);
  });
  wrapAndDrawText(context, make('text', [10, 10, 200, 60], { text }));
  // Without this, the test would also pass if nothing were drawn.
  expect(fillText).toHaveBeenCalled();
});

// A line is 12 high at font size 10. The empty line in the first text counts, and `WWW` breaks
// into one letter per line, so both have three lines. Empty text gets the bare font size.
test.each([
  ['a\n\nb', 300, 36],
  ['WWW', 1, 36],
  [' ', 300, 12],
  ['', 300, 10],
])('the text %j, %i wide, is %i high at font size 10', (text, width, height) => {
  expect(calculateTextHeight({ text, width, fontSize: 10, fontFamily: 'Times New Roman' })).toBe(
    height,
  );
});
