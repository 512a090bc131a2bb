import { existsSync } from 'node:fs';
import { findChromium, findProgram } from '../find-program.mjs';
import { relevantRows, reportMissing } from './decisions.mjs';
import { requirements } from './requirements.mjs';
import { fail, outputOf, run } from './run.mjs';

/** @import { Need, Requirement } from './requirements.mjs' */

/**
 * Installs missing programs and libraries where that takes no password. Warns of the rest, or exits if the
 * app cannot start without it.
 * @param {readonly Need[]} needs
 */
export function installSystemPackages(needs) {
  const { platform } = process;
  let missing = findMissing(relevantRows(requirements, platform, needs));
  if (!missing.length) return;
  const hasApt = platform === 'linux' && findProgram('apt-get') !== undefined;
  if (hasApt) {
    installWithApt(missing);
    missing = findMissing(missing);
  }
  const { error, warnings } = reportMissing(missing, needs, {
    platform,
    findProgram,
    aptPackage: (row) => (hasApt ? (knownPackage(row) ?? row.apt.at(-1)) : undefined),
  });
  for (const warning of warnings) console.warn(warning);
  if (error) fail(error);
}

/** @param {readonly Requirement[]} rows */
function findMissing(rows) {
  const libraries = process.platform === 'linux' ? outputOf('/sbin/ldconfig', '-p') : '';
  return rows.filter(({ programs = [], library, files = [] }) => {
    // Without a linker cache nothing is known about libraries, and a guess must not block the start.
    if (library) return libraries !== '' && !libraries.includes(`\t${library} `);
    if (programs.includes('chromium')) return !findChromium();
    return !findProgram(...programs) && !files.some(existsSync);
  });
}

/** @param {Requirement} row */
function knownPackage(row) {
  return row.apt.find((name) => outputOf('apt-cache', 'show', name).includes('Filename:'));
}

/** @param {readonly Requirement[]} rows */
function installWithApt(rows) {
  const isRoot = process.getuid?.() === 0;
  if (!isRoot && !outputOf('sudo', '-n', 'echo', 'allowed')) return;
  const aptGet = ['env', 'DEBIAN_FRONTEND=noninteractive', 'apt-get', '-qq'];
  if (!isRoot) aptGet.unshift('sudo', '-n');
  console.log('Looking for missing system packages ...');
  // One unreachable source fails the update, but the others may still have the packages.
  run([...aptGet, 'update']);
  const packages = rows.flatMap((row) => knownPackage(row) ?? []);
  if (!packages.length) return;
  console.log(`Installing ${packages.join(' ')} ...`);
  run([...aptGet, 'install', '-y', '--no-install-recommends', ...packages]);
}
