/*
 * Checks which date a recording gets and how it is written.
 */
import { expect, test } from 'vitest';
import { formatRecordingDate, recordedAt } from './recording-date';

test('a video without a time of its own is dated like its guide, even in an invalid language', () => {
  // Times without an offset are local, so the expected days hold in every time zone.
  const guide = { createdAt: '2024-03-05T12:00', videoRecordedAt: ['', '2025-01-02T12:00'] };
  expect(formatRecordingDate(recordedAt(guide, 0), 'no language').date).toBe('05/03/2024');
  expect(formatRecordingDate(recordedAt(guide, 1), 'en-US').date).toBe('01/02/2025');
});
