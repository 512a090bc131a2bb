import { expect, test } from 'vitest';
import { formatTileDate, formatTime, recordedAt } from './labels';

test.each([
  [65.37, '01:05.3'],
  [6002.5, '100:02.5'],
  [-1, '00:00.0'],
  [Infinity, '00:00.0'],
])('%s seconds read %s', (seconds, text) => {
  expect(formatTime(seconds)).toBe(text);
});

test('a video without a time of its own is dated like its guide, even in an invalid language', () => {
  const guide = { createdAt: '2024-03-05T12:00', videoRecordedAt: ['', '2025-01-02T12:00'] };
  expect(formatTileDate(recordedAt(guide, 0), 'no language').date).toBe('05/03/2024');
  expect(formatTileDate(recordedAt(guide, 1), 'en-US').date).toBe('01/02/2025');
});
