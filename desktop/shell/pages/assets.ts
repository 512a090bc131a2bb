import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { messageOf } from '#model/errors';
import { handle } from '../bridge';
import { assetsFolder } from '../folders';
import { log } from '../log';

/** Splits a path into segments, dropping `.` and `..` so that it cannot escape its folder. */
export function pathSegments(path: string): string[] {
  return path.split(/[/\\]/).filter((name) => name !== '' && name !== '.' && name !== '..');
}

/** Returns an asset's file path, always inside the assets folder. */
export function assetFile(path: string): string {
  return join(assetsFolder(), ...pathSegments(path));
}

/** Returns the URL from which a page loads an asset. */
export function assetUrl(path: string): string {
  return `/${['assets', ...pathSegments(path)].map(encodeURIComponent).join('/')}`;
}

export function registerAssetHandlers(): void {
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
      return assetUrl(path);
    } catch (error) {
      log(`[get-asset-path] Error: ${messageOf(error)}`);
      return null;
    }
  });
}
