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
