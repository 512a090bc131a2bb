/** Recordings on disk, from their first picture until they have become guides. */
import { recordingOptionsOf, type FinishedRecording } from '#model/capture/records';
import {
  type OldRecording,
  readAllRecords,
  readPictures,
  readRecord,
  removeRecord,
  type StoredRecording,
} from './database';
import { isPlayable, readVideoFile, recordingsWithVideo, removeVideoFile } from './video-folder';

const lockPrefix = 'recording ';

/** Marks a recording as running, for as long as this page lives. */
export function markAsRunning(id: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const hold = () => {
      resolve();
      return new Promise<never>(() => {});
    };
    navigator.locks.request(lockPrefix + id, hold).catch(reject);
  });
}

/** Resolves once the page that makes the recording has closed or died. */
export async function waitForEnd(id: string): Promise<void> {
  await navigator.locks.request(lockPrefix + id, () => {});
}

export async function runningRecordings(): Promise<string[]> {
  const { held = [] } = await navigator.locks.query();
  const names = held.map(({ name = '' }) => name);
  return names
    .filter((name) => name.startsWith(lockPrefix))
    .map((name) => name.slice(lockPrefix.length));
}

/** The ids of the user's recordings, running ones included. */
export async function recordingsOf(userId: string): Promise<string[]> {
  const records = await readAllRecords();
  return records.filter((record) => ownerOf(record) === userId).map(({ id }) => id);
}

const ownerOf = (record: StoredRecording | OldRecording) =>
  'recording' in record ? record.recording.userId : record.userId;

/**
 * Reads a recording, or undefined if it has been discarded. Its video stays on disk: nothing may use the `File` after
 * `removeRecording`.
 */
export async function openRecording(id: string): Promise<FinishedRecording | undefined> {
  const record = await readRecord(id);
  if (!record) return undefined;
  if ('recording' in record) return record.recording;
  const { videoDimensions, withCamera, hasAudio } = record;
  const clickFrames = await readPictures(record);
  const file = await videoOf(record);
  return {
    id,
    ...recordingOptionsOf(record),
    result: {
      file,
      transcript: '',
      clickFrames,
      clickCount: clickFrames.length,
      videoDimensions,
      withCamera,
      hasAudio: hasAudio && file !== undefined,
    },
  };
}

async function videoOf({ id, video }: StoredRecording): Promise<File | undefined> {
  if (video !== undefined) return video ?? undefined;
  const file = await readVideoFile(id);
  return file && (await isPlayable(file)) ? file : undefined;
}

/** The recording has become a guide, which uses the video where it is. */
export async function releaseRecording(id: string): Promise<void> {
  await removeRecord(id);
}

/** Videos that belong to no recording any more, but perhaps to a guide. They are named by the recordings' ids. */
export async function releasedVideos(): Promise<string[]> {
  const ids = await recordingsWithVideo();
  if (!ids.length) return [];
  // Each video has had a record since before it was begun.
  const recordings = new Set((await readAllRecords()).map(({ id }) => id));
  return ids.filter((id) => !recordings.has(id));
}

/** The video goes first: a file without its record would never be found again. */
export async function removeRecording(id: string): Promise<void> {
  const record = await readRecord(id);
  if (!record) return;
  if (!('recording' in record) && record.video === undefined) await removeVideoFile(id);
  await removeRecord(id);
}

/** Removes the user's recordings, except one that is running. */
export async function removeRecordingsOf(userId: string): Promise<void> {
  const running = await runningRecordings();
  for (const id of await recordingsOf(userId)) if (!running.includes(id)) await removeRecording(id);
}
