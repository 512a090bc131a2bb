import type { TaskRequest, TaskResponse, TaskTable } from './protocol';

/** The worker's side of a `WorkerPool`: call it once, in the worker's script. */
export function serveTasks(tasks: TaskTable): void {
  addEventListener('message', async ({ data: { name, input } }: MessageEvent<TaskRequest>) => {
    try {
      const task = tasks[name];
      if (!task) throw new Error(`The worker has no task "${name}".`);
      // The pool's types have checked the input against this task.
      postMessage({ result: await task(input as never) } satisfies TaskResponse);
    } catch (error) {
      postMessage({ error } satisfies TaskResponse);
    }
  });
}
