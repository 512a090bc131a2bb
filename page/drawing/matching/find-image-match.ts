import type { Rect } from '#model/geometry';
import type { Match } from '#model/matching/match-template';
import { rasterizeSvg } from '../decode';
import { WorkerPool } from '../pool/worker-pool';
import type { matchPictures, matchRepeat, PictureMatch } from './match-pictures';

type Tasks = { matchPictures: typeof matchPictures; matchRepeat: typeof matchRepeat };

const TIMEOUT_SECONDS = 120;

/**
 * Finds the best place in `target` for the region `roi` of `source`, however poor. Returns undefined, and logs why,
 * if the search failed or ran out of time.
 */
export function findImageMatch(
  source: Blob,
  roi: Rect,
  target: Blob,
): Promise<PictureMatch | undefined> {
  return search(async (worker, timeout) => {
    const request = { source: await rasterizeSvg(source), roi, target: await rasterizeSvg(target) };
    return worker.run('matchPictures', request, timeout);
  });
}

/** Finds the place that looks most like `place` in the same picture, unless its centre is covered. Fails likewise. */
export function findRepeat(
  picture: Blob,
  place: Rect,
  covered: readonly Rect[],
): Promise<Match | undefined> {
  return search(async (worker, timeout) =>
    worker.run('matchRepeat', { picture: await rasterizeSvg(picture), place, covered }, timeout),
  );
}

/** Each search has a worker of its own, which ends with it. */
async function search(
  run: (worker: WorkerPool<Tasks>, timeout: AbortSignal) => Promise<PictureMatch>,
): Promise<PictureMatch | undefined> {
  const timeout = new AbortController();
  const timer = setTimeout(() => {
    timeout.abort(new Error(`Image matching worker timed out after ${TIMEOUT_SECONDS} seconds.`));
  }, TIMEOUT_SECONDS * 1000);
  const worker = new WorkerPool<Tasks>(
    () => new Worker(new URL('./matcher.worker.ts', import.meta.url), { type: 'module' }),
    { size: 1, idleTimeoutMs: 0 },
  );
  try {
    return await run(worker, timeout.signal);
  } catch (error) {
    console.error('findImageMatch failed:', error);
    return undefined;
  } finally {
    clearTimeout(timer);
  }
}
