/*
 * Serves sample tasks from a worker, one for each way a task can go: a plain result, a large blob,
 * a rejection, no answer at all, and an uncaught error without an answer.
 */
import { serveTasks } from '../pool/serve-tasks';

export const sampleTasks = {
  double: (value: number) => value * 2,
  wrap: (text: string) => new Blob([text.repeat(1_000_000)]),
  fail: (message: string) => Promise.reject(new Error(message)),
  hang: () => new Promise<never>(() => {}),
  crash: (message: string) => new Promise<never>(() => reportError(new Error(message))),
};

serveTasks(sampleTasks);
