import { chunksOf } from './chunks';

/** A picture or video that could not be read to its end while it was written. */
export class UnreadableBlob extends Error {
  constructor(
    readonly blob: Blob,
    cause: unknown,
  ) {
    super('A picture or video cannot be read', { cause });
  }
}

/** The JSON text of a value in pieces, so that it may be of any length. Blobs in it become data URLs. */
export async function* jsonPieces(value: unknown, indent?: number): AsyncGenerator<string> {
  const mark: string = crypto.randomUUID();
  const blobs: Blob[] = [];
  const markBlobs = (_key: string, part: unknown) => {
    if (!(part instanceof Blob)) return part;
    blobs.push(part);
    return mark;
  };
  const texts = JSON.stringify(value, markBlobs, indent).split(mark);
  for (const [i, text] of texts.entries()) {
    yield text;
    const blob = blobs[i];
    if (blob) yield* dataUrlPieces(blob);
  }
}

/** Parameters such as "codecs=vp8,opus" are left out: readers take the first comma for the end of the head. */
async function* dataUrlPieces(blob: Blob): AsyncGenerator<string> {
  const [type = ''] = blob.type.split(';');
  yield `data:${JSON.stringify(type).slice(1, -1)};base64,`;
  try {
    for await (const bytes of chunksOf(blob)) yield bytes.toBase64();
  } catch (cause) {
    throw new UnreadableBlob(blob, cause);
  }
}
