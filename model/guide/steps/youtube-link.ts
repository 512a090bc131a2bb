/** The origins of YouTube's services. They are settings of the build. */
export interface YoutubeHosts {
  readonly site: string;
  readonly shortLinks: string;
  readonly thumbnails: string;
}

export const publicYoutubeHosts: YoutubeHosts = {
  site: 'https://www.youtube.com',
  shortLinks: 'https://youtu.be',
  thumbnails: 'https://img.youtube.com',
};

const VIDEO_ID = String.raw`[^"&?/\s]{11}`;

/** The video id in a YouTube link. It may hold any sign: escape it for markup and addresses. */
export function extractYoutubeVideoId(
  url: string | null | undefined,
  { site, shortLinks }: YoutubeHosts = publicYoutubeHosts,
): string | null {
  const longLink = `${hostPattern(site)}(?:/[^/]+/.+/|/(?:v|e|embed)/|.*[?&]v=)`;
  const link = new RegExp(`(?:${longLink}|${hostPattern(shortLinks)}/)(${VIDEO_ID})`);
  return link.exec(url ?? '')?.[1] ?? null;
}

/** Whether a text, exactly as typed, is an address on YouTube's site or a short link. */
export function isYoutubeUrl(text: string, { site, shortLinks }: YoutubeHosts): boolean {
  const hosts = `${hostPattern(site)}|${hostPattern(shortLinks)}`;
  return new RegExp(String.raw`^(https?://)?(www\.)?(${hosts})/.+$`).test(text);
}

/** Matches an origin's host, with any subdomain in place of "www". */
function hostPattern(origin: string): string {
  const host = origin.replace(/^https?:\/\/(www\.)?/, '');
  return host.replace(/\W/g, String.raw`\$&`);
}

export function youtubeWatchUrl(videoId: string, { site }: YoutubeHosts): string {
  return `${site}/watch?v=${encodeId(videoId)}`;
}

export function youtubePlayerUrl(videoId: string, { site }: YoutubeHosts): string {
  return `${site}/embed/${encodeId(videoId)}`;
}

/** The URL of a video's thumbnail. */
export function youtubeImage(
  videoId: string,
  { thumbnails }: YoutubeHosts,
  size: 'hqdefault' | 'maxresdefault' = 'hqdefault',
): string {
  return `${thumbnails}/vi/${encodeId(videoId)}/${size}.jpg`;
}

/** An id from a guide file may hold half a surrogate pair, on which `encodeURIComponent` throws. */
function encodeId(videoId: string): string {
  return encodeURIComponent(videoId.replaceAll(/\p{Surrogate}/gu, ''));
}
