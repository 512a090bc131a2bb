import { WorkerPool } from '#page/drawing/pool/worker-pool';
import { encodeBlob } from './encode-blob';

/** A picture or a file: a Blob, a data URL or bare Base64. */
export type Attachment = Blob | string;

/** Encoding a larger one would hold up the page. */
const smallSize = 2 ** 20;

const pool = new WorkerPool<{ encodeBlob: typeof encodeBlob }>(
  () => new Worker(new URL('./base64.worker.ts', import.meta.url), { type: 'module' }),
  { size: 1, idleTimeoutMs: 10_000, canGetStuck: true },
);

/** The service takes attachments as bare Base64. */
export async function toBase64(attachment: Attachment): Promise<string> {
  if (typeof attachment === 'string') return attachment.slice(attachment.indexOf(',') + 1);
  return attachment.size > smallSize ? pool.run('encodeBlob', attachment) : encodeBlob(attachment);
}
