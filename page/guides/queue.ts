/**
 * Puts the work on each guide in the order of the calls. Work on all guides waits for every queue, and what is
 * asked for later waits for it.
 */
export function guideQueue() {
  let all: Promise<void> = Promise.resolve();
  let last = new Map<string, Promise<void>>();

  return {
    one<T>(id: string, work: () => Promise<T>): Promise<T> {
      const queues = last;
      const answer = (queues.get(id) ?? all).then(work);
      const end = answer.then(ignore, ignore);
      queues.set(id, end);
      void end.then(() => queues.get(id) === end && queues.delete(id));
      return answer;
    },
    every<T>(work: () => Promise<T>): Promise<T> {
      const answer = Promise.all([all, ...last.values()]).then(work);
      all = answer.then(ignore, ignore);
      last = new Map();
      return answer;
    },
  };
}

function ignore() {}
