import { net } from 'electron';
import { messageOf } from '#model/errors';
import { parseVersionManifest, type VersionManifest } from '#model/version-manifest';
import { handle } from '../shell/bridge';
import { log } from '../shell/log';
import { buildSetting } from '../shell/settings/build-settings';

const timeoutMs = 30_000;

export function registerVersionManifestHandler(): void {
  handle('getVersionManifest', () => fetchVersionManifest(buildSetting('VERSION_MANIFEST_URL')));
}

/** Returns null without a URL, or if there is no usable manifest. The URL holds a token, so nothing here repeats it. */
export async function fetchVersionManifest(url?: string): Promise<VersionManifest | null> {
  if (!url) return null;
  try {
    const response = await net.fetch(url, {
      cache: 'no-store',
      signal: AbortSignal.timeout(timeoutMs),
    });
    if (!response.ok) {
      log(`Update check failed: Could not fetch version file. Status: ${response.status}`);
      return null;
    }
    const manifest = parseVersionManifest(await response.json());
    if (!manifest) log('Update check failed: The version file has an unknown format.');
    return manifest ?? null;
  } catch (error) {
    // oxlint-disable-next-line preserve-caught-error -- the cause may quote the URL
    throw new Error(`The version file could not be read (${kindOf(error)}).`);
  }
}

/** Chromium's error code, or else the error's name. */
function kindOf(error: unknown): string {
  const code = /net::ERR_[A-Z_]+/.exec(messageOf(error))?.[0];
  return code ?? (error instanceof Error ? error.name : 'unknown error');
}
