/**
 * IndexedDB storage for guides. Records and folders are in one database and their pictures and
 * videos in another, so that listing, starring or tagging never touches media. A recorded video
 * stays in the file to which it was recorded: copying gigabytes would take time, and the room twice.
 */
import type { DBSchema } from 'idb';
import type { Folder } from '#model/guide/guide';
import type { StoredGuide } from '#model/guide/stored-guide';
import { completed, connection, strict } from './page-database';
import { releasedVideos } from './recordings/recordings';
import { readVideoFile, removeVideoFile } from './recordings/video-folder';

interface Records extends DBSchema {
  guides: { key: string; value: StoredGuide; indexes: { userId: string; folderId: string } };
  folders: { key: string; value: Folder; indexes: { userId: string } };
}

interface Media extends DBSchema {
  media: { key: string; value: Blob };
}

const records = connection<Records>('veldo', 2, (db) => {
  if (!db.objectStoreNames.contains('guides')) {
    const guides = db.createObjectStore('guides', { keyPath: 'id' });
    guides.createIndex('userId', 'userId');
    guides.createIndex('folderId', 'folderId');
  }
  if (!db.objectStoreNames.contains('folders'))
    db.createObjectStore('folders', { keyPath: 'id' }).createIndex('userId', 'userId');
});

let mediaClosed = () => {};

const media = connection<Media>(
  'veldo-media',
  1,
  (db) => {
    if (!db.objectStoreNames.contains('media')) db.createObjectStore('media');
  },
  () => mediaClosed(),
);

/**
 * Calls back when a full or failing disk has closed the database. Chromium then never ends reading a Blob that came
 * from it before.
 */
export function onMediaClosed(callback: () => void): void {
  mediaClosed = callback;
}

/** Opens both databases, or throws. */
export async function openGuideDatabase(): Promise<void> {
  await Promise.all([records(), media()]);
}

export async function readGuide(id: string): Promise<StoredGuide | undefined> {
  const transaction = (await records()).transaction('guides');
  return completed(transaction, transaction.store.get(id));
}

export async function writeGuide(guide: StoredGuide): Promise<void> {
  const transaction = (await records()).transaction('guides', 'readwrite', strict);
  await Promise.all([transaction.store.put(guide), transaction.done]);
}

export async function removeGuide(id: string): Promise<void> {
  const transaction = (await records()).transaction('guides', 'readwrite', strict);
  await Promise.all([transaction.store.delete(id), transaction.done]);
}

/**
 * Calls `visit` for each guide of an account (or of all accounts) in id order. Uses a cursor
 * because legacy records embed their videos, and loading several at once can exhaust memory.
 */
export async function visitGuides(
  visit: (guide: StoredGuide) => void,
  userId?: string,
): Promise<void> {
  const transaction = (await records()).transaction('guides');
  const { store } = transaction;
  const visitAll = async () => {
    let cursor =
      userId === undefined
        ? await store.openCursor()
        : await store.index('userId').openCursor(userId);
    while (cursor) {
      visit(cursor.value);
      cursor = await cursor.continue();
    }
  };
  await completed(transaction, visitAll());
}

export async function readFolders(userId: string): Promise<Folder[]> {
  const transaction = (await records()).transaction('folders');
  return completed(transaction, transaction.store.index('userId').getAll(userId));
}

/** Throws if the id already exists. */
export async function addFolder(folder: Folder): Promise<void> {
  const transaction = (await records()).transaction('folders', 'readwrite', strict);
  await Promise.all([transaction.store.add(folder), transaction.done]);
}

/** Adds or replaces a folder. Returns false if the id belongs to another account. */
export async function putFolder(folder: Folder): Promise<boolean> {
  const transaction = (await records()).transaction('folders', 'readwrite', strict);
  const write = async () => {
    const existing = await transaction.store.get(folder.id);
    const isFree = !existing || existing.userId === folder.userId;
    if (isFree) await transaction.store.put(folder);
    return isFree;
  };
  return completed(transaction, write());
}

/** Returns false if the folder does not exist. */
export async function changeFolder(
  id: string,
  change: Pick<Folder, 'name' | 'color'>,
): Promise<boolean> {
  const transaction = (await records()).transaction('folders', 'readwrite', strict);
  const write = async () => {
    const folder = await transaction.store.get(id);
    if (folder) await transaction.store.put({ ...folder, ...change });
    return folder !== undefined;
  };
  return completed(transaction, write());
}

/** Atomically deletes a folder and clears `folderId` on its guides. */
export async function removeFolder(id: string): Promise<void> {
  const transaction = (await records()).transaction(['guides', 'folders'], 'readwrite', strict);
  const detachGuides = async () => {
    let cursor = await transaction.objectStore('guides').index('folderId').openCursor(id);
    while (cursor) {
      await cursor.update({ ...cursor.value, folderId: null });
      cursor = await cursor.continue();
    }
    await transaction.objectStore('folders').delete(id);
  };
  await Promise.all([detachGuides(), transaction.done]);
}

/** Atomically deletes all guides and folders of an account. */
export async function removeAllOf(userId: string): Promise<void> {
  const transaction = (await records()).transaction(['guides', 'folders'], 'readwrite', strict);
  const removeFrom = async (name: 'guides' | 'folders') => {
    const store = transaction.objectStore(name);
    const ids = await store.index('userId').getAllKeys(userId);
    await Promise.all(ids.map((id) => store.delete(id)));
  };
  await Promise.all([removeFrom('guides'), removeFrom('folders'), transaction.done]);
}

/** Writes pictures and videos in one transaction. */
export async function writeMedia(blobs: ReadonlyMap<string, Blob>): Promise<void> {
  const transaction = (await media()).transaction('media', 'readwrite', strict);
  const writes = [...blobs].map(([key, blob]) => transaction.store.put(blob, key));
  await Promise.all([...writes, transaction.done]);
}

/** Returns the Blobs stored under these keys, omitting missing ones. A recorded video has the id of its recording. */
export async function readMedia(keys: Iterable<string>): Promise<Map<string, Blob>> {
  const wanted = new Set(keys);
  const transaction = (await media()).transaction('media');
  const found = new Map<string, Blob>();
  const reads = [...wanted].map(async (key) => {
    const blob = await transaction.store.get(key);
    if (blob) found.set(key, blob);
  });
  await completed(transaction, Promise.all(reads));
  for (const key of wanted) {
    const video = found.has(key) ? undefined : await readVideoFile(key).catch(logUnreadable);
    if (video) found.set(key, video);
  }
  return found;
}

/** The keys of everything that a guide may use, and no recording does. */
export async function mediaKeys(): Promise<string[]> {
  const transaction = (await media()).transaction('media');
  const keys = await completed(transaction, transaction.store.getAllKeys());
  return [...keys, ...((await releasedVideos().catch(logUnreadable)) ?? [])];
}

export async function removeMedia(keys: readonly string[]): Promise<void> {
  const transaction = (await media()).transaction('media', 'readwrite');
  await Promise.all([...keys.map((key) => transaction.store.delete(key)), transaction.done]);
  const videos = new Set(await releasedVideos().catch(logUnreadable));
  for (const key of keys) if (videos.has(key)) await removeVideoFile(key).catch(logLeft);
}

/** The next sweep tries again. The rest has gone, and the caller must hear of that. */
function logLeft(cause: unknown): void {
  console.error('A video that no guide needs is still there', cause);
}

/** Where the private file system cannot be opened, no video is in it. */
function logUnreadable(cause: unknown): undefined {
  console.error('The recorded videos cannot be read', cause);
}
