/*
 * Checks that colours survive the way from hex text to HSL and back: the first six rows cover all
 * six hue sectors, then come a grey without hue and a text that is no colour, which becomes black.
 */
import { expect, test } from 'vitest';
import { hexToHsl, hexToRgba, hslToRgbStr } from './colors';

test.each([
  ['#4F46E5', 'rgb(79, 70, 229)'],
  ['#e0561b', 'rgb(224, 86, 27)'],
  ['#a0c020', 'rgb(160, 192, 32)'],
  ['#106030', 'rgb(16, 96, 48)'],
  ['#1a73e8', 'rgb(26, 115, 232)'],
  ['#f0a0c0', 'rgb(240, 160, 192)'],
  ['#808080', 'rgb(128, 128, 128)'],
  ['no colour', 'rgb(0, 0, 0)'],
])('%s comes back from HSL as %s', (hex, rgb) => {
  expect(hslToRgbStr(...hexToHsl(hex))).toBe(rgb);
});

test('hues wrap around, saturations are limited, and alpha is written as it is', () => {
  expect(hslToRgbStr(-30, 50, 50)).toBe('rgb(191, 64, 128)');
  expect(hslToRgbStr(360, 140, 50)).toBe('rgb(255, 0, 0)');
  expect(hexToRgba('#4F46E5', 0.45)).toBe('rgba(79, 70, 229, 0.45)');
});
