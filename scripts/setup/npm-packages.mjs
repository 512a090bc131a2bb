import { existsSync, mkdirSync, readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { npmCommand } from './decisions.mjs';
import { electronFailedMarker } from './electron-binary.mjs';
import { fail, root, run } from './run.mjs';

const windowFinder = join(root, 'node_modules/get-windows');

/**
 * Holds the version whose binary could not be had, as on Windows on ARM, where it is built from source for minutes
 * and in vain. Another version is tried again.
 */
const windowFinderFailedMarker = join(root, '.cache/get-windows-failed');

/** @param {string[]} args */
const npm = (...args) => run([...npmCommand(process), ...args, '--loglevel=error']);

export function installNpmPackages() {
  if (!packagesAreInstalled()) {
    console.log('Installing the packages of the project ...');
    rmSync(electronFailedMarker, { force: true });
    // The packages ship prebuilt binaries; their install scripts would only try to compile them again.
    if (!npm('ci', '--ignore-scripts'))
      fail('The packages could not be installed. Type: npm ci --ignore-scripts');
  }
  if (process.platform === 'win32') installWindowFinder();
}

/** Compares the lock file with npm's own record of what it installed. */
function packagesAreInstalled() {
  const record = join(root, 'node_modules/.package-lock.json');
  if (!existsSync(record)) return false;
  /** @type {(file: string) => Record<string, { version?: string; optional?: boolean }>} */
  const packages = (file) => JSON.parse(readFileSync(file, 'utf8')).packages;
  const installed = packages(record);
  return Object.entries(packages(join(root, 'package-lock.json'))).every(
    ([path, { version, optional }]) =>
      !path || installed[path]?.version === version || (optional && !installed[path]),
  );
}

/**
 * The one install script that is needed (see `allowScripts` in package.json): it downloads the binary of
 * get-windows for Windows. Without that, the package reports no active window and no error.
 */
function installWindowFinder() {
  if (hasWindowFinder()) return;
  const { version } = JSON.parse(readFileSync(join(windowFinder, 'package.json'), 'utf8'));
  const failedVersion =
    existsSync(windowFinderFailedMarker) && readFileSync(windowFinderFailedMarker, 'utf8');
  if (failedVersion !== version) {
    console.log('Downloading the binary of get-windows ...');
    npm('rebuild', 'get-windows');
    if (hasWindowFinder()) return;
    mkdirSync(dirname(windowFinderFailedMarker), { recursive: true });
    writeFileSync(windowFinderFailedMarker, version);
  }
  console.warn(
    'Warning: the binary of get-windows is missing, so a recording of a window will take no pictures. Type: npm rebuild get-windows',
  );
}

function hasWindowFinder() {
  const bindings = join(windowFinder, 'lib/binding');
  if (!existsSync(bindings)) return false;
  return readdirSync(bindings).some(
    (name) => name.includes('-win32-') && existsSync(join(bindings, name, 'node-get-windows.node')),
  );
}
