import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { text } from 'node:stream/consumers';
import { fileURLToPath } from 'node:url';
import { downloadEnvironment, hasStandin } from './decisions.mjs';
import { fail, root, run } from './run.mjs';

const folder = join(root, 'node_modules/electron');

/** Holds the reason why the download failed, so that later starts do not wait for it again. */
export const electronFailedMarker = join(root, '.cache/electron-download-failed');

/**
 * Returns the path of the Electron binary, downloading it if missing. If that fails, returns undefined where
 * the stand-in can take over, and exits elsewhere.
 * @returns {Promise<string | undefined>}
 */
export async function electronBinary() {
  if (installed()) return installed();
  const env = { ...process.env, ...downloadEnvironment(process.env) };
  if (!hasStandin(process.platform)) {
    console.log('Downloading Electron (over 100 MB, once) ...');
    return (
      install(env) ?? fail('Electron could not be installed, for the reason above. Try again.')
    );
  }
  if (!existsSync(electronFailedMarker)) {
    console.log('Downloading Electron (over 100 MB, once) ...');
    const failure =
      (await download(env)) ?? (install(env) ? undefined : 'its archive could not be unpacked');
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

/**
 * Runs Electron's own installer, which waits as long as it takes and prints why it fails.
 * @param {NodeJS.ProcessEnv} env
 */
function install(env) {
  run([process.execPath, join(folder, 'install.js')], env);
  return installed();
}

/**
 * Returns why the download has failed. It takes a process of its own, since Node reads additional certificates only when
 * it starts.
 * @param {NodeJS.ProcessEnv} env
 */
async function download(env) {
  const script = fileURLToPath(new URL('download-electron.mjs', import.meta.url));
  const child = spawn(process.execPath, [script], { env, stdio: ['ignore', 'pipe', 'inherit'] });
  const [reason, [status]] = await Promise.all([text(child.stdout), once(child, 'exit')]);
  return status === 0 ? undefined : reason || `its download has ended with ${status}`;
}
