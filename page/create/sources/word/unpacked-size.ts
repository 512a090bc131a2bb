import JSZip from 'jszip';

/** The package's types lack this documented method. */
interface StreamedPart {
  internalStream(type: 'uint8array'): JSZip.JSZipStreamHelper<Uint8Array>;
}

/** Blanks and byte order marks: what may precede the first tag. */
const blankBytes = new Set([0, 9, 10, 13, 32, 0xbb, 0xbf, 0xef, 0xfe, 0xff]);
const TAG_START = 60;

export interface XmlSize {
  readonly bytes: number;
  /** Start and end tags. */
  readonly tags: number;
}

/**
 * Whether the XML parts of a document are larger than that together. They are unpacked to find out, since the sizes
 * that the file states can be false. So can the names: a picture is told by its content.
 */
export async function hasMoreXmlThan(limit: XmlSize, file: ArrayBuffer): Promise<boolean> {
  const { files } = await JSZip.loadAsync(file);
  const size = { bytes: 0, tags: 0 };
  const isTooLarge = () => size.bytes > limit.bytes || size.tags > limit.tags;
  for (const part of Object.values(files)) {
    await forEachChunk(part as JSZip.JSZipObject & StreamedPart, (chunk, isFirst) => {
      if (isFirst && !startsLikeXml(chunk)) return 'stop';
      size.bytes += chunk.length;
      for (const byte of chunk) if (byte === TAG_START) size.tags++;
      return isTooLarge() ? 'stop' : 'go on';
    });
    if (isTooLarge()) return true;
  }
  return false;
}

function forEachChunk(
  part: StreamedPart,
  read: (chunk: Uint8Array, isFirst: boolean) => 'go on' | 'stop',
): Promise<void> {
  return new Promise((resolve, reject) => {
    const stream = part.internalStream('uint8array');
    let isFirst = true;
    let isStopped = false;
    stream
      .on('data', (chunk) => {
        // A paused stream still delivers what it has unpacked.
        if (isStopped) return;
        isStopped = read(chunk, isFirst) === 'stop';
        isFirst = false;
        if (!isStopped) return;
        stream.pause();
        resolve();
      })
      .on('end', () => resolve())
      .on('error', reject)
      .resume();
  });
}

function startsLikeXml(bytes: Uint8Array): boolean {
  const first = bytes.find((byte) => !blankBytes.has(byte));
  return first === undefined || first === TAG_START;
}
