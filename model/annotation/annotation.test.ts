/*
 * Checks the geometry that drawing relies on: breaking text into lines, finding the part of a
 * picture that a zoom magnifies, and scaling annotations along with their picture. Sample
 * annotations are given a box and sometimes extra fields, and the results are compared as plain
 * numbers.
 */
import { expect, test } from 'vitest';
import { centreOf, zoomSource } from './boxes';
import { sampleAnnotation } from './testing/sample-annotations';
import { scaleAnnotation } from './transform';
import { wrapText } from './wrap-text';

// Length counts UTF-16 units, so an emoji takes two and must not be split at width 3. At width 0
// each line still takes one character.
test.each([
  ['a b c d e', 5, ['a b c', 'd e']],
  ['a   b', 5, ['a b']],
  ['a\n\nb', 5, ['a', '', 'b']],
  ['a\n', 5, ['a', '']],
  ['ab abcdefghijk cd', 5, ['ab', 'abcde', 'fghij', 'k cd']],
  ['ab', 0, ['a', 'b']],
  ['😀😀', 3, ['😀', '😀']],
])('%j wraps at %i characters as %j', (text, width, lines) => {
  expect(wrapText(text, (line) => line.length <= width)).toEqual(lines);
});

// The samples magnify twice, so an 80 by 40 box shows 40 by 20 pixels around its centre. At the
// right edge x is 390, which leaves 10 of 400 pixels.
test.each([
  ['inside', [100, 100, 80, 40], { x: 120, y: 110, width: 40, height: 20 }],
  ['of negative size', [180, 140, -80, -40], { x: 120, y: 110, width: 40, height: 20 }],
  ['over the left edge', [-60, 100, 80, 40], { x: 0, y: 110, width: 40, height: 20 }],
  ['over the right edge', [370, 100, 80, 40], { x: 390, y: 110, width: 10, height: 20 }],
] as const)('the source of a zoom %s', (_, box, source) => {
  expect(zoomSource(sampleAnnotation('areaZoom', box), { width: 400, height: 300 })).toEqual(
    source,
  );
});

test('scaling: strokes and badges take the mean factor, fonts the vertical one', () => {
  const scaled = [
    sampleAnnotation('freehand', [1, 1, 2, 2], { points: [{ x: 3, y: 3 }] }),
    sampleAnnotation('numbering', [10, 10, 64, 64]),
    sampleAnnotation('clickPoint', [10, 10, 64, 64]),
    sampleAnnotation('text', [0, 0, 10, 10]),
    sampleAnnotation('blur', [0, 0, 10, 10]),
  ].map((annotation) => scaleAnnotation(annotation, { x: 4, y: 2 }));
  expect(scaled).toMatchObject([
    { x: 4, y: 2, width: 8, height: 4, lineWidth: 24, points: [{ x: 12, y: 6 }] },
    { size: 192, width: 192, height: 192 },
    { width: 192, height: 192 },
    { fontSize: 96 },
    { intensity: 10 },
  ]);
  // Discs stay round under uneven scaling, so it is the centre, 10 + 32 = 42, that follows each
  // axis, not the corner.
  for (const disc of scaled.slice(1, 3)) expect(centreOf(disc)).toEqual({ x: 42 * 4, y: 42 * 2 });
});
