/**
 * Data URLs are made and read only where pictures leave or enter the program as text: guide files, requests to
 * the AI service, exported pages.
 */

/** The data URL of a picture; the empty text for an empty one. */
export async function dataUrlOf(picture: Blob): Promise<string> {
  if (!picture.size) return '';
  const bytes = new Uint8Array(await picture.arrayBuffer());
  return `data:${picture.type};base64,${bytes.toBase64()}`;
}

/** The picture in a data URL; an empty one when the text is none. */
export function pictureOf(dataUrl: string): Blob {
  const [, head = '', body = ''] = /^data:([^,]*),(.*)$/s.exec(dataUrl) ?? [];
  const [type] = head.split(';');
  try {
    const bytes = head.endsWith(';base64')
      ? Uint8Array.fromBase64(body)
      : new TextEncoder().encode(decodeURIComponent(body));
    return new Blob([bytes], { type });
  } catch (error) {
    console.error('A picture cannot be decoded', error);
    return new Blob([]);
  }
}
