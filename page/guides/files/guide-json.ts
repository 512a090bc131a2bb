import type { Guide, GuideVideo } from '#model/guide/guide';
import { changePictures } from '#model/guide/pictures';
import { sanitizeGuide, type KeptPicture, type StoredGuide } from '#model/guide/stored-guide';
import { filterVideos } from '#model/guide/videos';
import { pictureOf } from '../../drawing/data-url';
import { ensureVideoBlob } from '../old-videos';
import type { JsonWithMedia } from './json-reader';

export const unknownStructure = 'Invalid JSON structure in .veld file.';

/** What a file holds of a guide, without its videos. `jsonPieces` writes the pictures as data URLs. */
export function guideForFile({ videoFiles: _videos, ...guide }: Guide): object {
  return { ...guide, ...changePictures(guide, (picture) => (picture.size ? picture : '')) };
}

/** Reads a guide out of a parsed file. Fails when it is none, or when one of its videos cannot be decoded. */
export function guideFromFile(value: unknown, media: JsonWithMedia['media']): Guide {
  if (!isGuide(value)) throw new Error(unknownStructure);
  const { _serializedVideoFiles, videoFile, videoFiles, ...record } = sanitizeGuide(value);
  const read = (kept: KeptPicture) => {
    const picture = typeof kept === 'string' ? (media.get(kept) ?? pictureOf(kept)) : undefined;
    return picture instanceof Blob ? picture : new Blob([]);
  };
  const videos = (videoFiles ?? (videoFile ? [videoFile] : [])).map((v, i) => videoOf(v, i, media));
  const guide = {
    ...record,
    title: record.title ?? '',
    description: record.description ?? '',
    ...changePictures(record, read),
    videoFiles: videos,
  };
  return filterVideos(guide, (video) => video instanceof File);
}

const lists = ['steps', 'tags', 'frames', 'renderedFrames', 'history', 'videoFiles'];

function isGuide(value: unknown): value is StoredGuide {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return false;
  const members = Object.entries(value).filter(([name]) => lists.includes(name));
  return members.every(([, list]) => list === null || Array.isArray(list));
}

function videoOf(video: unknown, index: number, media: JsonWithMedia['media']): GuideVideo {
  if (typeof video !== 'object' || video === null || !('base64' in video))
    return ensureVideoBlob(video, index) ?? { stored: video };
  const { base64, name, type } = { name: '', type: '', ...video };
  const bytes = typeof base64 === 'string' ? media.get(base64) : undefined;
  if (!(bytes instanceof Blob)) throw bytes ?? new Error('A video is not in base64.');
  return new File([bytes], name || 'video.webm', { type: type || bytes.type });
}
