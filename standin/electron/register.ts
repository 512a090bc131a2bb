// Runs an Electron app on plain Node and the installed Chromium:
//
//   node -r ./out/standin/register.js out/desktop/main.js
//
// `require('electron')` then resolves to the module next to this file. Needs an X11 display with a window
// manager.
import Module from 'node:module';
import { join } from 'node:path';

type Load = (request: string, ...rest: unknown[]) => unknown;
const loader = Module as unknown as Record<'_load', Load>;
const { _load: load } = loader;
const standin = join(__dirname, 'electron.js');

Object.assign(loader, {
  _load: (request: string, ...rest: unknown[]) =>
    load.call(loader, request === 'electron' ? standin : request, ...rest),
});
