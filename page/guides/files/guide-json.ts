import { changePictures, withoutHiddenFrames } from '#model/guide/frames/pictures';
import type { Folder, Guide, GuideVideo } from '#model/guide/guide';
import {
  sanitizeGuide,
  storedDetails,
  storedVideos,
  type KeptPicture,
} from '#model/guide/stored-guide';
import { cutVideoLists, filterVideos } from '#model/guide/videos';
import { pictureOf } from '#page/drawing/data-url';
import { videoFromBytes } from '../old-videos';
import type { JsonWithMedia } from './json-reader';

export const unknownStructure = 'Invalid JSON structure in .veld file.';

/** Returns a guide's file representation, without videos. `jsonPieces` encodes the pictures. */
export function guideForFile({ videoFiles: _videos, ...guide }: Guide): object {
  const shown = withoutHiddenFrames(guide);
  return { ...shown, ...changePictures(shown, (picture) => (picture.size ? picture : '')) };
}

/** The schema library stays out of the start-up bundle. */
const loadSchema = () => import('./guide-schema');

/** Converts parsed JSON to a folder. Throws if it is malformed. */
export async function folderFromFile(json: unknown): Promise<Folder> {
  const folder = (await loadSchema()).parseFolder(json);
  if (!folder) throw new Error(unknownStructure);
  return folder;
}

/**
 * Converts parsed JSON to a guide. Throws if it is malformed or a video cannot be decoded.
 * @param videos those that were kept apart from the JSON
 */
export async function guideFromFile(
  json: unknown,
  media: JsonWithMedia['media'],
  videos?: readonly File[],
): Promise<Guide> {
  const value = (await loadSchema()).parseGuide(json);
  if (!value) throw new Error(unknownStructure);
  const read = (stored: KeptPicture) => {
    const picture =
      typeof stored === 'string' ? (media.get(stored) ?? pictureOf(stored)) : undefined;
    return picture instanceof Blob ? picture : new Blob([]);
  };
  const guide = {
    ...storedDetails(value),
    ...changePictures(sanitizeGuide(value), read),
    videoFiles: videos ?? storedVideos(value)?.map((video, index) => videoOf(video, index, media)),
  };
  // Files without videos still contain their metadata.
  return cutVideoLists(filterVideos(guide, (video) => video instanceof File));
}

function videoOf(video: unknown, index: number, media: JsonWithMedia['media']): GuideVideo {
  // Older files have an empty string for a video that exceeded the string length limit.
  if (typeof video !== 'object' || video === null || !('base64' in video) || !video.base64)
    return videoFromBytes(video, index) ?? { stored: video };
  const { base64, name, type } = { name: '', type: '', ...video };
  const bytes = typeof base64 === 'string' ? media.get(base64) : undefined;
  if (!(bytes instanceof Blob)) throw bytes ?? new Error('A video is not in base64.');
  return new File([bytes], name || 'video.webm', { type: type || bytes.type });
}
