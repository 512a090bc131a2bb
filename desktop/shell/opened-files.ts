import { readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { deliver, handle } from './bridge';
import { log, messageOf } from './log';

/** Guide files that the system or the user has given to the program. Pages may read no others. */
const handedOver = new Set<string>();

/** The guide file that a command line names, seen from the folder in which it was typed. */
export function guideFileIn(
  commandLine: readonly string[],
  workingDirectory: string,
): string | undefined {
  const path = commandLine.find((argument) => argument.endsWith('.veld'));
  return path && resolve(workingDirectory, path);
}

/** Gives a guide file to the main page, as soon as the page can take it. */
export function openGuideFile(path: string): void {
  handedOver.add(path);
  deliver('onOpenFile', path);
}

export function answerOpenedFiles(): void {
  handle('readFileContent', async (path) => {
    log(`Reading file content for: ${path}`);
    try {
      if (!handedOver.has(path)) throw new Error('it was not opened with the program');
      return await readFile(path, 'utf8');
    } catch (error) {
      log(`Failed to read file: ${path}, error: ${messageOf(error)}`);
      return null;
    }
  });
}
