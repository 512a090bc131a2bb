import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';

/**
 * A virtual screen with a window manager, for machines without one. Both end with this process.
 * @param {string} size
 * @returns {Promise<string>} the value for DISPLAY
 */
export async function startVirtualDisplay(size = '1920x1080') {
  const number = await new Promise((resolve, reject) => {
    const xvfb = keep(
      'Xvfb',
      ['-displayfd', '3', '-screen', '0', `${size}x24`, '-nolisten', 'tcp'],
      {
        stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
      },
    );
    xvfb.once('error', reject);
    xvfb.once('exit', () => reject(new Error('Xvfb ended before it had a display')));
    xvfb.stdio[3]?.once('data', (text) => resolve(Number(text)));
  });
  const display = `:${number}`;
  const manager = keep('openbox', ['--sm-disable'], { env: { ...process.env, DISPLAY: display } });
  manager.once('error', () => {});
  while (!existsSync(`/tmp/.X11-unix/X${number}`)) await sleep(10);
  return display;
}

/** @type {(command: string, args: string[], options: import('node:child_process').SpawnOptions) => import('node:child_process').ChildProcess} */
function keep(command, args, options) {
  const child = spawn(command, args, { stdio: 'ignore', ...options });
  child.unref();
  process.once('exit', () => child.kill());
  return child;
}
