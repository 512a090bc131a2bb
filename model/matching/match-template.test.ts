import { expect, test } from 'vitest';
import type { Point } from '../geometry';
import { resizeGrayscaleBilinear, type GrayImage } from './gray-image';
import { matchTemplate } from './match-template';
import { plainMatch } from './testing/plain-matcher';

function image(width: number, height: number, valueAt: (x: number, y: number) => number) {
  const values = Float32Array.from({ length: width * height }, (_, at) =>
    valueAt(at % width, Math.floor(at / width)),
  );
  return { width, height, values };
}

/** Random blocks, like coarse text. */
function texture(width: number, height: number, seed: number, grain = 3): GrayImage {
  return image(width, height, (x, y) => {
    const angle = Math.floor(x / grain) * 12.9898 + Math.floor(y / grain) * 78.233 + seed;
    return Math.abs(Math.sin(angle) * 43758.5453) % 255;
  });
}

function paste(ground: GrayImage, part: GrayImage, ...places: Point[]): GrayImage {
  const values = ground.values.slice();
  for (const { x, y } of places) {
    for (let row = 0; row < part.height; row++) {
      const line = part.values.subarray(row * part.width, (row + 1) * part.width);
      values.set(line, (y + row) * ground.width + x);
    }
  }
  return { ...ground, values };
}

const flat = image(256, 130, () => 247.31);
const busy = texture(256, 130, 1);
// Small enough for direct products, and large enough for the FFT.
const small = texture(20, 10, 2);
const large = texture(100, 20, 3);
const coarse = texture(45, 45, 4, 9);
const at = { x: 61, y: 37 };
const nowhere = { x: 0, y: 0, score: -1 };
const resized = (width: number, height: number) =>
  resizeGrayscaleBilinear(large, { width, height });

test.each<[string, GrayImage, GrayImage, object]>([
  ['a small template', small, paste(busy, small, at), { ...at, scale: 1 }],
  ['a large template on a flat ground', large, paste(flat, large, at), { ...at, scale: 1 }],
  ['the last window', large, paste(busy, large, { x: 156, y: 110 }), { x: 156, y: 110 }],
  ['a place between two coarse steps', coarse, paste(busy, coarse, at), at],
  [
    'the first of equal places',
    large,
    paste(busy, large, { x: 3, y: 99 }, at, { x: 9, y: 70 }),
    at,
  ],
  ['content 10 % larger', large, paste(flat, resized(110, 22), at), { ...at, scale: 1.1 }],
  ['content 5 % smaller', large, paste(flat, resized(95, 19), at), { ...at, scale: 0.95 }],
  ['content that is absent', large, busy, {}],
  ['a flat target', small, image(60, 40, () => 255), nowhere],
  ['a flat template', image(20, 10, () => 200), busy, nowhere],
  ['a template under 5 pixels', texture(4, 4, 5, 1), busy, nowhere],
  ['a template larger than the target', busy, large, nowhere],
])(
  '%s: the result is that of the plain matcher',
  (_name, template, target, expected) => {
    const plain = plainMatch(template, target);
    const match = matchTemplate(template, target);
    expect(match).toEqual({ ...plain, score: expect.closeTo(plain.score, 12) });
    expect(match).toMatchObject(expected);
  },
  30_000,
);

test('a score above 0.96 stops the search before a better scale is tried', () => {
  const noisy = { ...large, values: large.values.map((value, index) => value + 20 * (index % 2)) };
  const target = paste(paste(flat, noisy, at), resized(95, 19), { x: 5, y: 90 });
  expect(matchTemplate(large, target)).toMatchObject({ ...at, scale: 1 });
});

test('resizing steps by (old size - 1) / new size', () => {
  const ramp = image(3, 3, (x, y) => 10 * x + 100 * y);
  const { values } = resizeGrayscaleBilinear(ramp, { width: 4, height: 2 });
  expect([...values]).toEqual([0, 5, 10, 15, 100, 105, 110, 115]);
});
