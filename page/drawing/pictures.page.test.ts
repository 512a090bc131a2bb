/*
 * Paints pictures in known colours, sends them through the functions of `pictures.ts`, and reads
 * back the size and single pixels. The work is done by the real worker pool, so the trip to a
 * worker and the encoding are covered too. Many of the pixels lie just beside an edge, where a
 * small shift shows.
 */
import { expect, test } from 'vitest';
import {
  compressImage,
  pictureSize,
  renderImageWithClickPoint,
  renderImageWithPlayIcon,
  transformPicture,
} from './pictures';
import { brokenPicture, fill, paint, readPixels, svg } from './testing/pixels';

// Heights follow the width and are rounded down: 1001 × 0.64 = 640.64 gives 640. Narrower pictures
// are not enlarged, and 1 × 0.32 still gives a height of 1.
test.each([
  [2000, 1001, 1280, 640],
  [1280, 10, 1280, 10],
  [300, 200, 300, 200],
  [4000, 1, 1280, 1],
])('compressing %i x %i gives %i x %i', async (width, height, ...expected) => {
  const result = await compressImage(await paint(width, height, 'red'));
  expect((await readPixels(result)).size).toEqual(expected);
});

test('a PNG stays one unless JPEG is asked for, which is white where it was transparent', async () => {
  const clear = await paint(40, 40, 'transparent');
  const png = await compressImage(clear);
  const jpeg = await compressImage(clear, { format: 'jpeg', maxWidth: 20 });
  expect([png.type, (await readPixels(png)).at(5, 5)]).toEqual(['image/png', '#00000000']);
  expect([jpeg.type, (await readPixels(jpeg)).at(19, 19)]).toEqual(['image/jpeg', '#ffffff']);
});

test('an SVG is measured and compressed like any picture', async () => {
  expect(await pictureSize(svg(60, 30, 'black'))).toEqual({ width: 60, height: 30 });
  // "auto" looks at the type of the Blob passed in, before the SVG is turned into a PNG for the
  // worker, hence a JPEG.
  const result = await compressImage(svg(60, 30, 'black'));
  expect([result.type, (await readPixels(result)).at(5, 5)]).toEqual(['image/jpeg', '#000000']);
});

test('a crop between two pixels stays sharp, and is transparent beyond the picture', async () => {
  const picture = await paint(20, 20, 'white', (context) =>
    fill(context, 'black', { x: 10, y: 0, width: 10, height: 20 }),
  );
  const cropped = await transformPicture(picture, {
    crop: { x: 5.3, y: 0, width: 20.9, height: 10 },
  });
  const { size, at } = await readPixels(cropped.picture);
  expect(size).toEqual([20, 10]);
  // The crop starts at pixel 5, so the black from 10 on begins at 5, with no grey between. The
  // picture's end at 20 becomes 15, so 17 is beyond it.
  expect([at(4, 0), at(5, 0), at(17, 0)]).toEqual(['#ffffff', '#000000', '#00000000']);
});

test('the click marker is a ring of radius 60, and shrinks with the picture', async () => {
  const picture = await paint(800, 400, 'black');
  const clickPoint = { x: 0.25, y: 0.5 };
  const full = await readPixels(await renderImageWithClickPoint(picture, clickPoint));
  expect([full.at(260, 200), full.at(265, 200)]).toEqual(['#4ade80', '#000000']);
  // Inside the ring, its green covers the black at about 30%: 222 × 0.3 ≈ 67, which is 43 in hex.
  expect(full.at(200, 200)).toMatch(/^#1[67]4[23]2[67]$/);
  // The height is the tighter limit: 200 / 400 halves everything, so the centre is at (100, 100)
  // and the ring at 100 + 30.
  const half = await transformPicture(picture, { clickPoint, maxWidth: 600, maxHeight: 200 });
  expect(half).toMatchObject({ width: 400, height: 200 });
  expect((await readPixels(half.picture)).at(130, 100)).toBe('#4ade80');
});

test('the play icon is a dark triangle on a light disc, over the darkened picture', async () => {
  const { at } = await readPixels(await renderImageWithPlayIcon(await paint(1920, 1080, 'white')));
  expect([at(960, 540), at(1025, 540)]).toEqual(['#212121', '#212121']);
  expect(at(1115, 540)).toMatch(/^#(ef|f0){3}$/);
  // 170 pixels from the centre is past the disc, where white is darkened to about 70%: 255 × 0.7 ≈
  // 179, or b3.
  expect(at(1130, 540)).toMatch(/^#(b2|b3){3}$/);
});

test('a broken picture rejects with the message of the operation', async () => {
  const brokenSvg = new Blob(['<svg'], { type: 'image/svg+xml' });
  await expect(compressImage(brokenSvg)).rejects.toThrow('Failed to load image for compression.');
  await expect(renderImageWithClickPoint(brokenPicture, { x: 0, y: 0 })).rejects.toThrow(
    'Failed to load image for click point rendering.',
  );
});
