import { chunksOf } from './chunks';

/** Thrown when a picture or video cannot be read during serialization. */
export class UnreadableBlob extends Error {
  constructor(
    readonly blob: Blob,
    cause: unknown,
  ) {
    super('A picture or video cannot be read', { cause });
  }
}

/**
 * Serializes a value to JSON in chunks, avoiding the string length limit. Blobs become data URLs.
 */
export async function* jsonPieces(value: unknown, indent?: number): AsyncGenerator<string> {
  const placeholder: string = crypto.randomUUID();
  const blobs: Blob[] = [];
  const markBlobs = (_key: string, part: unknown) => {
    if (!(part instanceof Blob)) return part;
    blobs.push(part);
    return placeholder;
  };
  const texts = JSON.stringify(value, markBlobs, indent).split(placeholder);
  for (const [i, text] of texts.entries()) {
    yield text;
    const blob = blobs[i];
    if (blob) yield* dataUrlPieces(blob);
  }
}

/** Drops parameters such as "codecs=vp8,opus": parsers end the header at the first comma. */
async function* dataUrlPieces(blob: Blob): AsyncGenerator<string> {
  const [type = ''] = blob.type.split(';');
  yield `data:${JSON.stringify(type).slice(1, -1)};base64,`;
  try {
    for await (const bytes of chunksOf(blob)) yield bytes.toBase64();
  } catch (cause) {
    throw new UnreadableBlob(blob, cause);
  }
}
