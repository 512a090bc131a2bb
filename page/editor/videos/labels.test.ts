/*
 * Pins down that times are cut off rather than rounded, that minutes run past 59, and that a
 * negative or infinite position reads as zero.
 */
import { expect, test } from 'vitest';
import { formatStretch, formatTime } from './labels';

test.each([
  [65.37, '01:05.3'],
  [6002.5, '100:02.5'],
  [-1, '00:00.0'],
  [Infinity, '00:00.0'],
])('%s seconds read %s', (seconds, text) => {
  expect(formatTime(seconds)).toBe(text);
});

test.each([
  [0, 8.9, '0:00 – 0:08'],
  [2.31, 2.84, '00:02.3 – 00:02.8'],
  [599.9, 4210, '9:59 – 70:10'],
])('the stretch from %s to %s reads %s', (start, end, text) => {
  expect(formatStretch({ start, end })).toBe(text);
});
