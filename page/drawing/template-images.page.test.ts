import { expect, test } from 'vitest';
import { BackgroundUpload } from './backgrounds/background-upload';
import { dataUrlOf, pictureOf } from './data-url';
import { bakeBackground, fitBackground, fitLogo } from './template-images';
import { brokenPicture, paint, readPixels } from './testing/pixels';

/** Noise does not compress. The left quarter stays transparent. */
function noise(width: number, height: number): Promise<Blob> {
  return paint(width, height, 'transparent', (context) => {
    const pixels = context.createImageData(width * 0.75, height);
    for (let i = 0; i < pixels.data.length; i++)
      pixels.data[i] = i % 4 === 3 ? 255 : Math.random() * 256;
    context.putImageData(pixels, width / 4, 0);
  });
}

async function redAt(dataUrl: string | undefined): Promise<number> {
  const { at } = await readPixels(pictureOf(dataUrl ?? ''));
  return Number.parseInt(at(5, 5).slice(1, 3), 16);
}

test.each([
  ['logo', fitLogo, 200_000, '#00000000'],
  ['background', fitBackground, 350_000, '#ffffff'],
])('a large %s is shrunk uncropped, a small one is kept', async (_name, fit, limit, corner) => {
  const fitted = await fit(await noise(1600, 800));
  expect(fitted.length).toBeLessThanOrEqual(limit);
  expect(fitted.length).toBeGreaterThan(limit / 2);
  const { size, at } = await readPixels(pictureOf(fitted));
  expect((size[0] ?? 0) / (size[1] ?? 0)).toBeCloseTo(2, 1);
  expect(at(0, 0)).toBe(corner);

  const small = await paint(4000, 30, '#ff0000');
  expect(await fit(small)).toBe(await dataUrlOf(small));
  await expect(fit(brokenPicture)).rejects.toThrow('Failed to load');
});

test('a bake fits its share of the document too', async () => {
  expect((await bakeBackground(await noise(1200, 1700), 100)).length).toBeLessThanOrEqual(350_000);
});

test('each bake starts from the source; passed and late ones are dropped', async () => {
  const upload = new BackgroundUpload();
  expect(await upload.bake(50)).toBeUndefined();
  await upload.load(await paint(400, 300, '#000000'));
  await expect(upload.load(brokenPicture)).rejects.toThrow('Failed to load');
  const [passed, half] = await Promise.all([upload.bake(20), upload.bake(50)]);
  expect(passed).toBeUndefined();
  expect(await redAt(half)).toBeCloseTo(127, -1);
  expect((await readPixels(pictureOf(half ?? ''))).size).toEqual([1190, 1684]);
  expect(await redAt(await upload.bake(100))).toBe(0);

  const next = await paint(4, 4, '#ffffff');
  const late = [upload.bake(30), upload.load(next)];
  upload.clear();
  expect(await Promise.all(late)).toEqual([undefined, undefined]);
});
