import { expect, test } from 'vitest';
import { choosePalette, mapPixels, type Rgb } from './palette';

/** Each colour as a run of pixels, and what that colour has become. */
function quantize(colors: readonly Rgb[], runLength = 11) {
  const words = colors.map(([red, green, blue]) => (255 << 24) | (blue << 16) | (green << 8) | red);
  const pixels = Int32Array.from(words.flatMap((word) => Array<number>(runLength).fill(word)));
  const palette = choosePalette(pixels);
  const indices = mapPixels(pixels, palette);
  const results = colors.map((_color, index) => palette[indices[index * runLength] ?? -1] ?? []);
  return { palette, results };
}

test('a few colours are kept exactly', () => {
  const colors: Rgb[] = [
    [255, 255, 255],
    [26, 115, 232],
    [0, 0, 0],
  ];
  const { palette, results } = quantize(colors);
  expect(results).toEqual(colors);
  expect(palette).toHaveLength(3);
});

test('grey shading stays grey and smooth beside a coloured gradient', () => {
  const greys = Array.from({ length: 256 }, (_, value): Rgb => [value, value, value]);
  const colored = Array.from({ length: 512 }, (_, i): Rgb => [
    i >> 1,
    (i * 3) % 40,
    255 - (i >> 3),
  ]);
  const { palette, results } = quantize([...greys, ...colored]);
  expect(palette).toHaveLength(256);
  for (const [value, color] of results.slice(0, greys.length).entries()) {
    expect(new Set(color).size).toBe(1);
    expect(Math.abs((color[0] ?? NaN) - value)).toBeLessThanOrEqual(6);
  }
});
