// npm start: prepares the machine where needed and starts the program. Arguments go to the program.
import { spawn } from 'node:child_process';
import { existsSync, readFileSync, statSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { electronFlags, signalAction } from './setup/decisions.mjs';
import { fail, root } from './setup/run.mjs';
import { setUpToStart } from './setup.mjs';

const { platform } = process;
const args = process.argv.slice(2);
const env = { ...process.env };
// Some editors set it in their terminals, and Electron would start as plain Node.
delete env.ELECTRON_RUN_AS_NODE;
const hasDisplay = platform !== 'linux' || !!(env.DISPLAY || env.WAYLAND_DISPLAY);

const binary = await setUpToStart(hasDisplay);
const [program = '', ...launchArgs] = binary ? electronCommand(binary) : standinCommand();
console.log(binary ? 'Starting on Electron.' : 'Starting on the installed Chromium.');

if (!hasDisplay) {
  const { startVirtualDisplay } = await import('./display.mjs');
  ({ name: env.DISPLAY } = await startVirtualDisplay());
  console.log(`No display found: showing the program on a virtual one, ${env.DISPLAY}.`);
}

// In its own process group the program gets a Ctrl+C only from here: a second one would kill Electron before
// it can ask. Windows has no signal that a program could answer with a question.
const forwardsSignals = platform !== 'win32';
const child = spawn(program, [...launchArgs, ...args], {
  stdio: 'inherit',
  env,
  detached: forwardsSignals,
});
if (forwardsSignals) forwardSignals();
child.once('error', (error) => fail(`The program could not be started: ${error.message}`));
child.once('exit', (code, signal) => process.exit(code ?? (signal ? 1 : 0)));

function standinCommand() {
  const register = join(root, 'out/standin/register.js');
  return [process.execPath, '-r', register, join(root, 'out/desktop/main.js')];
}

/** @param {string} electron */
function electronCommand(electron) {
  const path = join(dirname(electron), 'chrome-sandbox');
  const stats = statSync(path, { throwIfNoEntry: false });
  const launch = electronFlags({
    platform,
    args,
    // The virtual display is X11 too.
    hasX11: !hasDisplay || !!env.DISPLAY,
    isRoot: process.getuid?.() === 0,
    userNamespacesRestricted:
      kernelSetting('apparmor_restrict_unprivileged_userns') === '1' ||
      kernelSetting('unprivileged_userns_clone') === '0',
    helper: stats && { path, uid: stats.uid, mode: stats.mode },
  });
  if ('error' in launch) return fail(launch.error);
  if (launch.notice) console.warn(launch.notice);
  return [electron, ...launch.flags, resolve(root)];
}

/** @param {string} name */
function kernelSetting(name) {
  const file = `/proc/sys/kernel/${name}`;
  return existsSync(file) ? readFileSync(file, 'utf8').trim() : undefined;
}

function forwardSignals() {
  /** @type {number | undefined} */
  let firstAt;
  for (const signal of /** @type {const} */ (['SIGINT', 'SIGTERM', 'SIGHUP']))
    process.on(signal, () => {
      const action = signalAction(firstAt === undefined ? undefined : Date.now() - firstAt);
      firstAt ??= Date.now();
      if (action === 'kill') child.kill('SIGKILL');
      if (action !== 'forward') return;
      child.kill(signal);
      // After SIGHUP there is no terminal to write to.
      if (signal !== 'SIGHUP')
        console.log('The program asks before it closes. Once more ends it at once.');
    });
}
