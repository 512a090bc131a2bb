/*
 * Checks the backgrounds by their drawn pixels. The gradient tests go through `drawn`, which
 * paints over a red canvas, so that red showing through would reveal what a template failed to
 * replace. Further cases cover the opacity veil, the JPEG page, and the cropping of a wide
 * picture.
 */
import { expect, test } from 'vitest';
import { createContext } from '../canvas';
import { colorAt, fill, readPixels } from '../testing/pixels';
import { drawBackground, drawTemplateConfig } from './draw';
import { renderTemplateConfig } from './render';
import { backgroundTemplates, drawGradientBackground } from './templates';

const color = '#4f46e5';

function drawn(templateId: number) {
  const context = createContext({ width: 160, height: 90 });
  fill(context, 'red', { x: 0, y: 0, width: 160, height: 90 });
  drawGradientBackground(context, color, templateId);
  return context;
}

const fingerprint = (templateId: number) =>
  drawn(templateId).getImageData(0, 0, 160, 90).data.join();

// Seven distinct fingerprints mean that no two of the seven templates on offer look alike.
test('the templates on offer all differ; 4 is 3, and an unknown one clears the canvas', () => {
  expect(new Set(backgroundTemplates.map(({ id }) => fingerprint(id))).size).toBe(7);
  expect(fingerprint(4) === fingerprint(3)).toBe(true);
  expect(colorAt(drawn(9), 80, 45)).toBe('#00000000');
});

test.each([1, 2, 6, 7, 8])(
  'template %i is white at the top left, and tinted at the bottom right',
  (id) => {
    expect(colorAt(drawn(id), 0, 0)).toBe('#ffffff');
    expect(colorAt(drawn(id), 159, 89)).toMatch(/^#[4-9a].[3-8].[c-e].$/);
  },
);

// At opacity 20 the veil has alpha 0.8, so red is 255 - 0.2 * (255 - 79) = 219.8, hence `dc`.
test.each([
  [5, 100, color],
  [5, 20, '#dcdafa'],
  [5, 0, '#ffffff'],
  [0, 100, '#ffffff'],
])('template %i at opacity %i is %s', (templateId, opacity, expected) => {
  const context = createContext({ width: 4, height: 4 });
  drawTemplateConfig(context, { color, templateId, opacity });
  expect(colorAt(context, 1, 1)).toBe(expected);
});

test('a background is rendered as a JPEG page', async () => {
  const picture = await renderTemplateConfig({ color: '#000000', templateId: 5, opacity: 100 });
  // No size was passed, so this is the default page; the pixel read is its last one, at the bottom
  // right.
  const { size, at } = await readPixels(picture);
  expect([picture.type, size, at(1189, 1683)]).toEqual(['image/jpeg', [1190, 1684], '#000000']);
});

// The square canvas shows 10 of the 30 columns, leaving an excess of 20. Pan 0 starts at column 10
// (lime) and pan 1 at 20 (blue); pan 5 would give 60, but is held at 20.
test.each([
  [0, '#00ff00'],
  [1, '#0000ff'],
  [5, '#0000ff'],
])('a wide picture panned by %i shows its third in %s', (pan, expected) => {
  const picture = createContext({ width: 30, height: 10 });
  for (const [index, third] of ['red', 'lime', 'blue'].entries())
    fill(picture, third, { x: 10 * index, y: 0, width: 10, height: 10 });
  const context = createContext({ width: 100, height: 100 });
  drawBackground(context, color, 1, picture.canvas, pan);
  expect([colorAt(context, 10, 10), colorAt(context, 90, 90)]).toEqual([expected, expected]);
});
