import type { Thumbnail } from '#model/guide/library/list-item';
import { urlOf } from '#page/drawing/blob-url';
import { isSvg } from '#page/drawing/decode';
import { transformPicture } from '#page/drawing/pictures';
import { getStoredPicture } from '#page/guides/store';
import { onSignOut } from '#page/session/user-store';

/** Twice the size on a card, for dense screens. */
const smallPicture = { maxWidth: 640, maxHeight: 640, type: 'image/webp', quality: 0.8 } as const;

const isSvgUrl = /^\s*data:image\/svg/i;

/** By media key, which outlives a reload of the list. */
const ofStored = new Map<string, Blob>();
const ofLoaded = new WeakMap<Blob, Blob>();

onSignOut(() => ofStored.clear());

/**
 * The URL of a scaled-down copy: a hundred screenshots at full size would take gigabytes when decoded. An SVG has none:
 * one that freezes the page would do so at every start, and its guide could not even be deleted.
 */
export async function smallThumbnailUrl(
  thumbnail: Thumbnail,
  signal: AbortSignal,
): Promise<string | undefined> {
  if (typeof thumbnail === 'string') return isSvgUrl.test(thumbnail) ? undefined : thumbnail;
  const isLoaded = thumbnail instanceof Blob;
  const cached = isLoaded ? ofLoaded.get(thumbnail) : ofStored.get(thumbnail.media);
  if (cached) return urlOf(cached);

  const original = isLoaded ? thumbnail : await getStoredPicture(thumbnail);
  if (!original || isSvg(original)) return undefined;
  const { picture } = await transformPicture(original, smallPicture, signal);
  if (isLoaded) ofLoaded.set(thumbnail, picture);
  else ofStored.set(thumbnail.media, picture);
  return urlOf(picture);
}
