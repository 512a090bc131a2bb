import type { ChildProcess } from 'node:child_process';
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { spawnBound } from '../../scripts/display.mjs';
import { findChromium } from '../../scripts/find-program.mjs';
import { DevTools } from './devtools';
import { poll } from './poll';

export interface Chromium {
  readonly devTools: DevTools;
  readonly process: ChildProcess;
  /** Runs a script where `chrome.windows` and `chrome.tabs` are. */
  readonly inExtension: (script: string) => Promise<unknown>;
}

interface Options {
  readonly userData: string;
  /** Where the program's own schemes are served. */
  readonly port: number;
  /** Opens a port that others can attach to; its address is written to `debuggingAddressFile`. */
  readonly debuggable: boolean;
}

/** What a window is called for the moment in which it is chosen for a recording. */
export const chosenForCapture = '@chosen-for-capture@';

const profileOf = (userData: string) => join(userData, 'chromium');
export const debuggingAddressFile = (userData: string) =>
  join(profileOf(userData), 'DevToolsActivePort');

export async function launchChromium({ userData, port, debuggable }: Options): Promise<Chromium> {
  const profile = profileOf(userData);
  const binary = findChromium();
  if (!binary) throw new Error('Chromium is not installed');
  writePreferences(profile);
  const extension = writeExtension(profile);
  rmSync(debuggingAddressFile(userData), { force: true });

  const flags = [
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
    // Else Chromium deletes a page's whole database when the disk is nearly full.
    '--unlimited-storage',
    // The program itself says what to do about a page that does not respond.
    '--disable-hang-monitor',
    '--disable-backgrounding-occluded-windows',
    '--disable-renderer-backgrounding',
    // The program is told that a point is a pixel.
    '--force-device-scale-factor=1',
    // Electron lets pages reach this machine.
    '--disable-features=LocalNetworkAccessChecks',
    // The program is asked instead.
    '--disable-popup-blocking',
    '--autoplay-policy=no-user-gesture-required',
    `--host-resolver-rules=MAP *.localhost:80 127.0.0.1:${port}`,
    // Without a choice for a person: "Entire screen" or "Screen 1", and the window that has the name.
    '--auto-select-desktop-capture-source=creen',
    `--auto-select-window-capture-source-by-title=${chosenForCapture}`,
    ...(process.env.STANDIN_FLAGS?.split(' ').filter(Boolean) ?? []),
  ];
  // Chromium would outlive a closed pipe. In a group of its own it doesn't hear a Ctrl+C for the program.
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
  // The program shows its pages at 0.9; known here, the very first paint has that size already.
  const zoom = { last_modified: '0', zoom_level: Math.log(0.9) / Math.log(1.2) };
  const preferences = {
    browser: { custom_chrome_frame: false },
    download_bubble: { partial_view_enabled: false },
    // No offer to keep passwords or to translate over the program's own windows.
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

/** Windows without tabs and address bar, and the zoom of a page, are to be had through an extension only. */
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
  const stopLooking = devTools.on('Target.targetCreated', ({ targetInfo }) => {
    if (targetInfo.type === 'service_worker' && targetInfo.url.startsWith('chrome-extension:'))
      worker = targetInfo.targetId;
  });
  await devTools.send('Target.setDiscoverTargets', { discover: true });
  await devTools.send('Extensions.loadUnpacked', { path });
  const targetId = await poll('the extension', () => worker);
  stopLooking();
  const target = await devTools.attach(targetId);
  const run = (script: string) => target.evaluate(script);
  await poll('the worker of the extension', async () =>
    (await run('typeof chrome')) === 'object' ? true : undefined,
  );
  return run;
}
