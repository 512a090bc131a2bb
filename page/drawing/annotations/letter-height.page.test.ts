/*
 * Draws digits and other pictures on canvases, reads the pixels back and checks what
 * `letterHeight` makes of them. The limits are bands around the height of a digit, since marks are
 * found by their edges and may join with things nearby. Where a test reads an undefined height as
 * 0, a missing result fails its lower limit.
 */
import { expect, test } from 'vitest';
import { createContext, encodeCanvas, type Context2D, type Encoding } from '../canvas';
import { fill } from '../testing/pixels';
import { letterHeight } from './letter-height';

const size = { width: 400, height: 60 };
const whole = { x: 0, y: 0, ...size };
/** In Arial of 30 pixels. */
const DIGIT_HEIGHT = 21.5;

interface Look {
  readonly ground?: string;
  readonly ink?: string;
  readonly font?: string;
  readonly text?: string;
  /**
   * Runs on top of the ground and beneath the text.
   */
  readonly before?: (context: Context2D) => void;
  readonly encoding?: Encoding;
}

function drawLine({ ground = '#ffffff', ink = '#202124', before, ...look }: Look) {
  const context = createContext(size);
  fill(context, ground, { x: 0, y: 0, ...size });
  before?.(context);
  // Set after `before`, which may leave a fill style of its own, as `shade` does.
  context.fillStyle = ink;
  context.font = look.font ?? '30px Arial';
  context.fillText(look.text ?? '4929 1837 5206', 20, 41);
  return context;
}

/**
 * The half pixels put a stroke of width 1 on whole pixels. Square sides are marks about 2 wide and
 * 43 high, too slender to count. Round corners make them wider, so they can count, but stay below
 * the upper limit of 47.3.
 */
const field = (radius: number) => (context: Context2D) => {
  context.strokeStyle = '#80868b';
  context.beginPath();
  context.roundRect(5.5, 8.5, 380, 45, radius);
  context.stroke();
};
/**
 * The rows just above the two lines across are edges over all 400 pixels, more than the 200 that a
 * rule needs, and are skipped. So nothing between them connects to more than about 42 pixels.
 */
const cells = (context: Context2D) => {
  for (const x of [4, 130, 260, 390]) fill(context, '#c0c0c0', { x, y: 0, width: 1, height: 60 });
  for (const y of [8, 52]) fill(context, '#c0c0c0', { x: 0, y, width: 400, height: 1 });
};
/**
 * The fastest channel changes by 55 over 60 rows, less than 1 a row, so the shade itself makes no
 * edges.
 */
const shade = (context: Context2D) => {
  const gradient = context.createLinearGradient(0, 0, 0, 60);
  gradient.addColorStop(0, '#ffffff');
  gradient.addColorStop(1, '#c8d6f0');
  context.fillStyle = gradient;
  context.fillRect(0, 0, 400, 60);
};
/**
 * At 220 pixels, its upper and lower edges are just longer than half the width, and so count as
 * rules.
 */
const selection = (context: Context2D) =>
  fill(context, '#b3d4fc', { x: 20, y: 12, width: 220, height: 36 });

test.each<[string, Look]>([
  ['dark on light', {}],
  ['light on dark', { ground: '#202124', ink: '#e8eaed' }],
  ['pale', { ink: '#bbbbbb' }],
  ['of equally bright colours', { ground: '#e03030', ink: '#308030' }],
  ['bold', { font: 'bold 30px Arial' }],
  ['with digits that touch', { text: '49291837', font: '900 30px Arial' }],
  ['thin, with serifs', { font: '33px "Times New Roman"' }],
  ['in a poor JPEG', { encoding: { type: 'image/jpeg', quality: 0.4 } }],
  ['in a field', { before: field(0) }],
  ['in a round field', { before: field(12) }],
  ['in cells', { before: cells }],
  ['on a shade', { before: shade }],
  ['partly selected', { before: selection }],
])('the letters of a line %s are measured', async (_, look) => {
  const context = drawLine(look);
  const picture = await createImageBitmap((await encodeCanvas(context, look.encoding)).picture);
  const read = createContext(size);
  read.drawImage(picture, 0, 0);
  const height = letterHeight(read.getImageData(0, 0, size.width, size.height), whole) ?? 0;
  expect(height).toBeGreaterThan(0.9 * DIGIT_HEIGHT);
  expect(height).toBeLessThan(2.2 * DIGIT_HEIGHT);
});

test.each([
  [1.5, '#dcdcdc'],
  [4, '#aaaaaa'],
])('pale letters are measured in a picture that was enlarged %s times', (factor, ink) => {
  const { canvas } = drawLine({ ground: '#fafafa', ink });
  const box = { x: 0, y: 0, width: factor * size.width, height: factor * size.height };
  const enlarged = createContext(box);
  enlarged.imageSmoothingQuality = 'high';
  enlarged.drawImage(canvas, 0, 0, box.width, box.height);
  const height = letterHeight(enlarged.getImageData(0, 0, box.width, box.height), box) ?? 0;
  expect(height / factor).toBeGreaterThan(0.9 * DIGIT_HEIGHT);
  expect(height / factor).toBeLessThan(1.5 * DIGIT_HEIGHT);
});

test('letters count whole when only a part of them is in the box', () => {
  const pixels = drawLine({}).getImageData(0, 0, size.width, size.height);
  // Holds only the lowest 9 pixels of the digits, whose baseline is at 41. Heights cut off at the
  // box could not reach 19.35.
  const lowerHalf = { x: 10, y: 32, width: 300, height: 12 };
  expect(letterHeight(pixels, lowerHalf)).toBeGreaterThan(0.9 * DIGIT_HEIGHT);
});

test('a face has no letters', () => {
  const context = createContext(size);
  const light = context.createRadialGradient(150, 20, 5, 200, 30, 200);
  for (const [at, color] of ['#ffe0c8', '#e0a888', '#a06850', '#402820'].entries())
    light.addColorStop(at / 3, color);
  context.fillStyle = light;
  context.fillRect(0, 0, size.width, size.height);
  // This patch is large enough to pass as a mark, so the result depends on no colour covering a
  // quarter of the picture.
  fill(context, '#302020', { x: 180, y: 20, width: 12, height: 6 });
  expect(letterHeight(context.getImageData(0, 0, size.width, size.height), whole)).toBeUndefined();
});
