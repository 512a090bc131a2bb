/**
 * Local storage of guides and folders for every account on this machine. Operations on one guide
 * run in call order.
 */
import { includesStepsOf } from '#model/capture/steps';
import { changePictures, withoutHiddenFrames } from '#model/guide/frames/pictures';
import type { Folder, Guide, GuideVideo } from '#model/guide/guide';
import type { GuideListItem, StoredPicture } from '#model/guide/library/list-item';
import { newestFirst } from '#model/guide/library/newest-first';
import type { StoredGuide } from '#model/guide/stored-guide';
import { timeId } from '#model/guide/time-id';
import { filterVideos } from '#model/guide/videos';
import { ownCopy } from '#page/drawing/own-copy';
import { currentHub } from '#page/hub/store';
import * as database from '#page/outside/guide-database';
import { guideQueue } from './queue';
import {
  forget,
  fromRecord,
  labelled,
  listItem,
  namedMedia,
  newMedia,
  remember,
  toRecord,
} from './records';

export interface SavedGuide {
  /** The guide as it was written, and the frames that no step shows: an undo may bring their steps back. */
  readonly guide: Guide;
  /** Names of picked files that changed or were deleted before they could be written. */
  readonly missing: readonly string[];
}

/** An error with a user-facing message. */
class StoreError extends Error {}

const queue = guideQueue();

export interface AddOptions {
  /** The guide goes into no folder if its folder has been deleted since it was chosen. */
  readonly checksFolder?: boolean;
}

/** Inserts or replaces the whole guide. */
export function addOrUpdateGuide(guide: Guide, options: AddOptions = {}): Promise<SavedGuide> {
  return queue.one(guide.id, () =>
    attempt('Error saving guide to the database.', async () =>
      write(options.checksFolder ? await inStoredFolder(guide) : guide),
    ),
  );
}

async function inStoredFolder(guide: Guide): Promise<Guide> {
  if (!guide.folderId) return guide;
  const folders = await database.readFolders(guide.userId);
  return folders.some(({ id }) => id === guide.folderId) ? guide : { ...guide, folderId: null };
}

/** Applies a change to the stored guide. Returns null if it does not exist. */
export function changeStoredGuide(
  id: string,
  change: (guide: Guide) => Guide,
): Promise<SavedGuide | null> {
  return queue.one(id, () =>
    attempt('Error saving guide to the database.', async () => {
      const guide = await read(id);
      return guide && write(change(guide));
    }),
  );
}

export function getGuideById(id: string): Promise<Guide | null> {
  return queue.one(id, () => attempt('Error getting guide from the database.', () => read(id)));
}

export async function deleteGuide(id: string): Promise<void> {
  await queue.one(id, () =>
    attempt('Error deleting guide from the database.', () => database.removeGuide(id)),
  );
  sweepLater();
}

/** The account's guides, newest first, those in the trash included. */
export function getGuidesForUser(userId: string): Promise<GuideListItem[]> {
  return attempt('Error getting guides from the database.', async () => {
    const items: GuideListItem[] = [];
    await database.visitGuides((guide) => items.push(listItem(guide)), userId);
    return newestFirst(items, (item) => item.modifiedAt ?? item.createdAt);
  });
}

export function createFolder(name: string, userId: string, color?: string): Promise<void> {
  const createdAt = new Date().toISOString();
  return attempt('Error creating folder in the database.', () =>
    database.addFolder({ id: timeId('folder_'), name, userId, createdAt, color }),
  );
}

/** Restores a folder from a backup. Returns its id, a new one if another account uses it. */
export function restoreFolder(folder: Folder): Promise<string> {
  return attempt('Error creating folder in the database.', async () => {
    if (await database.putFolder(folder)) return folder.id;
    const id = timeId('folder_');
    await database.addFolder({ ...folder, id });
    return id;
  });
}

export function updateFolder(id: string, name: string, color: string | undefined): Promise<void> {
  return attempt('Error updating folder in the database.', async () => {
    if (!(await database.changeFolder(id, { name, color })))
      throw new StoreError('Folder not found to update.');
  });
}

export function getFoldersForUser(userId: string): Promise<Folder[]> {
  return attempt('Error getting folders from the database.', async () =>
    newestFirst(await database.readFolders(userId), (folder) => folder.createdAt),
  );
}

export function deleteFolderAndReassignGuides(id: string): Promise<void> {
  return queue.every(() => attempt('Error deleting folder.', () => database.removeFolder(id)));
}

export async function deleteAllDataForUser(userId: string): Promise<void> {
  await queue.every(() =>
    attempt('Error deleting data from the database.', () => database.removeAllOf(userId)),
  );
  await sweepMedia();
}

/** Whether a guide has the steps or the video of this recording. */
export function isRecordingStored(id: string): Promise<boolean> {
  return attempt('Error getting guides from the database.', async () => {
    let isStored = false;
    await database.visitGuides((guide) => {
      try {
        isStored ||= includesStepsOf(id, guide.steps ?? []) || namedMedia(guide).has(id);
      } catch (cause) {
        // A damaged guide must not keep recordings from being recovered.
        console.error(`The stored guide ${guide.id} is damaged`, cause);
      }
    });
    return isStored;
  });
}

/** Guides written since startup. Only these can gain media references during a sweep's scan. */
const writtenGuides = new Set<string>();

/**
 * Garbage-collects media that no guide references, left by deleted guides, replaced pictures and
 * interrupted saves. Never throws: the next sweep retries.
 */
