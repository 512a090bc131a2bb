/*
 * Builds a version 1 database by hand, then uses the current functions on it, which upgrade it and
 * must still understand its records.
 */
import { openDB } from 'idb';
import { expect, test } from 'vitest';
import { openRecording, recordingsOf, removeRecordingsOf } from './recordings';

test('a copy that version 1 of the database holds is found, opened and removed', async () => {
  const old = await openDB('veldo-recordings', 1, {
    upgrade: (db) => void db.createObjectStore('recordings', { keyPath: 'id' }),
  });
  const file = new File(['video'], 'take.webm');
  // The old form nests everything, video included, under `recording`.
  await old.put('recordings', { id: 'old', recording: { userId: 'anna', result: { file } } });
  // An open connection would block the upgrade to version 2.
  old.close();

  expect(await recordingsOf('anna')).toEqual(['old']);
  expect(await (await openRecording('old'))?.result.file?.text()).toBe('video');
  await removeRecordingsOf('anna');
  expect(await openRecording('old')).toBeUndefined();
});
