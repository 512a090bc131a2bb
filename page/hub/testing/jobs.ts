import { type Job, type JobSpec, runJob } from '../jobs/run-job';

/** Starts a job that runs until the test finishes it or makes it fail. It ignores its signal. */
export function startTestJob(title: string, spec: Partial<JobSpec<string>> = {}) {
  let work: { job: Job; resolve(result: string): void; reject(cause: unknown): void } | undefined;
  const outcome = runJob<string>({
    title,
    display: { kind: 'bell' },
    run: (job) => new Promise((resolve, reject) => (work = { job, resolve, reject })),
    completed: (result) => ({ title: `${title}: ${result}` }),
    failed: () => ({ title: `${title}: failed` }),
    ...spec,
  });
  if (!work) throw new Error('The job did not start.');
  const { job, resolve, reject } = work;
  return {
    ...job,
    finish(result = 'done') {
      resolve(result);
      return outcome;
    },
    fail(cause: unknown = new Error('Broken')) {
      reject(cause);
      return outcome;
    },
  };
}
