/*
 * Takes one video upload, checks the token, the parts, the media type and the title in that order,
 * and appends the accepted video to the caller's array. Each refusal is thrown before the push, so
 * a refused upload leaves no trace there.
 */
import { membersOf, stringOr } from '#model/json';
import type { Accounts } from './accounts';
import { type Answer, ApiError, json, type Received } from './http';
import { readUpload } from './multipart';

const MAX_TITLE_LENGTH = 100;

export interface UploadedVideo {
  readonly id: string;
  readonly metadata: unknown;
  readonly content: Buffer;
}

/** YouTube's video upload. */
export async function routeYoutube(
  request: Received,
  accounts: Accounts,
  videos: UploadedVideo[],
): Promise<Answer | undefined> {
  const { method, url, headers } = request;
  if (method !== 'POST' || url.pathname !== '/upload/youtube/v3/videos') return undefined;
  accounts.authorize(headers.authorization, 'youtube.upload');
  const { metadata, media } = await readUpload(request);
  const parts = url.searchParams.get('part')?.split(',') ?? [];
  // Each top-level name in the metadata has to be listed in `part`. With `part=snippet`, metadata
  // holding `snippet` and `status` is refused.
  if (Object.keys(metadata).some((name) => !parts.includes(name)))
    throw new ApiError(400, 'Unexpected part.');
  if (!media.type.startsWith('video/'))
    throw new ApiError(400, `Media type '${media.type}' is not supported.`);
  const title = stringOr(membersOf(metadata.snippet).title, '');
  if (!title.trim() || title.length > MAX_TITLE_LENGTH || /[<>]/.test(title))
    throw new ApiError(400, 'The request metadata specifies an invalid or empty video title.');
  // Numbered from the count before the push, so an empty array gives `video000001`.
  const id = `video${String(videos.length + 1).padStart(6, '0')}`;
  videos.push({ id, metadata, content: media.content });
  return json({ kind: 'youtube#video', id, ...metadata });
}
