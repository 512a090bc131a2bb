import { explainMediaFailure } from './media-failure';

/**
 * Keeps a long request of a media job open while `work` runs, and cancels it afterwards. If the request fails, it aborts the work,
 * and its reason is thrown: it says more than the failure of the work.
 */
export async function whileOpen<Result>(
  open: (signal: AbortSignal) => Promise<void>,
  cancel: AbortSignal | undefined,
  work: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const lifetime = new AbortController();
  const signal = cancel ? AbortSignal.any([cancel, lifetime.signal]) : lifetime.signal;
  open(signal).catch((error: unknown) => lifetime.abort(error));
  try {
    return await work(signal);
  } catch (error) {
    throw explainMediaFailure(signal.aborted ? signal.reason : error);
  } finally {
    lifetime.abort();
  }
}
