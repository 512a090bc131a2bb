import { videoFolder } from './recordings/video-folder';

/**
 * Temporary files in the origin private file system, for data too large for memory. They last until
 * removed, overwritten, or the next launch.
 */
export interface FileWriter {
  write(text: string): Promise<void>;
  /** The number of bytes written. */
  size(): number;
  /** Truncates the file to `size` bytes. */
  cut(size: number): Promise<void>;
}

/** Creates or overwrites a file. On failure the file is removed. */
export async function writePrivateFile(
  name: string,
  write: (writer: FileWriter) => Promise<void>,
): Promise<File> {
  const folder = await navigator.storage.getDirectory();
  const handle = await folder.getFileHandle(name, { create: true });
  const stream = await handle.createWritable();
  const encoder = new TextEncoder();
  let size = 0;
  try {
    await write({
      write: async (text) => {
        const bytes = encoder.encode(text);
        await stream.write(bytes);
        size += bytes.length;
      },
      size: () => size,
      cut: async (length) => {
        await stream.truncate(length);
        size = length;
      },
    });
    await stream.close();
  } catch (error) {
    await stream.abort().catch(() => {});
    await removePrivateFile(name).catch(() => {});
    throw error;
  }
  return handle.getFile();
}

export async function removePrivateFile(name: string): Promise<void> {
  const folder = await navigator.storage.getDirectory();
  await folder.removeEntry(name).catch((error) => {
    if (!(error instanceof DOMException && error.name === 'NotFoundError')) throw error;
  });
}

/**
 * Removes all files of the last run, including partial ones that a crash left under other names. Videos of recordings
 * stay.
 */
export async function removePrivateFiles(): Promise<void> {
  const folder = await navigator.storage.getDirectory();
  for await (const name of folder.keys())
    if (name !== videoFolder) await folder.removeEntry(name, { recursive: true });
}
