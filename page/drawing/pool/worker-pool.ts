import type { TaskInput, TaskRequest, TaskResponse, TaskResult, TaskTable } from './protocol';

export interface PoolOptions {
  /** The most workers, and so the most tasks that run at once. */
  readonly size: number;
  /** A worker without work for this long is terminated, which frees its memory. */
  readonly idleTimeoutMs: number;
  /** Its tasks read stored pictures, and are quick: see `endStuckTasks`. */
  readonly canGetStuck?: boolean;
}

/** Far longer than a quick task takes on a busy machine. */
const stuckAfterMs = 10_000;
let stuckReason: (() => unknown) | undefined;

/**
 * Call it when stored pictures may have become unreadable. Reading one never ends, and would hold up its worker and
 * all that wait for it. From now on, quick tasks that take too long fail with this reason, also those that have begun.
 */
export function endStuckTasks(reason: () => unknown): void {
  stuckReason = reason;
}

interface Job {
  readonly request: TaskRequest;
  readonly settle: (response: TaskResponse) => void;
}

interface Slot {
  readonly worker: Worker;
  job?: Job;
  idleTimer?: ReturnType<typeof setTimeout>;
}

/** Runs tasks in workers that it starts on demand: one task per worker, the others wait in order. */
export class WorkerPool<Tasks extends TaskTable> {
  readonly #createWorker: () => Worker;
  readonly #options: PoolOptions;
  readonly #slots = new Set<Slot>();
  readonly #queue = new Set<Job>();

  /** The script of the worker calls `serveTasks` with the table `Tasks`. */
  constructor(createWorker: () => Worker, options: PoolOptions) {
    this.#createWorker = createWorker;
    this.#options = options;
  }

  /** Aborting rejects at once with the signal's reason, and stops the task where it has begun. */
  run<Name extends keyof Tasks & string>(
    name: Name,
    input: TaskInput<Tasks[Name]>,
    signal?: AbortSignal,
  ): Promise<TaskResult<Tasks[Name]>> {
    return new Promise((resolve, reject) => {
      signal?.throwIfAborted();
      const abort = () => this.#cancel(job, signal?.reason);
      const job: Job = {
        request: { name, input },
        settle: (response) => {
          signal?.removeEventListener('abort', abort);
          if ('error' in response) reject(response.error);
          else resolve(response.result as TaskResult<Tasks[Name]>);
        },
      };
      signal?.addEventListener('abort', abort);
      this.#queue.add(job);
      this.#dispatch();
    });
  }

  #dispatch(): void {
    for (const job of this.#queue) {
      const idle = [...this.#slots].find((slot) => !slot.job);
      if (!idle && this.#slots.size >= this.#options.size) return;
      this.#queue.delete(job);
      try {
        const slot = idle ?? this.#addWorker();
        slot.worker.postMessage(job.request, []);
        clearTimeout(slot.idleTimer);
        slot.job = job;
        if (this.#options.canGetStuck) setTimeout(() => this.#endIfStuck(job), stuckAfterMs);
      } catch (error) {
        job.settle({ error });
      }
    }
  }

  #addWorker(): Slot {
    const slot: Slot = { worker: this.#createWorker() };
    const fail = (reason: string) => {
      this.#removeWorker(slot);
      slot.job?.settle({ error: new Error(`A worker failed: ${reason}`) });
      this.#dispatch();
    };
    slot.worker.addEventListener('message', ({ data }: MessageEvent<TaskResponse>) => {
      slot.job?.settle(data);
      this.#markIdle(slot);
      this.#dispatch();
    });
    slot.worker.addEventListener('error', (event) => {
      event.preventDefault();
      fail(event.message || 'its script could not be loaded.');
    });
    slot.worker.addEventListener('messageerror', () => fail('its result could not be read.'));
    this.#slots.add(slot);
    this.#markIdle(slot);
    return slot;
  }

  #markIdle(slot: Slot): void {
    slot.job = undefined;
    slot.idleTimer = setTimeout(() => this.#removeWorker(slot), this.#options.idleTimeoutMs);
  }

  #removeWorker(slot: Slot): void {
    clearTimeout(slot.idleTimer);
    slot.worker.terminate();
    this.#slots.delete(slot);
  }

  #endIfStuck(job: Job): void {
    const isRunning = [...this.#slots].some((slot) => slot.job === job);
    if (isRunning && stuckReason) this.#cancel(job, stuckReason());
  }

  #cancel(job: Job, reason: unknown): void {
    this.#queue.delete(job);
    const running = [...this.#slots].find((slot) => slot.job === job);
    if (running) this.#removeWorker(running);
    job.settle({ error: reason });
    // Waiting jobs often share the signal, and must hear of it before a worker is started for them.
    setTimeout(() => this.#dispatch());
  }
}
