/** A multiple of three bytes, so that the base64 texts of chunks can be joined. */
const chunkSize = 12 * 2 ** 20;

/** Yields the bytes of a file of any size in chunks. Reads a stream: a stored Blob must not be sliced. */
export async function* chunksOf(blob: Blob): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  const reader = blob.stream().getReader();
  let unread = new Uint8Array();
  try {
    for (let offset = 0; offset < blob.size; offset += chunkSize) {
      const chunk = new Uint8Array(Math.min(chunkSize, blob.size - offset));
      for (let filled = 0; filled < chunk.length;) {
        if (!unread.length) unread = await readBytes(reader);
        const part = unread.subarray(0, chunk.length - filled);
        chunk.set(part, filled);
        filled += part.length;
        unread = unread.subarray(part.length);
      }
      yield chunk;
    }
  } finally {
    // The caller may stop early.
    await reader.cancel();
  }
}

async function readBytes(reader: ReadableStreamDefaultReader<Uint8Array<ArrayBuffer>>) {
  const { value, done } = await reader.read();
  if (done) throw new Error('The file is shorter than its size says.');
  return value;
}

/** Yields the text of a Blob in chunks. */
export async function* textsOf(blob: Blob): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  for await (const bytes of chunksOf(blob)) yield decoder.decode(bytes, { stream: true });
  yield decoder.decode();
}
