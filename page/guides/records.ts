/**
 * Converts between guides in memory, which hold media as Blobs, and stored records, which refer to
 * media by key. Each Blob is written once and its key is cached.
 */
import { changePictures, picturesOf } from '#model/guide/frames/pictures';
import type { Guide, GuideVideo } from '#model/guide/guide';
import type { GuideListItem, StoredPicture } from '#model/guide/library/list-item';
import {
  sanitizeGuide,
  storedDetails,
  storedThumbnail,
  storedVideos,
  type KeptPicture,
  type StoredGuide,
  type StoredVideo,
} from '#model/guide/stored-guide';
import { pictureOf } from '#page/drawing/data-url';
import { ownFile } from '#page/drawing/own-copy';
import { youtubeHosts } from '#page/outside/configuration';
import { recordingOf } from '#page/outside/recordings/video-folder';
import { ensureVideoBlob } from './old-videos';

const keys = new WeakMap<Blob, string>();
const removedKeys = new Set<string>();
/** Strings in legacy records that are not valid pictures; they are written back unchanged. */
const unreadable = new WeakMap<Blob, string>();

/** Caches a Blob's key, so that later saves reference it instead of writing it again. */
export function remember(blob: Blob, key: string): void {
  keys.set(blob, key);
}

/** Invalidates deleted keys, so that Blobs still in memory are rewritten on the next save. */
export function forget(removed: readonly string[]): void {
  for (const key of removed) removedKeys.add(key);
}

function keyOf(blob: Blob): string | undefined {
  const key = lastKeyOf(blob);
  return key && !removedKeys.has(key) ? key : undefined;
}

/** A recorded video is on disk before its guide, under the id of its recording. */
function lastKeyOf(blob: Blob): string | undefined {
  return keys.get(blob) ?? recordingOf(blob);
}

/** Whether two Blobs stand for the same media: saving and reading a guide both yield new Blobs. */
export function isSameMedia(one: Blob, other: Blob): boolean {
  if (one === other) return true;
  const key = lastKeyOf(one);
  return key !== undefined && key === lastKeyOf(other);
}

/** Like `isSameMedia`, but all missing pictures are the same. */
export function isSamePicture(one: Blob, other: Blob | undefined): boolean {
  return other !== undefined && (isSameMedia(one, other) || (!one.size && !other.size));
}

/** Returns the pictures and videos of a guide that are not stored yet. */
export function newMedia(guide: Guide): Blob[] {
  const pictures = picturesOf(guide).filter((picture) => picture.size);
  const videos = guide.videoFiles?.filter((video) => video instanceof File) ?? [];
  return [...new Set([...pictures, ...videos])].filter((blob) => !keyOf(blob));
}

/** Converts a guide to a record. All its media must already be stored. */
export function toRecord({ videoFiles, ...guide }: Guide): StoredGuide {
  const keep = (picture: Blob): KeptPicture => {
    const media = keyOf(picture);
    return media ? { media } : (unreadable.get(picture) ?? '');
  };
  const record = { ...guide, ...changePictures(guide, keep) };
  if (!videoFiles?.length) return { ...record, videoFiles };
  return { ...record, _serializedVideoFiles: videoFiles.map(videoRecord) };
}

function videoRecord(video: GuideVideo): unknown {
  if (!(video instanceof File)) return video.stored;
  return { media: keyOf(video), ...labelOf(video) };
}

const labelOf = ({ name, type }: File) => ({
  name: name || 'video.webm',
  type: type || 'video/webm',
});

/** Gives a File a default name and type before storing, so that it is usable as read back. */
export async function labelled(blob: Blob): Promise<Blob> {
  if (!(blob instanceof File) || (blob.name && blob.type)) return blob;
  const { name, type } = labelOf(blob);
  return ownFile(blob, name, type);
}

/** Returns the media keys that a record references. */
export function namedMedia(stored: StoredGuide): Set<string> {
  const pictures = picturesOf(sanitizeGuide(stored)).filter(isStoredPicture);
  const videos = storedVideos(stored)?.filter(isStoredVideo) ?? [];
  return new Set([...pictures, ...videos].map(({ media }) => media));
}

