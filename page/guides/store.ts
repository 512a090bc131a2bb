/**
 * The guides and folders on this machine, of every account that has signed in on it. Whatever is asked for one
 * guide happens in the order of the calls.
 */
import type { Folder, Guide, GuideVideo } from '#model/guide/guide';
import type { GuideListItem, StoredPicture, Thumbnail } from '#model/guide/list-item';
import { newestFirst } from '#model/guide/newest-first';
import type { StoredGuide } from '#model/guide/stored-guide';
import { timeId } from '#model/guide/time-id';
import { filterVideos } from '#model/guide/videos';
import { urlOf } from '#page/drawing/blob-url';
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
  /** The guide as it was written. */
  readonly guide: Guide;
  /** Names of chosen files that changed or vanished before they could be written. */
  readonly missing: readonly string[];
}

/** A failure whose message the screens show. */
class StoreError extends Error {}

const queue = guideQueue();

/** Writes the whole guide, new or in place of the one with its id. */
export function addOrUpdateGuide(guide: Guide): Promise<SavedGuide> {
  return queue.one(guide.id, () =>
    attempt('Error saving guide to the database.', () => write(guide)),
  );
}

/** Changes the guide as it is stored now. Answers null when there is none. */
export function changeGuide(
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

export function createFolder(name: string, userId: string, color: string): Promise<void> {
  const createdAt = new Date().toISOString();
  return attempt('Error creating folder in the database.', () =>
    database.addFolder({ id: timeId('folder_'), name, userId, createdAt, color }),
  );
}

/** Writes a folder of a backup and answers its id: a new one when another account has a folder of that id. */
export function restoreFolder(folder: Folder): Promise<string> {
  return attempt('Error creating folder in the database.', async () => {
    if (await database.putFolder(folder)) return folder.id;
    const id = timeId('folder_');
    await database.addFolder({ ...folder, id });
    return id;
  });
}

export function updateFolder(id: string, name: string, color: string): Promise<void> {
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

/** Since the program started. Only these guides can name more by now than a walk through all has found. */
const writtenGuides = new Set<string>();

/**
 * Makes room on the disk: removes the pictures and videos that no guide names any more, as deleted guides,
 * replaced pictures and interrupted saves leave them. It never fails; what stays is found the next time.
 */
export async function sweepMedia(): Promise<void> {
  try {
    const there = await database.mediaKeys();
    // Older guides hold theirs themselves, and are slow to read.
    if (!there.length) return;
    const named = new Set<string>();
    const keep = (guide: StoredGuide) => namedMedia(guide).forEach((key) => named.add(key));
    await database.visitGuides(keep);
    if (there.every((key) => named.has(key))) return;
    await queue.every(async () => {
      for (const id of writtenGuides) {
        const guide = await database.readGuide(id);
        if (guide) keep(guide);
      }
      const unnamed = there.filter((key) => !named.has(key));
      await database.removeMedia(unnamed);
      forget(unnamed);
    });
  } catch (error) {
    console.error('Pictures and videos that no guide needs are still there', error);
  }
}

let sweeping: ReturnType<typeof setTimeout> | undefined;

/** Sweeps once after many deletions. */
function sweepLater(): void {
  clearTimeout(sweeping);
  sweeping = setTimeout(() => void sweepMedia(), 1000);
}

/** An address goes with its Blob, so each picture that was read stays as long as its list entry. */
const thumbnails = new WeakMap<StoredPicture, Blob>();

/** The address of a list entry's picture, for `src`. */
export async function thumbnailAddress(thumbnail: Thumbnail): Promise<string | undefined> {
  if (typeof thumbnail === 'string') return thumbnail;
  if (thumbnail instanceof Blob) return urlOf(thumbnail);
  const { media } = thumbnail;
  const picture = thumbnails.get(thumbnail) ?? (await database.readMedia([media])).get(media);
  if (!picture) return undefined;
  thumbnails.set(thumbnail, picture);
  return urlOf(picture);
}

async function read(id: string): Promise<Guide | null> {
  const record = await database.readGuide(id);
  return record ? fromRecord(record, await database.readMedia(namedMedia(record))) : null;
}

/** Media first, then the record: a save that is cut short leaves the guide as it was. */
async function write(guide: Guide): Promise<SavedGuide> {
  writtenGuides.add(guide.id);
  const fresh = newMedia(guide);
  const copies = await writeMedia(fresh);
  const lost = new Set<unknown>(fresh.filter((blob) => !copies.has(blob)));
  const kept = filterVideos(guide, (video) => !lost.has(video));
  const saved = { ...kept, videoFiles: kept.videoFiles?.map((video) => copyOf(video, copies)) };
  await database.writeGuide(toRecord(saved));
  return {
    guide: saved,
    missing: [...lost].map((file) => (file instanceof File ? file.name : '')),
  };
}

/** A chosen file may be moved or changed later, so the guide goes on with the copy of it. */
function copyOf(video: GuideVideo, copies: ReadonlyMap<Blob, Blob>): GuideVideo {
  const copy = video instanceof File ? copies.get(video) : undefined;
  return copy instanceof File ? copy : video;
}

/** Writes Blobs, each under a key of its own, and answers their copies. Files that cannot be read have none. */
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
    const still = await Promise.all(tried.map((blob) => isReadable(blob, true)));
    if (still.every(Boolean)) throw error;
    return writeMedia(tried.filter((_, i) => still[i]));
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
  await Promise.all([...fresh].map(check));
  return written;
}

/**
 * False when a file that was chosen earlier is gone or changed, also for a Blob that was made of one. A damaged disk
 * shows only when it is read to the end.
 */
async function isReadable(blob: Blob, toTheEnd = false): Promise<boolean> {
  // Slices of hundreds of pictures would hold up the page.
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

/** Reports a failure under the message that the screens show, with what caused it. */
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
