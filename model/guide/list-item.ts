import type { Guide, GuideDetails } from './guide';

/** A picture that the store keeps and reads when it is shown. */
export interface StoredPicture {
  readonly media: string;
}

/** A picture in memory, one in the store, or the address of one. */
export type Thumbnail = Blob | StoredPicture | string;

/** A guide in the library's list. It lacks pictures and videos, so it must never be written back. */
export interface GuideListItem extends GuideDetails {
  readonly thumbnail?: Thumbnail;
}

/** The still image of a YouTube video. */
export function youtubeImage(
  videoId: string,
  size: 'hqdefault' | 'maxresdefault' = 'hqdefault',
): string {
  return `https://img.youtube.com/vi/${encodeURIComponent(videoId)}/${size}.jpg`;
}

/** The list entry of a guide that was opened or saved: it shows the first step that has something to show. */
export function listItemOf(guide: Guide): GuideListItem {
  const { frames: _frames, renderedFrames: _rendered, videoFiles: _videos, ...details } = guide;
  return { ...details, thumbnail: firstPicture(guide) };
}

function firstPicture(guide: Guide): Thumbnail | undefined {
  const step = guide.steps.find((s) => s.frameIndex != null || s.youtubeVideoId);
  if (step?.youtubeVideoId) return youtubeImage(step.youtubeVideoId);
  const index = step?.frameIndex ?? -1;
  const pictures = [guide.renderedFrames[index], guide.frames[index]?.sourceImage];
  return pictures.find((picture) => picture?.size);
}
