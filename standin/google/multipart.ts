/*
 * Splits the body of an upload request into a metadata object and a media part. The boundary is
 * taken from the content type header, and a streaming parser then collects the parts in memory.
 * Exactly two parts are accepted, JSON first, and other input ends in an `ApiError` with status
 * 400.
 */
import { buffer } from 'node:stream/consumers';
import { Dicer } from '@fastify/busboy';
import { entriesOf, membersOf, stringOr, tryParseJson } from '#model/json';
import { ApiError, type Received } from './http';

interface Part {
  readonly type: string;
  readonly content: Buffer;
}

/** Reads an upload of the type "multipart": JSON metadata, then the media. */
export async function readUpload({ url, headers, body }: Received) {
  const type = headers['content-type'] ?? '';
  const boundary = type.match(/^multipart\/(?:related|form-data); *boundary="?([^";]+)/)?.[1];
  if (url.searchParams.get('uploadType') !== 'multipart' || !boundary)
    throw new ApiError(400, 'Unsupported upload type.');
  // A parser failure becomes an empty list, so it gets the same 400 as a wrong number of parts.
  const [first, media, ...others] = await splitParts(body, boundary).catch(() => []);
  if (!first || !media || others.length) throw new ApiError(400, 'Malformed multipart body.');
  const metadata = tryParseJson(first.content.toString());
  if (!first.type.startsWith('application/json') || !metadata)
    throw new ApiError(400, 'Parse Error');
  return { metadata: membersOf(metadata), media };
}

function splitParts(body: Buffer, boundary: string): Promise<Part[]> {
  return new Promise((resolve, reject) => {
    const parts: Promise<Part>[] = [];
    const parser = new Dicer({ boundary });
    parser.on('part', (part) => {
      let type = '';
      part.on('header', (header) => {
        type = stringOr(entriesOf(membersOf(header)['content-type'])[0], '');
      });
      const read = buffer(part).then((content) => ({ type, content }));
      // `Promise.all` sees the parts only after "finish", so a read that fails earlier must reject
      // here.
      read.catch(reject);
      parts.push(read);
    });
    parser.on('error', reject);
    parser.on('finish', () => resolve(Promise.all(parts)));
    parser.end(body);
  });
}
