/*
 * Looks upwards from the started script's folder for the nearest package.json, once when the
 * module loads, and exports the app's folder, name and version from it.
 */
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';

interface Package {
  readonly name?: string;
  readonly productName?: string;
  readonly version?: string;
}

/** Finds the folder of the app's package.json, which Electron would be started with. */
function findProgram(): { folder: string; manifest: Package } {
  const start = dirname(resolve(process.argv[1] ?? '.'));
  for (let folder = start; ; folder = dirname(folder)) {
    const file = join(folder, 'package.json');
    if (existsSync(file))
      return { folder, manifest: JSON.parse(readFileSync(file, 'utf8')) as Package };
    // At the root, dirname returns its argument unchanged. Without any package.json, the script's
    // own folder and an empty manifest serve instead.
    if (folder === dirname(folder)) return { folder: start, manifest: {} };
  }
}

const { folder, manifest } = findProgram();

export const programFolder = folder;
export const programVersion = manifest.version ?? '';
export const programName = manifest.productName ?? manifest.name ?? 'Electron';
