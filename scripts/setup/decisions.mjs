// What set-up and start decide, as plain functions of the platform and of what was found on the machine.
import { win32 } from 'node:path';

/** @import { Need, Requirement } from './requirements.mjs' */

/**
 * How to run npm without a shell. On Windows npm is a batch file, which only a shell could run, and a shell
 * splits paths such as "Program Files"; so Node runs npm's script itself.
 * @param {{ platform: string; execPath: string; env: NodeJS.ProcessEnv }} machine
 * @returns {[command: string, ...args: string[]]}
 */
export function npmCommand({ platform, execPath, env }) {
  const script = env.npm_execpath;
  if (script?.endsWith('npm-cli.js')) return [execPath, script];
  if (platform !== 'win32') return ['npm'];
  return [execPath, win32.join(win32.dirname(execPath), 'node_modules/npm/bin/npm-cli.js')];
}

/**
 * Whether the download of Electron has a time limit and its failure is remembered. That only makes sense
 * where the stand-in can take over, and it needs X11.
 * @param {string} platform
 */
export const hasStandin = (platform) => platform === 'linux';

/**
 * The environment in which Electron's download goes through the proxy that npm uses, and trusts the same certificates:
 * it does not know npm's own settings.
 * @param {NodeJS.ProcessEnv} env
 * @returns {Record<string, string>}
 */
export function downloadEnvironment(env) {
  const proxy = env.npm_config_https_proxy || env.npm_config_proxy;
  const exceptions = env.npm_config_noproxy;
  const certificates = env.npm_config_cafile;
  return {
    ELECTRON_GET_USE_PROXY: 'true',
    ...(proxy && !env.HTTPS_PROXY && !env.https_proxy && { HTTPS_PROXY: proxy }),
    ...(exceptions && !env.NO_PROXY && !env.no_proxy && { NO_PROXY: exceptions }),
    ...(certificates && !env.NODE_EXTRA_CA_CERTS && { NODE_EXTRA_CA_CERTS: certificates }),
  };
}

/**
 * @param {{ purpose: 'start' | 'test'; hasElectron: boolean; hasDisplay: boolean }} findings
 * @returns {Need[]}
 */
export function needsOf({ purpose, hasElectron, hasDisplay }) {
  if (purpose === 'test') return ['standin', 'virtual display', 'tests'];
  const shell = hasElectron ? 'electron' : 'standin';
  return hasDisplay ? [shell] : [shell, 'virtual display'];
}

/**
 * The rows to check on a platform.
 * @type {(rows: readonly Requirement[], platform: string, needs: readonly Need[]) => Requirement[]}
 */
export function relevantRows(rows, platform, needs) {
  return rows.filter((row) => {
    if (platform === 'darwin' && !row.brew) return false;
    if (platform === 'win32' && !row.winget) return false;
    return !row.neededBy || needs.includes(row.neededBy);
  });
}

/**
 * @typedef {object} Installer
 * @property {string} platform
 * @property {(row: Requirement) => string | undefined} aptPackage undefined without apt, or if it has none
 * @property {(program: string) => unknown} findProgram
 */

/**
 * What to tell the user about rows that could not be installed, and whether to stop.
 * @param {readonly Requirement[]} missing
 * @param {readonly Need[]} needs
 * @param {Installer} installer
 * @returns {{ error?: string; warnings: string[] }}
 */
export function reportMissing(missing, needs, installer) {
  const required = missing.filter((row) => row.neededBy ?? needs.includes('tests'));
  const optional = missing.filter((row) => !required.includes(row));
  const warnings = [...new Set(optional.map((row) => row.feature))].map((feature) => {
    const rows = optional.filter((row) => row.feature === feature);
    return `Warning: ${feature} will not work without ${namesOf(rows)}. ${advice(rows, installer)}`;
  });
  if (!required.length) return { warnings };
  return { error: `Missing: ${namesOf(required)}. ${advice(required, installer)}`, warnings };
}

/** @param {readonly Requirement[]} rows */
const namesOf = (rows) =>
  rows.map((row) => row.programs?.[0] ?? row.library ?? row.apt[0]).join(', ');

/** @type {(rows: readonly Requirement[], installer: Installer) => string} */
function advice(rows, { platform, aptPackage, findProgram }) {
  if (platform === 'darwin') return `Type: brew install ${rows.map((row) => row.brew).join(' ')}`;
  if (platform === 'win32')
    return `Type: winget install ${rows.map((row) => row.winget).join(' ')}`;
  const packages = rows.flatMap((row) => aptPackage(row) ?? []);
  if (!packages.length) {
    const commands = rows.length === 1 ? Object.entries(rows[0]?.linux ?? {}) : [];
    return (
      commands.find(([manager]) => findProgram(manager))?.[1] ??
      "Use your system's package manager."
    );
  }
  return `Type: sudo apt-get install --no-install-recommends ${[...new Set(packages)].join(' ')}`;
}

/**
 * @typedef {object} ElectronFindings
 * @property {string} platform
 * @property {boolean} hasX11
 * @property {boolean} isRoot
 * @property {boolean} userNamespacesRestricted as on Ubuntu since 23.10
 * @property {{ path: string; uid: number; mode: number }} [helper] Electron's `chrome-sandbox`
 * @property {readonly string[]} args what the user passed
 */

const setuidExecutable = 0o4755;

/**
 * The flags with which Electron starts, or the reason why it would abort.
 * @param {ElectronFindings} findings
 * @returns {{ flags: string[]; notice?: string } | { error: string }}
 */
export function electronFlags(findings) {
  const { platform, hasX11, isRoot, userNamespacesRestricted, helper, args } = findings;
  if (platform !== 'linux') return { flags: [] };
  // The input hook and the placement of windows need X11. The app cannot ask for it: Electron has chosen a
  // platform before the app's script runs.
  const flags = hasX11 ? ['--ozone-platform=x11'] : [];
  if (isRoot) {
    const notice = 'Warning: Electron has no sandbox when it runs as root.';
    return { flags: [...flags, '--no-sandbox'], notice };
  }
  if (!userNamespacesRestricted || !helper || args.includes('--no-sandbox')) return { flags };
  if (helper.uid === 0 && (helper.mode & setuidExecutable) === setuidExecutable) return { flags };
  const path = `'${helper.path.replaceAll("'", `'\\''`)}'`;
  return {
    error:
      "On this system Electron's sandbox helper must belong to root. Type this, then start again:\n" +
      `sudo chown root:root ${path} && sudo chmod 4755 ${path}`,
  };
}

/** npm forwards a Ctrl+C that the terminal has already delivered, so one key press can arrive twice. */
const sameKeyPressMs = 500;

/**
 * What to do with a signal to quit.
 * @param {number | undefined} msSinceFirst undefined for the first signal
 * @returns {'forward' | 'ignore' | 'kill'}
 */
export function signalAction(msSinceFirst) {
  if (msSinceFirst === undefined) return 'forward';
  return msSinceFirst < sameKeyPressMs ? 'ignore' : 'kill';
}
