/*
 * Checks that the first letter decides the direction, past digits and brackets, with left-to-right
 * as default.
 */
import { expect, test } from 'vitest';
import { directionOf } from './line-breaks';

test.each([
  ['Open PDF', 'ltr'],
  ['12. تصدير PDF', 'rtl'],
  ['PDF تصدير', 'ltr'],
  ['(שלום)', 'rtl'],
  ['2026', 'ltr'],
])('%s runs %s', (text, direction) => {
  expect(directionOf(text)).toBe(direction);
});
