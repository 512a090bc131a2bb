import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { hasStandin, proxyEnvironment } from './decisions.mjs';
import { fail, root, run } from './run.mjs';

const require = createRequire(import.meta.url);
const folder = join(root, 'node_modules/electron');

/** Holds the reason why the download failed, so that later starts do not wait for it again. */
export const electronFailedMarker = join(root, '.cache/electron-download-failed');

const firstByteTimeoutMs = 10_000;

/**
 * Returns the path of the Electron binary, downloading it if missing. If that fails, returns undefined where
 * the stand-in can take over, and exits elsewhere.
 * @returns {Promise<string | undefined>}
 */
export async function electronBinary() {
  if (installed()) return installed();
  // Its downloader reads them when it is imported, here and in Electron's installer.
  Object.assign(process.env, proxyEnvironment(process.env));
  if (!hasStandin(process.platform)) {
    console.log('Downloading Electron (over 100 MB, once) ...');
    return install() ?? fail('Electron could not be installed, for the reason above. Try again.');
  }
  if (!existsSync(electronFailedMarker)) {
    console.log('Downloading Electron (over 100 MB, once) ...');
    const failure = await download().then(
      () => (install() ? undefined : 'its archive could not be unpacked'),
      reasonOf,
    );
    if (failure === undefined) return installed();
    mkdirSync(dirname(electronFailedMarker), { recursive: true });
    writeFileSync(electronFailedMarker, failure);
  }
  const reason = readFileSync(electronFailedMarker, 'utf8');
  console.log(
    `Electron could not be downloaded (${reason}). To try again, delete ${electronFailedMarker}`,
  );
  return undefined;
}

function installed() {
  const name = join(folder, 'path.txt');
  const program = existsSync(name) && join(folder, 'dist', readFileSync(name, 'utf8'));
  return program && existsSync(program) ? program : undefined;
}

/** Runs Electron's own installer, which waits as long as it takes and prints why it fails. */
function install() {
  run([process.execPath, join(folder, 'install.js')]);
  return installed();
}

/** "fetch failed" alone says nothing: the cause names the host or the refusal. @type {(error: unknown) => string} */
function reasonOf(error) {
  if (!(error instanceof Error)) return String(error);
  return error.cause ? `${error.message}: ${reasonOf(error.cause)}` : error.message;
}

/** Puts the archive into Electron's own cache, where its installer finds it. */
async function download() {
  const { downloadArtifact } = await import('@electron/get');
  const controller = new AbortController();
  const timer = setTimeout(
    () => controller.abort(new Error(`no answer within ${firstByteTimeoutMs / 1000} seconds`)),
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
