import JSZip from 'jszip';

/** The package's types lack this documented method. */
interface StreamedPart {
  internalStream(type: 'uint8array'): JSZip.JSZipStreamHelper<Uint8Array>;
}

/** Blanks and byte order marks: what may precede the first tag. */
const blankBytes = new Set([0, 9, 10, 13, 32, 0xbb, 0xbf, 0xef, 0xfe, 0xff]);
const TAG_START = 60;

/**
 * Whether the XML parts of a document take more than `limit` bytes together. They are unpacked to find out, since the
 * sizes that the file states can be false. So can the names: a picture is told by its content.
 */
export async function hasMoreXmlThan(limit: number, file: ArrayBuffer): Promise<boolean> {
  const { files } = await JSZip.loadAsync(file);
  let total = 0;
  for (const part of Object.values(files)) {
    total += await xmlLength(part as JSZip.JSZipObject & StreamedPart, limit - total);
    if (total > limit) return true;
  }
  return false;
}

/** Stops counting beyond the limit. */
function xmlLength(part: StreamedPart, limit: number): Promise<number> {
  return new Promise((resolve, reject) => {
    const stream = part.internalStream('uint8array');
    let length = 0;
    stream
      .on('data', (chunk) => {
        const isPicture = length === 0 && !startsLikeXml(chunk);
        length += chunk.length;
        if (!isPicture && length <= limit) return;
        stream.pause();
        resolve(isPicture ? 0 : length);
      })
      .on('end', () => resolve(length))
      .on('error', reject)
      .resume();
  });
}

function startsLikeXml(bytes: Uint8Array): boolean {
  const first = bytes.find((byte) => !blankBytes.has(byte));
  return first === undefined || first === TAG_START;
}
