// npm start: prepares the machine where needed and starts the program. Arguments go to the program.
import { spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { setUp } from './setup.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));
setUp('start');

const { electronBinary } = await import('./electron-binary.mjs');
const binary = await electronBinary();
const isLinux = process.platform === 'linux';
const flags = [
  ...(isLinux && process.getuid?.() === 0 ? ['--no-sandbox'] : []),
  // The app requests X11 too, but Electron may choose a platform before the app's script runs.
  ...(isLinux ? ['--ozone-platform=x11'] : []),
];
const [program, launchArgs] = binary
  ? [binary, [...flags, root]]
  : [process.execPath, ['-r', `${root}out/standin/register.js`, `${root}out/desktop/main.js`]];
console.log(
  binary
    ? 'Starting on Electron.'
    : 'Electron cannot be had here: starting on the installed Chromium.',
);

const env = { ...process.env };
if (isLinux && !env.DISPLAY && !env.WAYLAND_DISPLAY) {
  const { startVirtualDisplay } = await import('./display.mjs');
  ({ name: env.DISPLAY } = await startVirtualDisplay());
  console.log(`No display found: showing the program on a virtual one, ${env.DISPLAY}.`);
}

const child = spawn(program, [...launchArgs, ...process.argv.slice(2)], { stdio: 'inherit', env });
let signalled = false;
for (const signal of /** @type {const} */ (['SIGINT', 'SIGTERM', 'SIGHUP']))
  process.on(signal, () => {
    if (signalled) return child.kill('SIGKILL');
    signalled = true;
    console.log('The program asks before it closes. Once more ends it at once.');
    return child.kill(signal);
  });
child.once('exit', (code, signal) => process.exit(code ?? (signal ? 1 : 0)));
