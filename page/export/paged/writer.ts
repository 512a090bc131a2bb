import { WorkerPool } from '#page/drawing/pool/worker-pool';
import type { DocumentEnding } from '#model/document-files';
import type { ExportedDocument } from '../contract';
import { documentFileName } from '../file-names';

/** Writes files off the page's thread. The worker serves one task, `write`, which turns content into a Blob. */
export function documentWriter<Content extends { readonly title: string }>(
  ending: DocumentEnding,
  createWorker: () => Worker,
): (content: Content) => Promise<ExportedDocument> {
  const pool = new WorkerPool<{ write(content: object): Promise<Blob> }>(createWorker, {
    size: 2,
    idleTimeoutMs: 10_000,
  });
  return async (content) => ({
    blob: await pool.run('write', content),
    fileName: documentFileName(content.title, ending),
  });
}
