import { clamp } from '#model/clamp';
import { isSvg, rasterizeSvg } from '../decode';
import type { pictureTasks } from '../tasks';
import type { TaskInput, TaskResult } from './protocol';
import { WorkerPool } from './worker-pool';

type PictureTasks = typeof pictureTasks;

/** Each worker may hold a few decoded 4K pictures of 33 MB. */
const MAX_WORKERS = 4;
const IDLE_TIMEOUT_MS = 10_000;

let pool: WorkerPool<PictureTasks> | undefined;

function createPool(): WorkerPool<PictureTasks> {
  // One core is left to the page.
  const size = clamp(navigator.hardwareConcurrency - 1, 1, MAX_WORKERS);
  return new WorkerPool(
    () => new Worker(new URL('../tasks/pictures.worker.ts', import.meta.url), { type: 'module' }),
    { size, idleTimeoutMs: IDLE_TIMEOUT_MS, canGetStuck: true },
  );
}

/**
 * Runs a task of `pictureTasks` in a worker. Start as many as you like: a few run at a time. SVG pictures,
 * wherever they stand in the input, reach the task as PNG.
 */
export async function runPictureTask<Name extends keyof PictureTasks>(
  name: Name,
  input: TaskInput<PictureTasks[Name]>,
  signal?: AbortSignal,
): Promise<TaskResult<PictureTasks[Name]>> {
  const decodable = (await rasterizeSvgsIn(input)) as typeof input;
  pool ??= createPool();
  return pool.run(name, decodable, signal);
}

async function rasterizeSvgsIn(value: unknown): Promise<unknown> {
  if (isSvg(value)) return rasterizeSvg(value);
  if (!isContainer(value) || !containsSvg(value)) return value;
  if (Array.isArray(value)) return Promise.all(value.map(rasterizeSvgsIn));
  const entries = Object.entries(value).map(async ([key, item]) => [
    key,
    await rasterizeSvgsIn(item),
  ]);
  return Object.fromEntries(await Promise.all(entries));
}

function containsSvg(value: unknown): boolean {
  return isSvg(value) || (isContainer(value) && Object.values(value).some(containsSvg));
}

function isContainer(value: unknown): value is object {
  if (typeof value !== 'object' || value === null) return false;
  return Array.isArray(value) || Object.getPrototypeOf(value) === Object.prototype;
}
