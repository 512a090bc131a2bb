// Sets up a fresh machine: npm packages, Electron, system packages and the build. Import only Node built-ins
// here and in setup/: this runs before any package is installed.
import { existsSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { needsOf } from './setup/decisions.mjs';
import { electronBinary } from './setup/electron-binary.mjs';
import { installNpmPackages } from './setup/npm-packages.mjs';
import { fail, root, run } from './setup/run.mjs';
import { installSystemPackages } from './setup/system-packages.mjs';

/** Its mtime is the start of the last build, so any newer file needs a rebuild. */
export const builtStamp = join(root, 'out/built');

/**
 * Installs and builds whatever is missing to run the app.
 * @param {boolean} hasDisplay
 * @returns {Promise<string | undefined>} the Electron binary, or undefined if the stand-in has to be used
 */
export async function setUpToStart(hasDisplay) {
  installNpmPackages();
  const binary = await electronBinary();
  installSystemPackages(needsOf({ purpose: 'start', hasElectron: !!binary, hasDisplay }));
  buildIfChanged();
  return binary;
}

/** Installs and builds whatever is missing to run tests and benchmarks, which use the stand-in. */
export function setUpToTest() {
  installNpmPackages();
  installSystemPackages(needsOf({ purpose: 'test', hasElectron: false, hasDisplay: false }));
  buildIfChanged();
}

function buildIfChanged() {
  const built = existsSync(builtStamp) ? statSync(builtStamp).mtimeMs : 0;
  if (latestMtime(root) <= built) return;
  console.log('Building ...');
  if (!run([process.execPath, 'scripts/build.mjs'])) fail('The build failed.');
}

/** Returns the latest mtime of the build inputs below a folder. */
function latestMtime(/** @type {string} */ folder) {
  let latest = 0;
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    if (/^(\.|node_modules$|out$|e2e$|bench$)|\.test\.tsx?$|\.md$/.test(entry.name)) continue;
    const path = join(folder, entry.name);
    latest = Math.max(latest, entry.isDirectory() ? latestMtime(path) : statSync(path).mtimeMs);
  }
  return latest;
}
