import { net } from 'electron';
import type { YoutubeThumbnail } from '#bridge/relays';
import {
  publicYoutubeHosts,
  type YoutubeHosts,
  youtubeImage,
} from '#model/guide/steps/youtube-link';
import { handle } from '../shell/bridge';
import { buildSetting } from '../shell/settings/build-settings';

const TIMEOUT_MS = 20_000;
const VIDEO_ID_LENGTH = 11;

/** The configured origins, and the public ones for those that are not set. Throws for one that is no URL. */
export function youtubeHosts(): YoutubeHosts {
  const { site, shortLinks, thumbnails } = {
    ...publicYoutubeHosts,
    ...buildSetting('YOUTUBE_HOSTS'),
  };
  return {
    site: originOf(site),
    shortLinks: originOf(shortLinks),
    thumbnails: originOf(thumbnails),
  };
}

function originOf(address: string): string {
  const url = URL.parse(address);
  if (!url?.protocol.startsWith('http'))
    throw new Error(`YOUTUBE_HOSTS: "${address}" is no web address.`);
  return url.origin;
}

export function registerYoutubeThumbnailHandler(): void {
  handle('getYoutubeThumbnail', fetchThumbnail);
}

/** Returns the body whatever the status: a video without a large thumbnail gets a placeholder with 404. */
async function fetchThumbnail(videoId: string): Promise<YoutubeThumbnail> {
  if (typeof videoId !== 'string' || videoId.length !== VIDEO_ID_LENGTH)
    throw new Error('Invalid video id.');
  const response = await net.fetch(youtubeImage(videoId, youtubeHosts(), 'maxresdefault'), {
    credentials: 'omit',
    signal: AbortSignal.timeout(TIMEOUT_MS),
  });
  const type = response.headers.get('content-type')?.split(';')[0] ?? '';
  return {
    bytes: new Uint8Array(await response.arrayBuffer()),
    type: type.startsWith('image/') ? type : 'image/jpeg',
  };
}
