/** Hands videos to the desktop process and takes them back, in parts, so that neither side holds a whole one. */
import type { EncodedVideo, SharedFile } from '#bridge/media';
import { desktop } from './desktop';
import { whileOpen } from './while-open';

export interface MediaFolder {
  send(file: Blob, name: string): Promise<SharedFile>;
}

/** Chromium uses memory again at once if it was less than a megabyte. With larger parts, sending takes half as long again. */
const PART_BYTES = 900 * 1024;
const PARTS_UNDER_WAY = 6;

/** Lends `work` a folder of the desktop process. When it ends or is cancelled, the folder's jobs and files go. */
export function withMediaFolder<Result>(
  cancel: AbortSignal | undefined,
  work: (folder: MediaFolder) => Promise<Result>,
): Promise<Result> {
  const folderId = crypto.randomUUID();
  const open = (signal: AbortSignal) => desktop.openMediaFolder(folderId, signal);
  return whileOpen(open, cancel, (signal) =>
    work({
      async send(file, name) {
        const fileId = await desktop.createMediaFile(folderId, name);
        const underWay: Promise<void>[] = [];
        let position = 0;
        for await (const part of partsOf(file)) {
          signal.throwIfAborted();
          underWay.push(desktop.writeToMediaFile(fileId, position, part));
          position += part.length;
          if (underWay.length === PARTS_UNDER_WAY) await underWay.shift();
        }
        await Promise.all(underWay);
        return { fileId, name };
      },
    }),
  );
}

/** Chromium does not keep a "byob" reader alive: if it is collected during a read, the read never ends. */
const openReaders = new Set<ReadableStreamBYOBReader>();

/**
 * Reads a Blob from its start: `slice` can kill the page if the Blob comes from IndexedDB. All parts share their
 * memory, so each must be passed on, which copies it, before the next is asked for.
 */
async function* partsOf(file: Blob): AsyncGenerator<Uint8Array> {
  // Bytes go straight into each part, which is faster than joining the small chunks of a plain reader.
  const reader = file.stream().getReader({ mode: 'byob' });
  openReaders.add(reader);
  try {
    let memory = new ArrayBuffer(Math.min(PART_BYTES, file.size));
    for (let at = 0; at < file.size; at += PART_BYTES) {
      const length = Math.min(PART_BYTES, file.size - at);
      const { value } = await reader.read(new Uint8Array(memory, 0, length), { min: length });
      if (!value) return;
      yield value;
      memory = value.buffer;
    }
  } finally {
    await reader.cancel().finally(() => openReaders.delete(reader));
  }
}

/**
 * Loads a video that a job has made, under a name of the caller's choice. Unlike `fetch`, this request has the browser
 * write a large file to disk as it arrives.
 */
export async function loadVideo({ url, type }: EncodedVideo, name: string): Promise<File> {
  const request = new XMLHttpRequest();
  request.responseType = 'blob';
  request.open('GET', url);
  const { promise, resolve, reject } = Promise.withResolvers<void>();
  request.addEventListener('load', () => resolve());
  request.addEventListener('error', () => reject(new Error('The video could not be loaded.')));
  request.send();
  await promise;
  const video: unknown = request.response;
  if (request.status !== 200 || !(video instanceof Blob)) {
    throw new Error(`The video could not be loaded (${request.status}).`);
  }
  return new File([video], name, { type });
}
