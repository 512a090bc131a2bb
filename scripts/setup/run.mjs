import { spawnSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('../..', import.meta.url));

/**
 * Exits with a message that tells the user what to do.
 * @param {string} message
 * @returns {never}
 */
export function fail(message) {
  console.error(message);
  process.exit(1);
}

/**
 * Runs a command without a shell, showing only its stderr. Returns whether it succeeded.
 * @param {readonly string[]} commandLine
 * @param {NodeJS.ProcessEnv} env
 */
export function run([command = '', ...args], env = process.env) {
  const { status, error } = spawnSync(command, args, {
    cwd: root,
    env,
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  if (error) console.error(error.message);
  return status === 0;
}

/**
 * Returns what a command prints, or '' if it cannot run.
 * @type {(command: string, ...args: string[]) => string}
 */
export function outputOf(command, ...args) {
  return spawnSync(command, args, { encoding: 'utf8' }).stdout ?? '';
}
