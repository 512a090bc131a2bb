/*
 * Hands addresses and files to the desktop through xdg-open and gio. With STANDIN_CONTROL set, the
 * three ways of opening are recorded in handedOver instead.
 */
import { execFile } from 'node:child_process';
import { dirname } from 'node:path';
import { promisify } from 'node:util';
import { type HandedOver, handedOver } from './outside';

const run = promisify(execFile);

async function open(to: HandedOver['to'], target: string) {
  if (process.env.STANDIN_CONTROL) handedOver.push({ to, target });
  else await run('xdg-open', [to === 'showItemInFolder' ? dirname(target) : target]);
}

export const shell = {
  openExternal: (url: string) => open('openExternal', url),
  // Never rejects: the promise gives '' for success and the error text otherwise.
  openPath: (path: string) =>
    open('openPath', path).then(
      () => '',
      (error: unknown) => String(error),
    ),
  showItemInFolder: (path: string) => void open('showItemInFolder', path).catch(() => {}),
  trashItem: async (path: string) => {
    await run('gio', ['trash', path]);
  },
  beep: () => void process.stdout.write('\u0007'),
};
