/** The videos of recordings, in the origin private file system: one folder for each, so that the file has its own name. */

/** The folder that holds them all. */
export const videoFolder = 'recordings';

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
    for await (const entry of (await all.getDirectoryHandle(id)).values())
      if (entry.kind === 'file') return await entry.getFile();
    return undefined;
  } catch (cause) {
    if (isMissing(cause)) return undefined;
    throw cause;
  }
}

/** Fails while the file is being written. A `File` that was read from it can no longer be used. */
export async function removeVideoFile(id: string): Promise<void> {
  try {
    const all = await (await navigator.storage.getDirectory()).getDirectoryHandle(videoFolder);
    await all.removeEntry(id, { recursive: true });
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
