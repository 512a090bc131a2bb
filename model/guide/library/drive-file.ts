/** The copy of a guide in Google Drive, as the listing of its folder describes it. */
import { withoutLinks } from '../fields';
import type { Guide, GuideDetails } from '../guide';
import { videosOf } from '../videos';

interface DriveUser {
  readonly displayName?: string;
  readonly emailAddress?: string;
}

export interface DriveFileEntry {
  readonly id: string;
  /** The guide's id, with ".json". */
  readonly name: string;
  readonly description?: string;
  readonly createdTime?: string;
  readonly modifiedTime?: string;
  readonly appProperties?: { readonly guideTitle?: string; readonly tags?: string };
  readonly owners?: readonly DriveUser[];
  readonly lastModifyingUser?: DriveUser;
}

/** Drive allows 124 bytes for the key and the value of a property together. */
const TITLE_BYTES = 110;
const TAGS_BYTES = 115;

export function driveFileNameOf(guideId: string): string {
  return `${guideId}.json`;
}

/** Anyone can rename a file, so the id inside it may differ. */
export function guideIdOf(file: DriveFileEntry): string {
  return file.name.replace('.json', '');
}

export function driveTitleOf(file: DriveFileEntry): string {
  return file.appProperties?.guideTitle || file.name;
}

export function driveTagsOf(file: DriveFileEntry): string[] {
  return (file.appProperties?.tags ?? '').split(',').filter(Boolean);
}

export function appPropertiesOf({ title, tags }: Pick<Guide, 'title' | 'tags'>) {
  return {
    guideTitle: truncateStringToByteLength(title, TITLE_BYTES),
    tags: truncateStringToByteLength(tags.join(','), TAGS_BYTES),
  };
}

/** Cuts a text to at most `maxBytes` of UTF-8, without splitting a character. */
export function truncateStringToByteLength(text: string, maxBytes: number): string {
  const { read } = new TextEncoder().encodeInto(text, new Uint8Array(maxBytes));
  return text.slice(0, read);
}

export function withoutDriveLink(guide: Guide): Guide {
  return withoutLinks(guide, ['drive']);
}

/** Whether a guide has not changed since. `modifiedAt` alone misses a new title, tag or note, and the work of jobs. */
export function isSameVersion(before: GuideDetails, now: GuideDetails): boolean {
  const versionOf = ({ id, modifiedAt, title, tags, steps, ...videos }: GuideDetails) =>
    JSON.stringify([id, modifiedAt, title, tags, steps, videos.videoNames, videos.videoNotes]);
  return versionOf(before) === versionOf(now);
}

/**
 * What a fetched copy makes of the local guide. Drive holds one video at most, so the local ones stay if
 * there are several, or if that one did not arrive. Folders exist on one computer only.
 */
export function replaceWithCopy(local: Guide, copy: Guide, hasVideoFailed: boolean): Guide {
  const keepsVideos = hasVideoFailed || (local.videoFiles?.length ?? 0) > 1;
  return { ...copy, ...(keepsVideos && videosOf(local)), folderId: local.folderId };
}
