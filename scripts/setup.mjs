// Sets up a fresh machine: npm packages, Debian packages and the build. Import only Node built-ins here: this
// runs before any package is installed.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, readdirSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findProgram } from './find-program.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));

/** Its mtime is the start of the last build, so any newer file needs a rebuild. */
export const builtStamp = join(root, 'out/built');

/** Marks a failed download of the Electron binary. The next package installation retries it. */
export const electronFailedMarker = join(root, '.cache/electron-not-to-be-had');

/** Debian packages needed to run the app, including the Electron stand-in. */
const runtimePackages = [
  'chromium',
  'ffmpeg',
  'fonts-liberation',
  'libxkbcommon-x11-0',
  'libxrandr2',
  'libxt6',
  'libxtst6',
  'openbox',
  'wmctrl',
  'x11-utils',
  'x11-xserver-utils',
  'xclip',
  'xdotool',
  'xvfb',
  'zenity',
];

/** Additional Debian packages for the tests. */
const testPackages = [
  'hunspell',
  'hunspell-ca',
  'hunspell-en-us',
  'hunspell-es',
  'hunspell-eu',
  'hunspell-gl',
  'imagemagick',
  'jq',
];

/**
 * Installs and builds whatever is missing to run the app or its tests.
 * @param {'start' | 'test'} purpose
 */
export function setUp(purpose) {
  installPackages();
  if (process.platform === 'linux')
    installDebianPackages(
      purpose === 'test' ? [...runtimePackages, ...testPackages] : runtimePackages,
    );
  buildIfChanged();
}

/** Exits with a message that tells the user what to do. */
function fail(/** @type {string} */ line) {
  console.error(line);
  process.exit(1);
}

/** Runs a command, showing only its stderr. @type {(command: string, args: string[]) => boolean} */
function run(command, args) {
  const { status } = spawnSync(command, args, {
    cwd: root,
    stdio: ['ignore', 'ignore', 'inherit'],
    shell: process.platform === 'win32',
  });
  return status === 0;
}

function installPackages() {
  if (packagesAreInstalled()) return;
  console.log('Installing the packages of the project ...');
  rmSync(electronFailedMarker, { force: true });
  // On Linux all packages ship prebuilt binaries; install scripts would only try to recompile them.
  const scripts = process.platform === 'linux' ? ['--ignore-scripts'] : [];
  if (!run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error', ...scripts]))
    fail('The packages could not be installed. Type: npm ci');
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

/** @param {string[]} wanted */
function installDebianPackages(wanted) {
  if (!findProgram('dpkg-query')) return;
  const { stdout } = spawnSync(
    'dpkg-query',
    ['-W', '-f=${Package} ${db:Status-Abbrev}\n', ...wanted],
    {
      encoding: 'utf8',
    },
  );
  const present = new Set(stdout.split('\n').flatMap((l) => (/^(\S+) ii/.exec(l) ?? []).slice(1)));
  const missing = wanted.filter((name) => !present.has(name));
  if (!missing.length) return;
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo', '-n'];
  const allowed =
    !asRoot.length || spawnSync('sudo', ['-n', 'true'], { stdio: 'ignore' }).status === 0;
  const install = ['apt-get', 'install', '-y', '--no-install-recommends', ...missing];
  if (!allowed) fail(`Debian packages are missing. Type: sudo ${install.join(' ')}`);
  console.log(`Installing Debian packages: ${missing.join(' ')} ...`);
  const [command = '', ...rest] = [...asRoot, 'env', 'DEBIAN_FRONTEND=noninteractive'];
  if (
    !run(command, [...rest, 'apt-get', 'update', '-qq']) ||
    !run(command, [...rest, ...install, '-qq'])
  )
    fail(`Debian packages could not be installed. Type: sudo ${install.join(' ')}`);
}

function buildIfChanged() {
  const built = existsSync(builtStamp) ? statSync(builtStamp).mtimeMs : 0;
  if (latestMtime(root) <= built) return;
  console.log('Building ...');
  if (!run(process.execPath, ['scripts/build.mjs'])) fail('The build failed.');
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
