/** IndexedDB storage for recordings that have no guide yet. */
import type { DBSchema } from 'idb';
import type { FinishedRecording } from '#model/capture/records';
import { connection, strict } from './page-database';

export interface StoredRecording {
  readonly id: string;
  readonly recording: FinishedRecording;
}

/**
 * The key is the recording's own `id`, so `put` takes no separate key.
 */
interface Recordings extends DBSchema {
  recordings: { key: string; value: StoredRecording };
}

const database = connection<Recordings>(
  'veldo-recordings',
  1,
  (db) => void db.createObjectStore('recordings', { keyPath: 'id' }),
);

/**
 * Replaces a recording with the same id. The request can succeed before the transaction commits,
 * so `done` is awaited too: only then is the recording on disk.
 */
export async function writeRecording(stored: StoredRecording): Promise<void> {
  const transaction = (await database()).transaction('recordings', 'readwrite', strict);
  await Promise.all([transaction.store.put(stored), transaction.done]);
}

/**
 * Returns them in order of id, or an empty array if there are none.
 */
export async function readRecordings(): Promise<StoredRecording[]> {
  return (await database()).getAll('recordings');
}

export async function removeRecording(id: string): Promise<void> {
  const transaction = (await database()).transaction('recordings', 'readwrite', strict);
  await Promise.all([transaction.store.delete(id), transaction.done]);
}

/**
 * Reading and deleting share one transaction, so no other write can come between. Nothing but its
 * own requests may be awaited here, or it would commit before the deletes.
 */
export async function removeRecordingsOf(userId: string): Promise<void> {
  const transaction = (await database()).transaction('recordings', 'readwrite', strict);
  const stored = await transaction.store.getAll();
  const own = stored.filter(({ recording }) => recording.userId === userId);
  await Promise.all([...own.map(({ id }) => transaction.store.delete(id)), transaction.done]);
}