/** Converts a record to a guide, given the media it references. */
export async function fromRecord(
  stored: StoredGuide,
  media: ReadonlyMap<string, Blob>,
): Promise<Guide> {
  const texts = new Map<string, Blob>();
  const read = (kept: KeptPicture): Blob => {
    if (isStoredPicture(kept)) return loadPicture(kept.media, media);
    const text = kept ?? '';
    const picture = texts.get(text) ?? pictureOf(text);
    texts.set(text, picture);
    if (!picture.size) unreadable.set(picture, text);
    return picture;
  };
  const videos = storedVideos(stored)?.map((video, index) =>
    loadVideo(video, index, media).catch((error: unknown) => {
      console.error('A stored video cannot be read', error);
      return { stored: video };
    }),
  );
  return {
    ...storedDetails(stored),
    ...changePictures(sanitizeGuide(stored), read),
    videoFiles: videos && (await Promise.all(videos)),
  };
}

/** Returns the pictures and videos of these guides that are on disk, with their keys. */
export function storedMedia(guides: readonly Guide[]): ReadonlyMap<Blob, string> {
  const found = new Map<Blob, string>();
  for (const guide of guides)
    for (const item of [...picturesOf(guide), ...(guide.videoFiles ?? [])]) {
      const key = item instanceof Blob ? keyOf(item) : undefined;
      if (item instanceof Blob && key) found.set(item, key);
    }
  return found;
}

/** Returns a picture or video as it was read again, or itself if it is missing there. */
export async function readAgain(
  old: Blob,
  key: string,
  media: ReadonlyMap<string, Blob>,
): Promise<Blob> {
  if (!media.has(key)) return old;
  if (!(old instanceof File)) return loadPicture(key, media);
  const video = await loadVideo({ media: key, ...labelOf(old) }, 0, media);
  return video instanceof File ? video : old;
}

/** A missing picture becomes an empty Blob that keeps its key. */
function loadPicture(key: string, media: ReadonlyMap<string, Blob>): Blob {
  const picture = media.get(key) ?? new Blob([]);
  remember(picture, key);
  return picture;
}

async function loadVideo(
  stored: unknown,
  index: number,
  media: ReadonlyMap<string, Blob>,
): Promise<GuideVideo> {
  if (!isStoredVideo(stored)) return (await ensureVideoBlob(stored, index)) ?? { stored };
  const blob = media.get(stored.media);
  if (!blob) return { stored };
  const { name, type } = stored;
  // Renaming copies the whole video, so it is done only when needed.
  const isLabelled = blob instanceof File && blob.name === name && blob.type === type;
  const file = isLabelled ? blob : await ownFile(blob, name, type);
  remember(file, stored.media);
  return file;
}

function isStoredPicture(kept: KeptPicture | undefined): kept is StoredPicture {
  return typeof kept === 'object' && kept !== null;
}

function isStoredVideo(video: unknown): video is StoredVideo {
  return typeof video === 'object' && video !== null && 'media' in video;
}

/** Whether a picture was stored once, but is missing from the database or cannot be decoded. */
export function isLostPicture(picture: Blob): boolean {
  return !picture.size && (keys.has(picture) || !!unreadable.get(picture));
}

/** Never throws: a damaged record is listed by its title alone, so that it can be deleted. */
export function listItem(stored: StoredGuide): GuideListItem {
  try {
    const item = { ...storedDetails(stored), thumbnail: storedThumbnail(stored, youtubeHosts()) };
    if (hasOnlyTexts(item)) return item;
  } catch (error) {
    console.error(`The stored guide ${stored.id} is damaged`, error);
  }
  const { id, userId, title, deletedAt } = stored;
  return {
    id,
    userId,
    title: isText(title) ? title : '',
    description: '',
    createdAt: '',
    steps: [],
    tags: [],
    history: [],
    ...(isText(deletedAt) && { deletedAt }),
  };
}

const isText = (value: unknown) => typeof value === 'string';

/** Checks what the library sorts, searches and shows. Earlier versions imported members of any type. */
function hasOnlyTexts(item: GuideListItem): boolean {
  const { title, description, createdAt, modifiedAt, deletedAt, tags, steps } = item;
  return (
    [title, description, createdAt ?? '', modifiedAt ?? '', deletedAt ?? ''].every(isText) &&
    tags.every(isText) &&
    steps.every((step) => isText(step.title) && isText(step.description))
  );
}
