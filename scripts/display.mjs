import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';

/**
 * Starts a virtual display with a window manager, for headless machines and tests. It stops on `stop` or when
 * this process exits for any reason.
 * @param {string} size
 * @returns {Promise<{ name: string; stop: () => void }>} the name is the value for DISPLAY
 */
export async function startVirtualDisplay(size = '1920x1080') {
  // Its own process group shields it from Ctrl+C, after which the app still asks for confirmation.
  const xvfb = spawnBound(
    'Xvfb',
    ['-displayfd', '3', '-screen', '0', `${size}x24`, '-nolisten', 'tcp'],
    { detached: true, stdio: ['ignore', 'ignore', 'ignore', 'pipe'] },
  );
  const number = await new Promise((resolve, reject) => {
    xvfb.once('error', reject);
    xvfb.once('exit', () => reject(new Error('Xvfb ended before it had a display')));
    xvfb.stdio[3]?.once('data', (text) => resolve(Number(text)));
  });
  const name = `:${number}`;
  while (!existsSync(`/tmp/.X11-unix/X${number}`)) await sleep(10);
  const manager = spawnBound('openbox', ['--sm-disable'], {
    detached: true,
    env: { ...process.env, DISPLAY: name },
  });
  manager.once('error', () => {});
  for (const child of [xvfb, manager]) child.unref();
  // The window manager exits with its display.
  return { name, stop: () => void xvfb.kill() };
}

/**
 * Spawns a child that the OS kills when this process exits, even if this process is killed.
 * @param {string} command
 * @param {readonly string[]} args
 * @param {import('node:child_process').SpawnOptions} options
 */
export function spawnBound(command, args, options = {}) {
  return spawn('setpriv', ['--pdeathsig', 'KILL', command, ...args], {
    stdio: 'ignore',
    ...options,
  });
}