export async function sweepMedia(): Promise<void> {
  try {
    const storedKeys = await database.mediaKeys();
    // Skip the scan: legacy guides embed their media and are slow to read.
    if (!storedKeys.length) return;
    const referenced = new Set<string>();
    const keep = (guide: StoredGuide) => namedMedia(guide).forEach((key) => referenced.add(key));
    await database.visitGuides(keep);
    if (storedKeys.every((key) => referenced.has(key))) return;
    await queue.every(async () => {
      for (const id of writtenGuides) {
        const guide = await database.readGuide(id);
        if (guide) keep(guide);
      }
      const orphaned = storedKeys.filter((key) => !referenced.has(key));
      await database.removeMedia(orphaned);
      forget(orphaned);
    });
  } catch (error) {
    console.error('Pictures and videos that no guide needs are still there', error);
  }
}

let sweepTimer: ReturnType<typeof setTimeout> | undefined;

/** Debounces the sweep across consecutive deletions. A running job may still read the video of a deleted guide. */
function sweepLater(): void {
  clearTimeout(sweepTimer);
  sweepTimer = setTimeout(
    () => (currentHub().jobs.length ? sweepLater() : void sweepMedia()),
    1000,
  );
}

/** Reads the picture that a list item refers to. */
export async function getStoredPicture({ media }: StoredPicture): Promise<Blob | undefined> {
  return (await database.readMedia([media])).get(media);
}

async function read(id: string): Promise<Guide | null> {
  const record = await database.readGuide(id);
  return record ? fromRecord(record, await database.readMedia(namedMedia(record))) : null;
}

/** Media first, then the record: an interrupted save leaves the guide unchanged. */
async function write(given: Guide): Promise<SavedGuide> {
  writtenGuides.add(given.id);
  const guide = await withOwnPictures(given);
  const fresh = newMedia(withoutHiddenFrames(guide));
  const copies = await writeMedia(fresh);
  const lost = new Set<unknown>(fresh.filter((blob) => !copies.has(blob)));
  const kept = filterVideos(guide, (video) => !lost.has(video));
  const saved = { ...kept, videoFiles: kept.videoFiles?.map((video) => copyOf(video, copies)) };
  await database.writeGuide(toRecord(withoutHiddenFrames(saved)));
  return {
    guide: saved,
    missing: [...lost].map((file) => (file instanceof File ? file.name : '')),
  };
}

/** A picked file can be moved or modified later, so the guide switches to the stored copy. */
function copyOf(video: GuideVideo, copies: ReadonlyMap<Blob, Blob>): GuideVideo {
  const copy = video instanceof File ? copies.get(video) : undefined;
  return copy instanceof File ? copy : video;
}

/** Replaces newly picked picture files by their bytes. One that cannot be read stays, and is reported as missing. */
async function withOwnPictures(guide: Guide): Promise<Guide> {
  const picked = newMedia({ ...guide, videoFiles: [] }).filter((blob) => blob instanceof File);
  if (!picked.length) return guide;
  const copies = new Map<Blob, Blob>();
  for (const file of picked) copies.set(file, await ownCopy(file).catch(() => file));
  return { ...guide, ...changePictures(guide, (picture) => copies.get(picture) ?? picture) };
}

/** Hundreds of reads at once would fill the page's task queue, and hold up everything else. */
const checksAtOnce = 8;

/** Writes each Blob under a new key and returns the stored copies. Skips unreadable files. */
async function writeMedia(blobs: readonly Blob[]): Promise<ReadonlyMap<Blob, Blob>> {
  const readable = await Promise.all(
    blobs.map((blob) => !(blob instanceof File) || isReadable(blob)),
  );
  const fresh = new Map(
    blobs.filter((_, i) => readable[i]).map((blob) => [crypto.randomUUID(), blob]),
  );
  const written = new Map<Blob, Blob>();
  if (!fresh.size) return written;
  try {
    const entries = [...fresh].map(async ([key, blob]) => [key, await labelled(blob)] as const);
    await database.writeMedia(new Map(await Promise.all(entries)));
  } catch (error) {
    const tried = [...fresh.values()];
    const stillReadable = await Promise.all(tried.map((blob) => isReadable(blob, true)));
    if (stillReadable.every(Boolean)) throw error;
    return writeMedia(tried.filter((_, i) => stillReadable[i]));
  }
  const copies = await database.readMedia(fresh.keys());
  const check = async ([key, blob]: readonly [string, Blob]) => {
    const copy = copies.get(key);
    if (copy?.size === blob.size && (await isReadable(copy))) {
      remember(blob, key);
      remember(copy, key);
      written.set(blob, copy);
    } else if (await isReadable(blob)) throw new Error('A picture or video was not written whole');
  };
  const unchecked = [...fresh];
  while (unchecked.length) await Promise.all(unchecked.splice(0, checksAtOnce).map(check));
  return written;
}

/**
 * Returns false if a picked file (or a Blob built from one) was deleted or modified. Disk
 * corruption is detected only by reading to the end.
 */
async function isReadable(blob: Blob, toTheEnd = false): Promise<boolean> {
  // Use a stream: slicing hundreds of pictures would block the main thread.
  const reader = blob.stream().getReader();
  try {
    let { done } = await reader.read();
    if (toTheEnd) while (!done) ({ done } = await reader.read());
    await reader.cancel();
    return true;
  } catch {
    return false;
  }
}

/** Runs `work`, wrapping any failure in a StoreError with the user-facing `message`. */
async function attempt<T>(message: string, work: () => Promise<T>): Promise<T> {
  try {
    await database.openGuideDatabase();
  } catch (cause) {
    console.error('Error opening database.', cause);
    throw new StoreError('Error opening database.', { cause });
  }
  try {
    return await work();
  } catch (cause) {
    console.error(message, cause);
    throw cause instanceof StoreError ? cause : new StoreError(message, { cause });
  }
}
