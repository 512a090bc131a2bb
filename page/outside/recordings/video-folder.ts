/**
 * The videos of recordings, in the origin private file system: one folder for each, so that the file has its own name.
 * They stay there when the recording becomes a guide.
 */

/** The folder that holds them all. */
export const videoFolder = 'recordings';

/** The ids of the recordings whose videos have been read. */
const ids = new WeakMap<Blob, string>();
const removedIds = new Set<string>();

const clusterId = [0x1f, 0x43, 0xb6, 0x75];

export async function createVideoFile(id: string): Promise<FileSystemFileHandle> {
  const root = await navigator.storage.getDirectory();
  const all = await root.getDirectoryHandle(videoFolder, { create: true });
  const own = await all.getDirectoryHandle(id, { create: true });
  return own.getFileHandle(recordingName(), { create: true });
}

export const recordingName = () =>
  `recording-${new Date().toISOString().replaceAll(':', '-')}.webm`;

/** Returns undefined if the recording has no video file. */
export async function readVideoFile(id: string): Promise<File | undefined> {
  try {
    const all = await (await navigator.storage.getDirectory()).getDirectoryHandle(videoFolder);
    for await (const entry of (await all.getDirectoryHandle(id)).values()) {
      if (entry.kind !== 'file') continue;
      const file = await entry.getFile();
      ids.set(file, id);
      return file;
    }
    return undefined;
  } catch (cause) {
    if (isMissing(cause)) return undefined;
    throw cause;
  }
}

/** The id of the recording whose video this is, if it was read from here and is still there. */
export function recordingOf(video: Blob): string | undefined {
  const id = ids.get(video);
  return id !== undefined && removedIds.has(id) ? undefined : id;
}

/** The ids of all recordings that have a video here. */
export async function recordingsWithVideo(): Promise<string[]> {
  try {
    const all = await (await navigator.storage.getDirectory()).getDirectoryHandle(videoFolder);
    const found: string[] = [];
    for await (const id of all.keys()) found.push(id);
    return found;
  } catch (cause) {
    if (isMissing(cause)) return [];
    throw cause;
  }
}

/** Fails while the file is being written. A `File` that was read from it can no longer be used. */
export async function removeVideoFile(id: string): Promise<void> {
  try {
    const all = await (await navigator.storage.getDirectory()).getDirectoryHandle(videoFolder);
    await all.removeEntry(id, { recursive: true });
    removedIds.add(id);
  } catch (cause) {
    if (!isMissing(cause)) throw cause;
  }
}

const isMissing = (cause: unknown) =>
  cause instanceof DOMException && cause.name === 'NotFoundError';

/** Frames and sound are in clusters. A file without one is only a header. */
export async function isPlayable(video: Blob): Promise<boolean> {
  const start = await video.slice(0, 4096).bytes();
  return start.some((_, at) => clusterId.every((byte, index) => start[at + index] === byte));
}
