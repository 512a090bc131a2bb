/** IndexedDB storage for recordings that have no guide yet: everything but their videos. */
import type { DBSchema } from 'idb';
import type {
  ClickFrame,
  FinishedRecording,
  RecordingOptions,
  RecordingResult,
} from '#model/capture/records';
import { completed, connection, strict } from '../page-database';

export interface StoredRecording
  extends RecordingOptions, Pick<RecordingResult, 'videoDimensions' | 'withCamera' | 'hasAudio'> {
  readonly id: string;
  /** The keys of its pictures, in order. */
  readonly pictures: readonly number[];
  /** Undefined: it is in a file of its own. Null: there is none. */
  readonly video?: File | null;
}

/** A recording as version 1 stored it. */
export interface OldRecording {
  readonly id: string;
  readonly recording: FinishedRecording;
}

interface Recordings extends DBSchema {
  recordings: { key: string; value: StoredRecording | OldRecording };
  pictures: { key: [recordingId: string, picture: number]; value: ClickFrame };
}

const database = connection<Recordings>('veldo-recordings', 2, (db) => {
  if (!db.objectStoreNames.contains('recordings'))
    db.createObjectStore('recordings', { keyPath: 'id' });
  if (!db.objectStoreNames.contains('pictures')) db.createObjectStore('pictures');
});

const picturesOf = (id: string) => IDBKeyRange.bound([id], [id, Infinity]);

/** Adds or replaces a recording. Of its pictures, only the new and the removed ones are given. */
export async function writeRecord(
  recording: StoredRecording,
  added: ReadonlyMap<number, ClickFrame>,
  removed: readonly number[],
): Promise<void> {
  const { id } = recording;
  const transaction = (await database()).transaction(
    ['recordings', 'pictures'],
    'readwrite',
    strict,
  );
  const pictures = transaction.objectStore('pictures');
  await Promise.all([
    transaction.objectStore('recordings').put(recording),
    ...[...added].map(([key, picture]) => pictures.put(picture, [id, key])),
    ...removed.map((key) => pictures.delete([id, key])),
    transaction.done,
  ]);
}

export async function readRecord(id: string): Promise<StoredRecording | OldRecording | undefined> {
  const transaction = (await database()).transaction('recordings');
  return completed(transaction, transaction.store.get(id));
}

export async function readAllRecords(): Promise<(StoredRecording | OldRecording)[]> {
  const transaction = (await database()).transaction('recordings');
  return completed(transaction, transaction.store.getAll());
}

/** Returns a recording's pictures in order. */
export async function readPictures({ id, pictures }: StoredRecording): Promise<ClickFrame[]> {
  const transaction = (await database()).transaction('pictures');
  const reads = pictures.map((key) => transaction.store.get([id, key]));
  const found = await completed(transaction, Promise.all(reads));
  return found.filter((picture) => picture !== undefined);
}

export async function removeRecord(id: string): Promise<void> {
  const transaction = (await database()).transaction(
    ['recordings', 'pictures'],
    'readwrite',
    strict,
  );
  await Promise.all([
    transaction.objectStore('recordings').delete(id),
    transaction.objectStore('pictures').delete(picturesOf(id)),
    transaction.done,
  ]);
}
