import { expect, test } from 'vitest';
import { formatRecordingDate } from '#model/guide/recording-date';

// Not a unit test: Node has the data of these locales, and Chromium may not.
test.each([
  ['eu-ES', '2025/01/02'],
  ['gl-ES', '02/01/2025'],
  ['ca-ES', '02/01/2025'],
])('a recording in %s is dated %s', (language, date) => {
  const moment = new Date('2025-01-02T15:04');
  expect(formatRecordingDate(moment, language)).toEqual({ date, time: '15:04' });
});
