import type { Rect } from '#model/geometry';
import type { Match } from '#model/matching/match-template';
import { rasterizeSvg } from '../decode';
import { WorkerPool } from '../pool/worker-pool';
import type { matchPictures } from './match-pictures';

const TIMEOUT_SECONDS = 120;

/**
 * Finds the best place in `target` for the region `roi` of `source`, however poor. Returns undefined, and logs why,
 * if the search failed or ran out of time. Each search has a worker of its own, which ends with it.
 */
export async function findImageMatch(
  source: Blob,
  roi: Rect,
  target: Blob,
): Promise<Match | undefined> {
  const timeout = new AbortController();
  const timer = setTimeout(() => {
    timeout.abort(new Error(`Image matching worker timed out after ${TIMEOUT_SECONDS} seconds.`));
  }, TIMEOUT_SECONDS * 1000);
  const worker = new WorkerPool<{ matchPictures: typeof matchPictures }>(
    () => new Worker(new URL('./matcher.worker.ts', import.meta.url), { type: 'module' }),
    { size: 1, idleTimeoutMs: 0 },
  );
  try {
    const request = { source: await rasterizeSvg(source), roi, target: await rasterizeSvg(target) };
    return await worker.run('matchPictures', request, timeout.signal);
  } catch (error) {
    console.error('findImageMatch failed:', error);
    return undefined;
  } finally {
    clearTimeout(timer);
  }
}
