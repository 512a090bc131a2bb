/** A multiple of three bytes, so that the base64 texts of chunks can be joined. */
const chunkSize = 12 * 2 ** 20;

/** The bytes of a file of any size, piece by piece. */
export async function* chunksOf(blob: Blob): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  for (let at = 0; at < blob.size; at += chunkSize) {
    // Chromium may end a page that slices a stored Blob right after the start.
    const chunk = blob.size > chunkSize ? blob.slice(at, at + chunkSize) : blob;
    yield new Uint8Array(await chunk.arrayBuffer());
  }
}

/** The text of a file of any size, piece by piece. */
export async function* textsOf(blob: Blob): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  for await (const bytes of chunksOf(blob)) yield decoder.decode(bytes, { stream: true });
  yield decoder.decode();
}
