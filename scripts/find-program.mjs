import { accessSync, constants } from 'node:fs';
import { posix, win32 } from 'node:path';

export const chromiumNames = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
];

/**
 * The files that could be a program, in the order of PATH.
 * @type {(name: string, platform: string, path: string) => string[]}
 */
export function programCandidates(name, platform, path) {
  const { delimiter, join } = platform === 'win32' ? win32 : posix;
  const file = platform === 'win32' ? `${name}.exe` : name;
  const folders = path.split(delimiter).filter(Boolean);
  // Windows allows quotes around an entry.
  return folders.map((folder) => join(folder.replace(/^"(.*)"$/, '$1'), file));
}

/**
 * The full path of a program on PATH.
 * @param {string[]} names the first that is found wins
 * @returns {string | undefined}
 */
export function findProgram(...names) {
  const { platform, env } = process;
  return names
    .flatMap((name) => programCandidates(name, platform, env.PATH ?? ''))
    .find(isExecutable);
}

/** @param {string} file */
function isExecutable(file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** Returns the path of the installed Chromium. VELDO_CHROMIUM overrides it. */
export function findChromium() {
  return process.env.VELDO_CHROMIUM ?? findProgram(...chromiumNames);
}
