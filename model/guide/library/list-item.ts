import type { Guide, GuideDetails } from '../guide';
import { publicYoutubeHosts, type YoutubeHosts, youtubeImage } from '../steps/youtube-link';

/** A reference to a picture in the media store, loaded on demand. */
export interface StoredPicture {
  readonly media: string;
}

/** A Blob, a reference to a stored picture, or a URL. */
export type Thumbnail = Blob | StoredPicture | string;

/** A guide in the library's list. It lacks pictures and videos, so it must never be written back. */
export interface GuideListItem extends GuideDetails {
  readonly thumbnail?: Thumbnail;
}

/** Returns a loaded guide's list item. The thumbnail is from the first step that has media. */
export function listItemOf(guide: Guide, hosts = publicYoutubeHosts): GuideListItem {
  const { frames: _frames, renderedFrames: _rendered, videoFiles: _videos, ...details } = guide;
  return { ...details, thumbnail: firstPicture(guide, hosts) };
}

function firstPicture(guide: Guide, hosts: YoutubeHosts): Thumbnail | undefined {
  const step = guide.steps.find((s) => s.frameIndex != null || s.youtubeVideoId);
  if (step?.youtubeVideoId) return youtubeImage(step.youtubeVideoId, hosts);
  const index = step?.frameIndex ?? -1;
  const frame = guide.frames[index];
  // The source of an annotated frame may show what a blur hides.
  const source = frame?.annotations.length ? undefined : frame?.sourceImage;
  return [guide.renderedFrames[index], source].find((picture) => picture?.size);
}
