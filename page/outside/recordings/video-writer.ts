import { WorkerPool } from '#page/drawing/pool/worker-pool';
import { isDiskFull } from '../disk-full';
import type { VideoFileTasks } from './video-file.worker';
import { readVideoFile, recordingName, removeVideoFile } from './video-folder';

/** The worker holds the open file, so it must not be ended for being idle. */
const foreverMs = 2 ** 31 - 1;

/** The video of one recording on its way to a file. Without access to files, it stays in memory until it has ended. */
export class VideoWriter {
  readonly #id: string;
  readonly #worker = new WorkerPool<VideoFileTasks>(
    () => new Worker(new URL('./video-file.worker.ts', import.meta.url), { type: 'module' }),
    { size: 1, idleTimeoutMs: foreverMs },
  );
  /** The parts that are not in the file. */
  #chunks: Blob[] = [];
  #file: 'none' | 'open' | 'closed' | 'unavailable' = 'none';
  #isComplete = false;
  /** What the recording's record must say of its video. */
  inRecord: File | null | undefined;

  constructor(id: string) {
    this.#id = id;
  }

  get isPending(): boolean {
    if (this.#file === 'unavailable') return false;
    return this.#chunks.length > 0 || (this.#isComplete && this.#file === 'open');
  }

  append(chunk: Blob): void {
    this.#chunks.push(chunk);
  }

  complete(): void {
    this.#isComplete = true;
    this.#keepInRecord();
  }

  /** Writes what is pending. After a failure it can be called again. */
  async write(): Promise<void> {
    if (!this.isPending) return;
    if (this.#file === 'none') await this.#open();
    if (this.#file !== 'open') return;
    for (let chunk = this.#chunks[0]; chunk; chunk = this.#chunks[0]) {
      await this.#worker.run('append', chunk);
      this.#chunks.shift();
    }
    if (this.#isComplete) await this.#close();
  }

  /** All of it. The file can be read only until more is written. */
  async read(): Promise<File> {
    const file = this.#file === 'unavailable' ? undefined : await readVideoFile(this.#id);
    if (file && !this.#chunks.length) return file;
    return new File([file ?? '', ...this.#chunks], file?.name ?? recordingName(), {
      type: 'video/webm',
    });
  }

  /** Frees the room that it takes. */
  async remove(): Promise<void> {
    this.#chunks = [];
    this.#isComplete = true;
    if (this.#file !== 'unavailable') {
      if (this.#file === 'open') await this.#close();
      await removeVideoFile(this.#id);
    }
    this.inRecord = null;
  }

  async #open(): Promise<void> {
    try {
      await this.#worker.run('open', this.#id);
      this.#file = 'open';
    } catch (cause) {
      if (isDiskFull(cause)) throw cause;
      console.error('The video is kept in memory, since no file can be opened for it', cause);
      this.#file = 'unavailable';
      this.#keepInRecord();
    }
  }

  async #close(): Promise<void> {
    await this.#worker.run('close', undefined);
    this.#file = 'closed';
  }

  #keepInRecord(): void {
    if (this.#file !== 'unavailable') return;
    const isWhole = this.#isComplete && this.#chunks.length > 0;
    this.inRecord = isWhole
      ? new File(this.#chunks, recordingName(), { type: 'video/webm' })
      : null;
  }
}
