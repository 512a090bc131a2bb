/*
 * Checks what the setup does when downloads fail, in a temporary project folder that stands in for
 * the real root. The Electron tests let a real child process try the download against a local
 * server that refuses it, then count the requests that arrive. The get-windows test starts no
 * process: it replaces `run` and counts its calls and the warnings. All tests share the one
 * folder, so markers written by one are still there for the next.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import { electronBinary, electronFailedMarker } from './electron-binary.mjs';
import { installNpmPackages } from './npm-packages.mjs';

/** The folder of a project that is set up here, in place of this one. */
const project = vi.hoisted(() => ({
  root: '',
  run: (_command: readonly string[]): boolean => false,
}));

// The root must be set in here, because the setup modules compute their marker paths from it while
// they are imported.
vi.mock('./run.mjs', async () => {
  project.root = mkdtempSync(join(tmpdir(), 'veldo-setup-'));
  // The wrapper looks up `project.run` at each call, so a spy set later in a test takes effect.
  return { ...project, run: (command: readonly string[]) => project.run(command), fail: vi.fn() };
});

function write(file: string, content: object | string) {
  const path = join(project.root, file);
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, JSON.stringify(content));
}

/** The settings that a machine may have for its network. */
const networkSettings = [
  'HTTPS_PROXY',
  'https_proxy',
  'NO_PROXY',
  'no_proxy',
  'NODE_EXTRA_CA_CERTS',
  'npm_config_https_proxy',
  'npm_config_proxy',
  'npm_config_noproxy',
  'npm_config_cafile',
];

beforeEach(() => {
  // The download's child process inherits these variables, so a proxy or certificate of the
  // machine would change the result.
  for (const name of networkSettings) vi.stubEnv(name, undefined);
  // An archive that this machine has already would need no download.
  vi.stubEnv('XDG_CACHE_HOME', project.root);
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
});
afterAll(() => rmSync(project.root, { recursive: true }));

test("Electron is downloaded through npm's proxy, and after a failure not again at each start", async () => {
  let requests = 0;
  const proxy = createServer().on('connect', (_request, socket) => {
    // Refusing the tunnel ends the download here, before anything is asked of an outside host.
    requests++;
    socket.end('HTTP/1.1 403 Forbidden\r\n\r\n');
  });
  await once(proxy.listen(0, '127.0.0.1'), 'listening');
  const { port } = proxy.address() as AddressInfo;
  vi.stubEnv('npm_config_https_proxy', `http://127.0.0.1:${port}`);

  expect(await electronBinary()).toBeUndefined();
  expect(requests).toBe(1);
  // The first failure left its reason in the marker file, so this call returns without a second
  // request.
  expect(await electronBinary()).toBeUndefined();
  expect(requests).toBe(1);
  proxy.close();
});

test("Electron is downloaded where the network has certificates of its own, which npm's `cafile` names", async () => {
  // The previous test leaves this marker, and with it no download would be tried.
  rmSync(electronFailedMarker, { force: true });
  const [keyFile, certificateFile] = ['key.pem', 'certificate.pem'].map((name) =>
    join(project.root, name),
  ) as [string, string];
  const request = 'req -x509 -newkey rsa:2048 -nodes -subj /CN=localhost -addext'.split(' ');
  const files = ['subjectAltName=DNS:localhost', '-keyout', keyFile, '-out', certificateFile];
  execFileSync('openssl', [...request, ...files], { stdio: 'ignore' });
  const requested: string[] = [];
  const options = { key: readFileSync(keyFile), cert: readFileSync(certificateFile) };
  // A request gets here only after the client has accepted the certificate, so even a 404 shows
  // that `cafile` took effect.
  const mirror = createSecureServer(options, ({ url = '' }, response) => {
    requested.push(url);
    response.writeHead(404).end();
  });
  await once(mirror.listen(0, '127.0.0.1'), 'listening');
  const { port } = mirror.address() as AddressInfo;
  vi.stubEnv('npm_config_electron_mirror', `https://localhost:${port}/`);
  vi.stubEnv('npm_config_cafile', certificateFile);

  expect(await electronBinary()).toBeUndefined();
  expect(requested).toEqual([expect.stringMatching(/\/electron-.*\.zip$/)]);
  mirror.close();
});

test('on Windows a binary of get-windows that could not be had is tried again for another version only', () => {
  vi.stubGlobal('process', { ...process, platform: 'win32' });
  // Two equal records make the packages count as installed, so `npm ci` is skipped and `run` is
  // called for the rebuild alone.
  for (const file of ['package-lock.json', 'node_modules/.package-lock.json'])
    write(file, { packages: {} });
  const build = vi.spyOn(project, 'run').mockReturnValue(false);
  function start(version: string) {
    write('node_modules/get-windows/package.json', { version });
    vi.mocked(console.warn).mockClear();
    build.mockClear();
    installNpmPackages();
    return { builds: build.mock.calls.length, warnings: vi.mocked(console.warn).mock.calls.length };
  }
  expect(start('1.0.0')).toEqual({ builds: 1, warnings: 1 });
  expect(build.mock.lastCall?.[0]).toEqual(expect.arrayContaining(['rebuild', 'get-windows']));
  // The marker now holds 1.0.0: no new build, but the warning is repeated.
  expect(start('1.0.0')).toEqual({ builds: 0, warnings: 1 });
  build.mockImplementation(() => {
    write('node_modules/get-windows/lib/binding/napi-9-win32-x64/node-get-windows.node', '');
    return true;
  });
  // 1.0.1 differs from the marker, so it builds, finds the binary and returns before the warning.
  expect(start('1.0.1')).toEqual({ builds: 1, warnings: 0 });
  expect(start('1.0.1')).toEqual({ builds: 0, warnings: 0 });
});
