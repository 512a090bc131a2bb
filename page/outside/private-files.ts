/**
 * Files of the program's own, for what is too large for memory. They stay until they are removed or written
 * again, or until the program starts the next time.
 */
export interface FileWriter {
  write(text: string): Promise<void>;
  /** How much has been written. */
  size(): number;
  /** Takes back everything after that size. */
  cut(size: number): Promise<void>;
}

/** Writes a file from its start. When that fails, nothing of it stays. */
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

/** Removes all that the last run has left. One that a crash cut short lies under a name that nobody knows. */
export async function removePrivateFiles(): Promise<void> {
  const folder = await navigator.storage.getDirectory();
  for await (const name of folder.keys()) await folder.removeEntry(name, { recursive: true });
}
