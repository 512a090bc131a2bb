import { expect, test } from 'vitest';
import { formatTime } from './labels';

test.each([
  [65.37, '01:05.3'],
  [6002.5, '100:02.5'],
  [-1, '00:00.0'],
  [Infinity, '00:00.0'],
])('%s seconds read %s', (seconds, text) => {
  expect(formatTime(seconds)).toBe(text);
});
