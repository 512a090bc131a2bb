import { createReadStream } from 'node:fs';
import { resolve } from 'node:path';
import { messageOf } from '#model/errors';
import { maxOpenedFileLength } from '#model/guide/opened-file';
import { deliver, handle } from './bridge';
import { log } from './log';

/** Guide files that the OS or the user opened with the app. Pages may read only these. */
const openedPaths = new Set<string>();

/** Returns the guide file named on a command line, resolved against its working directory. */
export function guideFileIn(
  commandLine: readonly string[],
  workingDirectory: string,
): string | undefined {
  const path = commandLine.find((argument) => argument.endsWith('.veld'));
  return path && resolve(workingDirectory, path);
}

/** Sends a guide file to the main page as soon as the page has subscribed. */
export function openGuideFile(path: string): void {
  openedPaths.add(path);
  deliver('onOpenFile', path);
}

export function registerOpenedFileHandlers(): void {
  handle('readFileContent', async (path) => {
    log(`Reading file content for: ${path}`);
    try {
      if (!openedPaths.has(path)) throw new Error('it was not opened with the program');
      return await readGuideText(path);
    } catch (error) {
      log(`Failed to read file: ${path}, error: ${messageOf(error)}`);
      return null;
    }
  });
}

/** Of a file that is too long to import, returns just enough to show it: the whole may not fit into a string. */
async function readGuideText(path: string): Promise<string> {
  let text = '';
  for await (const part of createReadStream(path, { encoding: 'utf8', highWaterMark: 2 ** 20 })) {
    text += part;
    if (text.length > maxOpenedFileLength) break;
  }
  return text;
}
