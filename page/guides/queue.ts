/**
 * Runs the work on each guide in call order. Work on all guides (`every`) waits for every queue, and later work waits
 * for it.
 */
export function guideQueue() {
  let all: Promise<void> = Promise.resolve();
  let last = new Map<string, Promise<void>>();

  return {
    one<T>(id: string, work: () => Promise<T>): Promise<T> {
      const queues = last;
      const result = (queues.get(id) ?? all).then(work);
      const end = result.then(ignore, ignore);
      queues.set(id, end);
      void end.then(() => queues.get(id) === end && queues.delete(id));
      return result;
    },
    every<T>(work: () => Promise<T>): Promise<T> {
      const result = Promise.all([all, ...last.values()]).then(work);
      all = result.then(ignore, ignore);
      last = new Map();
      return result;
    },
  };
}

function ignore() {}
