/*
 * Renders intro slides, ending slides and video backgrounds, then judges them by how many there
 * are and by the colours of single pixels. The design is plain blue and the test logo plain red,
 * so a colour tells which layer covers a point. Points just inside and just outside an expected
 * edge pin down size and position.
 */
import { expect, test } from 'vitest';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { pictureOf } from '#page/drawing/data-url';
import type { SlideDesign } from '#page/drawing/slides/design';
import { brokenPicture, paint, readPixels } from '#page/drawing/testing/pixels';
import { generateEndingSlides, generateFrameBackground, generateIntroSlides } from './still-slides';

const RED = '#ff0000';
const BLUE = '#0000ff';
const plain: SlideDesign = { primaryColor: BLUE, gradientTemplate: 5, logoMaxWidth: 40 };

async function colorsOf(slide: string | undefined, ...points: [number, number][]) {
  const { at } = await readPixels(pictureOf(slide ?? ''));
  return points.map(([x, y]) => at(x, y));
}

test.each([
  ['a description', { description: '<p>Text</p>' }, 2],
  ['a hidden description', { description: '<p>Text</p>', descriptionVisible: false }, 1],
  ['an empty paragraph', { description: '<p> </p>' }, 1],
])('the intro of a guide with %s; a broken logo gets no slide', async (_name, fields, count) => {
  // The broken logo must add no slide, so a count of 2 means title and description. The broken
  // background image must leave the plain blue visible at the corner.
  const design = { ...plain, logo: brokenPicture, backgroundImage: brokenPicture };
  const slides = await generateIntroSlides(sampleGuide(fields), design);
  expect(slides).toHaveLength(count);
  expect(await colorsOf(slides[0], [5, 5])).toEqual([BLUE]);
});

test('a tall logo is 432 x 864 on its own slide, and 216 x 432 above the ending text', async () => {
  const design = { ...plain, logo: await paint(1000, 2000, RED) };
  const [logoSlide] = await generateIntroSlides(sampleGuide(), design);
  const [ending] = await generateEndingSlides('Bye', design);
  const areRed = (colors: string[]) => colors.map((color) => color === RED);
  // Centred on 960, 540, the logo spans 744 to 1176 across and 108 to 972 down. The first two
  // points lie just within opposite corners, the last two just beyond the left and top edges.
  const onLogoSlide = await colorsOf(logoSlide, [745, 109], [1175, 971], [742, 540], [960, 106]);
  expect(areRed(onLogoSlide)).toEqual([true, true, false, false]);
  // Here the logo spans 852 to 1068 across and 54 to 486 down, so 850 is left of it and 488 below
  // it.
  const onEnding = await colorsOf(ending, [853, 55], [1067, 485], [850, 200], [960, 488]);
  expect(areRed(onEnding)).toEqual([true, true, false, false]);
});

test('a blank ending text gives the fixed one', async () => {
  const fixed = await generateEndingSlides('Gracias por ver el video.', plain);
  expect(await generateEndingSlides('  ', plain)).toEqual(fixed);
});

test("the frame background has only the video's shadow, lower than the video", async () => {
  const background = await generateFrameBackground({ width: 1280, height: 720 }, plain);
  const [corner, center, above, below] = await colorsOf(
    background,
    [5, 5],
    [960, 540],
    [960, 92],
    [960, 987],
  );
  // Blue falls from 255 to 102 (hex 66), which is 40 percent: the shadow darkens by 60 percent.
  expect([corner, center]).toEqual([BLUE, '#000066']);
  // Hex colours of equal length sort like numbers, so the smaller string is the darker blue. The
  // points are 448 above and 447 below the middle, so an unshifted shadow would hardly tell them
  // apart.
  expect(String(below) < String(above)).toBe(true);
});

test('the shadow of a narrow video ends beside it', async () => {
  const background = await generateFrameBackground({ width: 1600, height: 1000 }, plain);
  // The video covers 251 to 1669.
  expect(await colorsOf(background, [200, 540], [300, 540])).toEqual([BLUE, '#000066']);
});
