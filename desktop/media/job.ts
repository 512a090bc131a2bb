/** The runner of all media jobs: a temporary folder, and the child processes that work in it. */
import { existsSync, rmSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { messageOf } from '#model/errors';
import { log } from '../shell/log';
import { type ToolOutput, type ToolProcess, ToolStartError, startTool } from './tool-process';
import { type Tool, encoderHint } from './tools';

/** The error messages of one run of a tool. */
export interface FailureMessages {
  readonly exit: (output: ToolOutput) => string;
  readonly start: (reason: string) => string;
}

/** Log messages for the removal of a job's folder. */
export interface CleanupMessages {
  readonly done: (folder: string) => string;
  readonly failed: (folder: string, reason: string) => string;
}

export interface JobOptions {
  /** The start of the folder's name. */
  readonly prefix: string;
  readonly signal?: AbortSignal;
  readonly cleanup?: Partial<CleanupMessages>;
}

const defaultCleanup: CleanupMessages = {
  done: (folder) => `Cleaned up temp directory: ${folder}`,
  failed: (folder, reason) => `Error during cleanup of temp directory ${folder}: ${reason}`,
};

/** On Windows a file stays locked for a moment after its process has ended. */
const removal = { recursive: true, force: true, maxRetries: 3 };

const openJobs = new Set<Job>();

/** On Linux /tmp is often kept in memory, where a video of some gigabytes has no place. /var/tmp is on disk. */
export function largeFilesFolder(): string {
  const isDefault = process.platform === 'linux' && tmpdir() === '/tmp';
  return isDefault && existsSync('/var/tmp') ? '/var/tmp' : tmpdir();
}

export class Job {
  readonly folder: string;
  /** Aborted when the request is cancelled or the job is closed. */
  readonly signal: AbortSignal;
  readonly #closing = new AbortController();
  readonly #children = new Set<ToolProcess>();
  readonly #cleanup: CleanupMessages;

  /** For a job that spans several requests, and must be closed by its owner. Otherwise use `runJob`. */
  static async open(options: JobOptions): Promise<Job> {
    options.signal?.throwIfAborted();
    return new Job(await mkdtemp(join(largeFilesFolder(), options.prefix)), options);
  }

  private constructor(folder: string, { signal, cleanup }: JobOptions) {
    this.folder = folder;
    this.#cleanup = { ...defaultCleanup, ...cleanup };
    this.signal = signal ? AbortSignal.any([signal, this.#closing.signal]) : this.#closing.signal;
    this.signal.addEventListener('abort', () => {
      for (const child of this.#children) child.kill();
    });
    openJobs.add(this);
  }

  /** The path of a file in the job's folder. Pass names from a page through `safeFileName` first. */
  path(name: string): string {
    return join(this.folder, name);
  }

  /** Runs a tool, and throws one of the messages unless it succeeds. */
  async run(
    tool: Tool,
    args: readonly string[],
    messages: FailureMessages,
    input?: AsyncIterable<Uint8Array>,
  ): Promise<ToolOutput> {
    const output = await this.runUnchecked(tool, args, input).catch((cause: unknown) => {
      if (!(cause instanceof ToolStartError)) throw cause;
      throw new Error(messages.start(cause.message), { cause });
    });
    if (output.code === 0) return output;
    log(`${tool} ended with ${output.code}: ${output.stderr}`);
    const lacksEncoder = /Unknown encoder|Error selecting an encoder/.test(output.stderr);
    throw new Error(lacksEncoder ? encoderHint(process.platform) : messages.exit(output));
  }

  /** Runs a tool and returns its output, whatever its exit code. */
  async runUnchecked(
    tool: Tool,
    args: readonly string[],
    input?: AsyncIterable<Uint8Array>,
  ): Promise<ToolOutput> {
    this.signal.throwIfAborted();
    const child = startTool(tool, args, input);
    this.#children.add(child);
    const output = await child.ended.finally(() => this.#children.delete(child));
    this.signal.throwIfAborted();
    return output;
  }

  /** Ends the remaining children, then removes the folder. Never rejects. */
  async close(): Promise<void> {
    this.#closing.abort();
    await Promise.allSettled([...this.#children].map((child) => child.ended));
    try {
      await rm(this.folder, removal);
      log(this.#cleanup.done(this.folder));
    } catch (error) {
      log(this.#cleanup.failed(this.folder, messageOf(error)));
    }
    openJobs.delete(this);
  }

  /** Like `close`, for when the process is about to exit and cannot wait. */
  closeSync(): void {
    this.#closing.abort();
    try {
      rmSync(this.folder, removal);
    } catch (error) {
      log(this.#cleanup.failed(this.folder, messageOf(error)));
    }
    openJobs.delete(this);
  }
}

/** Does some work in a fresh folder. However it ends, no child process and no file is left. */
export async function runJob<T>(options: JobOptions, work: (job: Job) => Promise<T>): Promise<T> {
  const job = await Job.open(options);
  try {
    return await work(job);
  } finally {
    await job.close();
  }
}

export function closeAllJobs(): void {
  for (const job of openJobs) job.closeSync();
}
