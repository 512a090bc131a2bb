const LONG_LINK = String.raw`youtube\.com(?:/[^/]+/.+/|/(?:v|e|embed)/|.*[?&]v=)`;
const SHORT_LINK = String.raw`youtu\.be/`;
const VIDEO_ID = String.raw`[^"&?/\s]{11}`;
const LINK = new RegExp(`(?:${LONG_LINK}|${SHORT_LINK})(${VIDEO_ID})`);

/** The video id in a YouTube link. It may hold any sign: escape it for markup and addresses. */
export function extractYoutubeVideoId(url: string | null | undefined): string | null {
  return LINK.exec(url ?? '')?.[1] ?? null;
}
