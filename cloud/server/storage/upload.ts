/*
 * Splits the body of an upload into its declared media type and its raw bytes. Each forward search
 * starts where the last one ended, and a missing marker ends the work with the same error as bad
 * metadata.
 */
import { parseJson } from '../http';
import { ServiceError } from '../service-error';

export interface Upload {
  readonly contentType: string;
  readonly content: Buffer;
}

const endOfHeaders = '\r\n\r\n';
const mediaType = /^[\w.+-]+\/[\w.+-]+$/;

/** Reads a multipart upload: a part with the metadata as JSON, then a part with the bytes. */
export function readUpload(requestType: string | undefined, body: Buffer): Upload {
  const boundary = /^multipart\/related; *boundary=(.+)$/.exec(requestType ?? '')?.[1];
  if (!boundary) throw new ServiceError('UNIMPLEMENTED', 'Only multipart uploads are served.');
  const delimiter = `\r\n--${boundary}`;
  const metadataStart = found(body.indexOf(endOfHeaders)) + endOfHeaders.length;
  const metadataEnd = found(body.indexOf(delimiter, metadataStart));
  const contentStart = found(body.indexOf(endOfHeaders, metadataEnd)) + endOfHeaders.length;
  // Searching from the end keeps bytes in the content that look like a delimiter.
  const contentEnd = body.lastIndexOf(`${delimiter}--`);
  const metadata = parseJson(body.toString('utf8', metadataStart, metadataEnd));
  const { contentType } = (metadata ?? {}) as { contentType?: unknown };
  // Equal positions are an empty file. A missing closing delimiter gives -1, which is below any
  // start.
  if (contentEnd < contentStart || typeof contentType !== 'string' || !mediaType.test(contentType))
    throw malformed();
  return { contentType, content: body.subarray(contentStart, contentEnd) };
}

function found(index: number): number {
  if (index < 0) throw malformed();
  return index;
}

function malformed(): ServiceError {
  return new ServiceError('INVALID_ARGUMENT', 'The upload is malformed.');
}
