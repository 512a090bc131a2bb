import type { ChildProcess } from 'node:child_process';
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { spawnBound } from '../../../scripts/display.mjs';
import { findChromium } from '../../../scripts/find-program.mjs';
import { poll } from '../poll';
import { DevTools } from './devtools';

export interface Chromium {
  readonly devTools: DevTools;
  readonly process: ChildProcess;
  /** Evaluates a script in the extension, where `chrome.windows` and `chrome.tabs` are available. */
  readonly inExtension: (script: string) => Promise<unknown>;
}

interface Options {
  readonly userData: string;
  /** The port that serves the app's custom schemes. */
  readonly port: number;
  /** Opens a port that others can attach to; its address is written to `debuggingAddressFile`. */
  readonly debuggable: boolean;
}

/** The temporary title that marks a window for capture. */
export const chosenForCapture = '@chosen-for-capture@';

const profileOf = (userData: string) => join(userData, 'chromium');
export const debuggingAddressFile = (userData: string) =>
  join(profileOf(userData), 'DevToolsActivePort');

const appSwitches: string[] = [];

/** Passes a switch of the program on to Chromium. As in Electron, it has no effect once that has started. */
export function appendSwitch(name: string, value?: string): void {
  appSwitches.push(value === undefined ? `--${name}` : `--${name}=${value}`);
}

export async function launchChromium({ userData, port, debuggable }: Options): Promise<Chromium> {
  const profile = profileOf(userData);
  const binary = findChromium();
  if (!binary) throw new Error('Chromium is not installed');
  writePreferences(profile);
  const extension = writeExtension(profile);
  rmSync(debuggingAddressFile(userData), { force: true });

  const flags = [
    // Windows are found and moved through X11, under Wayland too.
    '--ozone-platform=x11',
    `--user-data-dir=${profile}`,
    '--no-startup-window',
    '--keep-alive-for-test',
    '--remote-debugging-pipe',
    ...(debuggable ? ['--remote-debugging-port=0'] : []),
    '--enable-unsafe-extension-debugging',
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    '--test-type',
    '--no-first-run',
    '--no-default-browser-check',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync',
    '--disable-quic',
    '--password-store=basic',
    // Otherwise Chromium deletes a page's whole database when the disk is nearly full.
    '--unlimited-storage',
    // The app handles unresponsive pages itself.
    '--disable-hang-monitor',
    '--disable-backgrounding-occluded-windows',
    '--disable-renderer-backgrounding',
    // The app is told that the scale factor is 1.
    '--force-device-scale-factor=1',
    // Electron lets pages reach this machine.
    '--disable-features=LocalNetworkAccessChecks',
    // The app's window-open handler decides instead.
    '--disable-popup-blocking',
    '--autoplay-policy=no-user-gesture-required',
    `--host-resolver-rules=MAP *.localhost:80 127.0.0.1:${port}`,
    // Skip the picker: match "Entire screen" or "Screen 1", and the window with the marker title.
    '--auto-select-desktop-capture-source=creen',
    `--auto-select-window-capture-source-by-title=${chosenForCapture}`,
    ...appSwitches,
    ...(process.env.STANDIN_FLAGS?.split(' ').filter(Boolean) ?? []),
  ];
  // Chromium would outlive a closed pipe. Its own process group shields it from the app's Ctrl+C.
  const child = spawnBound(binary, flags, {
    detached: true,
    stdio: ['ignore', 'ignore', process.env.STANDIN_LOG ? 'inherit' : 'ignore', 'pipe', 'pipe'],
  });
  const failed = new Promise<never>((_, reject) => {
    child.once('error', (cause) => reject(new Error('Chromium did not start', { cause })));
    child.once('exit', (code) => reject(new Error(`Chromium ended with code ${code}`)));
  });
  failed.catch(() => {});

  const devTools = new DevTools(child.stdio[3] as Writable, child.stdio[4] as Readable);
  const inExtension = await Promise.race([loadExtension(devTools, extension), failed]);
  return { devTools, process: child, inExtension };
}

function writePreferences(profile: string) {
  const file = join(profile, 'Default/Preferences');
  if (existsSync(file)) return;
  mkdirSync(join(profile, 'Default'), { recursive: true });
  const automaticDownloads = { automatic_downloads: 1 };
  // The app zooms its pages to 0.9; presetting it gives the first paint the right size.
  const zoom = { last_modified: '0', zoom_level: Math.log(0.9) / Math.log(1.2) };
  const preferences = {
    browser: { custom_chrome_frame: false },
    download_bubble: { partial_view_enabled: false },
    // No password or translation prompts in the app's windows.
    credentials_enable_service: false,
    translate: { enabled: false },
    profile: {
      default_content_setting_values: automaticDownloads,
      password_manager_enabled: false,
    },
    partition: { per_host_zoom_levels: { x: { 'main.app.localhost': zoom } } },
  };
  writeFileSync(file, JSON.stringify(preferences));
}

/** Only an extension can open windows without tabs and address bar, and set a page's zoom. */
function writeExtension(profile: string): string {
  const folder = join(profile, 'shell-extension');
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, 'worker.js'), '');
  const manifest = {
    manifest_version: 3,
    name: 'shell',
    version: '1',
    permissions: ['tabs', 'debugger'],
    host_permissions: ['<all_urls>'],
    background: { service_worker: 'worker.js' },
  };
  writeFileSync(join(folder, 'manifest.json'), JSON.stringify(manifest));
  return folder;
}

async function loadExtension(devTools: DevTools, path: string) {
  let worker: string | undefined;
  const unsubscribe = devTools.on('Target.targetCreated', ({ targetInfo }) => {
    if (targetInfo.type === 'service_worker' && targetInfo.url.startsWith('chrome-extension:'))
      worker = targetInfo.targetId;
  });
  await devTools.send('Target.setDiscoverTargets', { discover: true });
  await devTools.send('Extensions.loadUnpacked', { path });
  const targetId = await poll('the extension', () => worker);
  unsubscribe();
  const target = await devTools.attach(targetId);
  const run = (script: string) => target.evaluate(script);
  await poll('the worker of the extension', async () =>
    (await run('typeof chrome')) === 'object' ? true : undefined,
  );
  return run;
}
