import { currentTranslation } from '#page/ui/text/translation';
import { desktop } from './desktop';
import { isDiskFull } from './disk-full';
import type { FileWriter } from './private-files';

export interface SavedFile {
  /** The name that the user has chosen. */
  readonly name: string;
  /** Bytes. */
  readonly size: number;
}

const PART_BYTES = 4 * 2 ** 20;

/** Asks where to save a file, and then writes it there. Returns undefined if the user cancels. */
export async function writeSavedFile(
  defaultName: string,
  write: (writer: FileWriter) => Promise<void>,
): Promise<SavedFile | undefined> {
  const file = await desktop.openSavedFile(defaultName);
  if (!file) return undefined;
  const { id, name } = file;
  const encoder = new TextEncoder();
  const buffer = new Uint8Array(PART_BYTES);
  /** How many bytes of `buffer` are waiting, and where in the file they go. */
  let waiting = 0;
  let position = 0;
  const flush = async () => {
    if (waiting) await desktop.writeToSavedFile(id, position, buffer.subarray(0, waiting));
    position += waiting;
    waiting = 0;
  };
  try {
    await write({
      async write(text) {
        for (let rest = text; rest;) {
          const { read, written } = encoder.encodeInto(rest, buffer.subarray(waiting));
          waiting += written;
          rest = rest.slice(read);
          if (rest) await flush();
        }
      },
      size: () => position + waiting,
      async cut(size) {
        await flush();
        position = size;
      },
    });
    await flush();
    await desktop.closeSavedFile(id, position);
  } catch (error) {
    await desktop.closeSavedFile(id, undefined).catch(() => {});
    if (!isDiskFull(error)) throw error;
    throw new Error(currentTranslation().t('mediaFailure.diskFull'), { cause: error });
  }
  return { name, size: position };
}
