import { existsSync, readFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';

interface Package {
  readonly name?: string;
  readonly productName?: string;
  readonly version?: string;
}

/** The folder of the program's package.json, as when Electron is started with that folder. */
function findProgram(): { folder: string; about: Package } {
  const start = dirname(resolve(process.argv[1] ?? '.'));
  for (let folder = start; ; folder = dirname(folder)) {
    const file = join(folder, 'package.json');
    if (existsSync(file))
      return { folder, about: JSON.parse(readFileSync(file, 'utf8')) as Package };
    if (folder === dirname(folder)) return { folder: start, about: {} };
  }
}

const { folder, about } = findProgram();

export const programFolder = folder;
export const programVersion = about.version ?? '';
export const programName = about.productName ?? about.name ?? 'Electron';
