import { WorkerPool } from '#page/drawing/pool/worker-pool';
import { type SafeHtml, sanitizeHtml } from '#page/ui/text/sanitize';
import { currentTranslation } from '#page/ui/text/translation';
import type { wordTasks } from './tasks';

const IDLE_TIMEOUT_MS = 5000;

const pool = new WorkerPool<typeof wordTasks>(
  () => new Worker(new URL('./word.worker.ts', import.meta.url), { type: 'module' }),
  { size: 1, idleTimeoutMs: IDLE_TIMEOUT_MS },
);

/** Converts in a worker, which loads the converter on first use. */
export async function wordToHtml(file: Blob, signal: AbortSignal): Promise<SafeHtml> {
  const { t } = currentTranslation();
  const input = { file, missingPicture: t('notifications.docxPictureFormat') };
  const html = await pool.run('toHtml', input, signal).catch((cause: unknown) => {
    signal.throwIfAborted();
    // The converter's own messages speak of zip archives and XML.
    throw new Error(t('notifications.docxUnreadable'), { cause });
  });
  if (html === undefined) throw new Error(t('notifications.docxTooLarge'));
  return sanitizeHtml(html);
}
