import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { electronFailedMarker } from './setup.mjs';

const require = createRequire(import.meta.url);
const folder = dirname(require.resolve('electron/package.json'));

/** Timeout for the first byte of the download. */
const firstByteTimeoutMs = 5000;

/**
 * Returns the path of the Electron binary, downloading it if missing, or undefined if it is unavailable.
 * @returns {Promise<string | undefined>}
 */
export async function electronBinary() {
  if (installed()) return installed();
  if (existsSync(electronFailedMarker)) return undefined;
  try {
    await download();
  } catch (cause) {
    mkdirSync(dirname(electronFailedMarker), { recursive: true });
    writeFileSync(electronFailedMarker, String(cause));
    return undefined;
  }
  spawnSync(process.execPath, [join(folder, 'install.js')], {
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  return installed();
}

function installed() {
  const name = join(folder, 'path.txt');
  const program = existsSync(name) && join(folder, 'dist', readFileSync(name, 'utf8'));
  return program && existsSync(program) ? program : undefined;
}

/** Puts the archive into Electron's own cache, where its installer finds it. */
async function download() {
  const { downloadArtifact } = await import('@electron/get');
  const controller = new AbortController();
  const timer = setTimeout(
    () => controller.abort(new Error('No answer within 5 seconds')),
    firstByteTimeoutMs,
  );
  try {
    await downloadArtifact({
      version: require('electron/package.json').version,
      artifactName: 'electron',
      checksums: require('electron/checksums.json'),
      platform: process.platform,
      arch: process.arch,
      downloadOptions: {
        signal: controller.signal,
        getProgressCallback: async () => clearTimeout(timer),
      },
    });
  } finally {
    clearTimeout(timer);
  }
}
