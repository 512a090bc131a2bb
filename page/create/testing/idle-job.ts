import type { Job } from '#page/hub/jobs/run-job';

/** A job that shows nothing and is never cancelled. */
export const idleJob: Job = {
  id: 'job',
  userId: 'anna',
  signal: new AbortController().signal,
  report: () => undefined,
  notify: () => undefined,
  show: () => undefined,
  commit: () => undefined,
};
