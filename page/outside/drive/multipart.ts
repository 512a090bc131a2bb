/**
 * Builds a multipart/form-data body by hand: the metadata as JSON, then the content, all copied
 * into one byte array. The returned `type` names the random boundary between the parts, so it must
 * be sent as the Content-Type of that same body.
 */
interface Metadata {
  readonly name: string;
  readonly mimeType: string;
}

/** The form of an upload, in one piece: only that can cross the bridge. */
export function multipartBody(metadata: Metadata, content: readonly Uint8Array[]) {
  const boundary = crypto.randomUUID();
  // A quote or line break would end the header value early; `a"b` becomes `a%22b`.
  const fileName = (metadata.name || 'untitled').replaceAll(/["\r\n]/g, encodeURIComponent);
  const head = [
    `--${boundary}`,
    'Content-Disposition: form-data; name="metadata"',
    'Content-Type: application/json',
    '',
    JSON.stringify(metadata),
    `--${boundary}`,
    `Content-Disposition: form-data; name="file"; filename="${fileName}"`,
    `Content-Type: ${metadata.mimeType}`,
    '',
    '',
  ].join('\r\n');
  const encoder = new TextEncoder();
  const pieces = [encoder.encode(head), ...content, encoder.encode(`\r\n--${boundary}--\r\n`)];

  const body = new Uint8Array(pieces.reduce((size, piece) => size + piece.length, 0));
  let offset = 0;
  for (const piece of pieces) {
    body.set(piece, offset);
    offset += piece.length;
  }
  return { type: `multipart/form-data; boundary=${boundary}`, body };
}
