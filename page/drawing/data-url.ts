/** Decodes a data URL. Returns an empty Blob if the text is not one. */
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

/** A Blob as a data URL; one without a type is "application/octet-stream". */
export function dataUrlOf(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener('load', () => resolve(reader.result as string));
    reader.addEventListener('error', () => reject(reader.error));
    reader.readAsDataURL(blob);
  });
}
