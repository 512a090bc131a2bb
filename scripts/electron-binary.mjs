import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { electronRefusal } from './setup.mjs';

const require = createRequire(import.meta.url);
const folder = dirname(require.resolve('electron/package.json'));

/** How long a download may take to its first byte. */
const patience = 5000;

/**
 * The path of Electron's own program, fetched when it is missing; undefined where it cannot be had.
 * @returns {Promise<string | undefined>}
 */
export async function electronBinary() {
  if (installed()) return installed();
  if (existsSync(electronRefusal)) return undefined;
  try {
    await download();
  } catch (cause) {
    mkdirSync(dirname(electronRefusal), { recursive: true });
    writeFileSync(electronRefusal, String(cause));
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
  const silence = new AbortController();
  const timer = setTimeout(() => silence.abort(new Error('No answer within 5 seconds')), patience);
  try {
    await downloadArtifact({
      version: require('electron/package.json').version,
      artifactName: 'electron',
      checksums: require('electron/checksums.json'),
      platform: process.platform,
      arch: process.arch,
      downloadOptions: {
        signal: silence.signal,
        getProgressCallback: async () => clearTimeout(timer),
      },
    });
  } finally {
    clearTimeout(timer);
  }
}
