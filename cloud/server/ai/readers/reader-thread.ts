import { Worker } from 'node:worker_threads';
import type { ReaderReply, ReaderTask, Readers } from './reader.worker';

/** Long enough to span the chunks of one recording. */
const IDLE_TIMEOUT_MS = 20_000;

interface Pending {
  readonly resolve: (result: never) => void;
  readonly reject: (error: unknown) => void;
}

/** A worker thread that starts on first use, and ends when idle to free its memory. */
export class ReaderThread {
  private worker: Worker | undefined;
  private idleTimer: NodeJS.Timeout | undefined;
  private readonly pending = new Map<number, Pending>();
  private nextId = 0;

  constructor(private readonly script: string) {}

  async run<Name extends keyof Readers>(
    reader: Name,
    input: Parameters<Readers[Name]>[0],
    signal: AbortSignal,
  ): Promise<Awaited<ReturnType<Readers[Name]>>> {
    signal.throwIfAborted();
    clearTimeout(this.idleTimer);
    const id = this.nextId++;
    const abort = () => this.pending.get(id)?.reject(signal.reason);
    signal.addEventListener('abort', abort);
    try {
      return await new Promise<never>((resolve, reject) => {
        this.pending.set(id, { resolve, reject });
        this.worker ??= this.start();
        // oxlint-disable-next-line unicorn/require-post-message-target-origin -- a thread has no origin
        this.worker.postMessage({ id, reader, input } satisfies ReaderTask);
      });
    } finally {
      signal.removeEventListener('abort', abort);
      this.pending.delete(id);
      if (this.pending.size === 0) {
        // An abandoned task may still be running, and only ending the thread stops it.
        if (signal.aborted) void this.stop();
        else this.idleTimer = setTimeout(() => void this.stop(), IDLE_TIMEOUT_MS).unref();
      }
    }
  }

  /** Ends the thread and fails its tasks. The next task starts a new one. */
  async stop(reason: unknown = new Error('The reader was stopped.')): Promise<void> {
    const { worker } = this;
    this.worker = undefined;
    clearTimeout(this.idleTimer);
    for (const { reject } of this.pending.values()) reject(reason);
    await worker?.terminate();
  }

  private start(): Worker {
    const worker = new Worker(this.script);
    const onCrash = (error: Error) => {
      if (this.worker === worker) void this.stop(error);
    };
    worker.on('error', onCrash);
    worker.on('exit', (code) => onCrash(new Error(`The reader exited with code ${code}.`)));
    worker.on('message', (reply: ReaderReply) => {
      const task = this.pending.get(reply.id);
      if ('failure' in reply) task?.reject(new Error(reply.failure));
      else task?.resolve(reply.result as never);
    });
    return worker;
  }
}
