import { join } from 'node:path';
import { app } from 'electron';

/** The app's root folder. This file is bundled into `out/desktop`, two levels below it. */
export const programFolder = join(__dirname, '..', '..');

export const pagesFolder = join(programFolder, 'out', 'pages');

/** Sounds, music and pictures that pages ask for. A packaged build keeps them outside its archive. */
export function assetsFolder(): string {
  return join(app.isPackaged ? process.resourcesPath : programFolder, 'assets');
}
