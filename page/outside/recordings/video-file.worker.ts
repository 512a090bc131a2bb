import { serveTasks } from '#page/drawing/pool/serve-tasks';
import { createVideoFile } from './video-folder';

/** Survives the page in any case; a flush also survives the machine. */
const flushEveryMs = 1000;

let handle: FileSystemSyncAccessHandle | undefined;
let size = 0;
let flushedAt = 0;

const tasks = {
  async open(id: string): Promise<void> {
    handle = await (await createVideoFile(id)).createSyncAccessHandle();
  },

  /** After a failure the same chunk can be appended again. */
  async append(chunk: Blob): Promise<void> {
    if (!handle) throw new Error('The video file is not open.');
    const written = handle.write(await chunk.arrayBuffer(), { at: size });
    if (written < chunk.size) throw new DOMException('The disk is full.', 'QuotaExceededError');
    if (performance.now() - flushedAt > flushEveryMs) {
      handle.flush();
      flushedAt = performance.now();
    }
    size += written;
  },

  close(): void {
    // Half a chunk may have been written before the disk was full.
    handle?.truncate(size);
    handle?.flush();
    handle?.close();
    handle = undefined;
  },
};

export type VideoFileTasks = typeof tasks;

serveTasks(tasks);
