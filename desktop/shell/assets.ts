import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { handle } from './bridge';
import { assetsFolder } from './folders';
import { log, messageOf } from './log';

/** The components of a relative path, which can then only lead down. */
export function componentsOf(path: string): string[] {
  return path.split(/[/\\]/).filter((name) => name !== '' && name !== '.' && name !== '..');
}

/** The file of an asset, always inside the assets folder. */
export function assetFile(path: string): string {
  return join(assetsFolder(), ...componentsOf(path));
}

/** The address at which a page loads an asset. */
export function assetAddress(path: string): string {
  return `/${['assets', ...componentsOf(path)].map(encodeURIComponent).join('/')}`;
}

export function answerAssets(): void {
  handle('readAssetAudio', async (path) => {
    try {
      const file = assetFile(path);
      log(`[read-asset-audio] Reading: ${file}`);
      if (existsSync(file)) return await readFile(file, 'base64');
      log(`[read-asset-audio] File not found: ${file}`);
      return null;
    } catch (error) {
      log(`[read-asset-audio] Error: ${messageOf(error)}`);
      return null;
    }
  });
  handle('getAssetPath', (path) => {
    try {
      return assetAddress(path);
    } catch (error) {
      log(`[get-asset-path] Error: ${messageOf(error)}`);
      return null;
    }
  });
}
