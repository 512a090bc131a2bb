/*
 * Runs `WorkerPool` with real workers and watches it from outside: by what each promise settles
 * to, and by how often a worker is created or terminated. Most pools have a single worker, so that
 * a task which fails, hangs or is aborted stands in the way of the next one.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { sampleTasks } from '../testing/sample.worker';
import { endStuckTasks, type PoolOptions, WorkerPool } from './worker-pool';

function samplePool(size: number, options: Partial<PoolOptions> = {}) {
  const terminated = vi.fn();
  const create = vi.fn(() => {
    const worker = new Worker(new URL('../testing/sample.worker.ts', import.meta.url), {
      type: 'module',
    });
    // Bound before the method is replaced: the replacement would otherwise call itself, and the
    // native method needs the worker as `this`.
    const terminate = worker.terminate.bind(worker);
    worker.terminate = () => {
      terminate();
      terminated();
    };
    return worker;
  });
  return {
    pool: new WorkerPool<typeof sampleTasks>(create, { size, idleTimeoutMs: 5000, ...options }),
    create,
    terminated,
  };
}

test('many tasks share a few workers, and each gets its own result', async () => {
  const { pool, create } = samplePool(2);
  const results = await Promise.all([1, 2, 3, 4, 5].map((value) => pool.run('double', value)));
  expect(results).toEqual([2, 4, 6, 8, 10]);
  expect(create).toHaveBeenCalledTimes(2);
});

test('a failing task, a crashing worker and an input that cannot be sent reject alone', async () => {
  const { pool } = samplePool(1);
  const results = await Promise.allSettled([
    pool.run('fail', 'no luck'),
    pool.run('crash', 'out of order'),
    pool.run('double', (() => 1) as never),
    pool.run('double', 4),
  ]);
  // The crash costs the worker, so a new one is started. The function fails in `postMessage`,
  // before it occupies that worker, which then takes the last task.
  expect(results).toMatchObject([
    { reason: { message: 'no luck' } },
    { reason: { message: expect.stringContaining('out of order') } },
    { reason: { name: 'DataCloneError' } },
    { value: 8 },
  ]);
});

test('aborting stops running and waiting tasks, and no others', async () => {
  const { pool, create } = samplePool(1);
  const controller = new AbortController();
  const aborted = [1, 2, 3].map(() => pool.run('hang', undefined, controller.signal));
  const other = pool.run('double', 4);
  controller.abort('stop');
  aborted.push(pool.run('hang', undefined, controller.signal));
  expect(await Promise.allSettled(aborted)).toEqual(
    aborted.map(() => ({ status: 'rejected', reason: 'stop' })),
  );
  expect(await other).toBe(8);
  // One worker for the first task and one for `other`. If each abort started the next task at
  // once, the two waiting ones would get workers too, making four.
  expect(create).toHaveBeenCalledTimes(2);
});

test('a quick task that never ends holds up the others only until pictures are known to be unreadable', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const [quick, slow] = [true, false].map((canGetStuck) => samplePool(1, { canGetStuck }).pool);
  const stuck = quick?.run('hang', undefined).catch((reason: unknown) => reason);
  const waiting = quick?.run('double', 4);
  const ended = vi.fn();
  void slow?.run('hang', undefined).finally(ended);
  // Called after the tasks have begun, since the reason is looked up only when a task's time is
  // over. It is shared by all pools.
  endStuckTasks(() => 'full disk');
  // The stuck task is cancelled at 10,000 ms. The extra millisecond lets the delayed `#dispatch`
  // run, which starts a new worker for the waiting task.
  await vi.advanceTimersByTimeAsync(10_001);
  expect([await stuck, await waiting]).toEqual(['full disk', 8]);
  expect(ended).not.toHaveBeenCalled();
});

test('an idle worker is terminated; its results outlive it, and a new one takes the next task', async () => {
  const { pool, terminated } = samplePool(1, { idleTimeoutMs: 0 });
  const blob = await pool.run('wrap', 'abc');
  // The Blob must be read after this, or its text would not show that it outlives the worker.
  await expect.poll(() => terminated).toHaveBeenCalledOnce();
  expect(await blob.text()).toHaveLength(3_000_000);
  expect(await pool.run('double', 1)).toBe(2);
});
