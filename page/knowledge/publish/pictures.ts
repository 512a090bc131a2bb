import { messageOf } from '#model/errors';
import type { StoredFile } from '#page/outside/cloud/knowledge/files';

/** Only inside a tag: a description may quote such markup as text. */
const INLINE_SOURCE = /<\w[^<>]*?\ssrc="(data:image\/[^",]*;base64,[^"]*)"/g;
const QUOTED_DATA_URL = /"(data:image\/[^"]*)"/g;

export interface PublicHtml {
  readonly htmlContent: string;
  /** The stored pictures plus the HTML in UTF-8. */
  readonly sizeInBytes: number;
}

/** Uploads each distinct inline picture once, in order, and points the HTML at the stored files. */
export async function withPublicPictures(
  html: string,
  upload: (dataUrl: string) => Promise<StoredFile>,
): Promise<PublicHtml> {
  const urls = new Map<string, string>();
  let pictureBytes = 0;
  for (const [, dataUrl = ''] of html.matchAll(INLINE_SOURCE)) {
    if (urls.has(dataUrl)) continue;
    const { url, size } = await upload(dataUrl).catch((cause: unknown) => {
      const message = `Failed to upload an image during publication. ${messageOf(cause)}`;
      throw new Error(message, { cause });
    });
    urls.set(dataUrl, url);
    pictureBytes += size;
  }
  const htmlContent = html.replaceAll(
    QUOTED_DATA_URL,
    (_quoted, dataUrl: string) => `"${urls.get(dataUrl) ?? dataUrl}"`,
  );
  return { htmlContent, sizeInBytes: pictureBytes + new TextEncoder().encode(htmlContent).length };
}
