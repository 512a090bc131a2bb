import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import { electronBinary } from './electron-binary.mjs';
import { installNpmPackages } from './npm-packages.mjs';

/** The folder of a project that is set up here, in place of this one. */
const project = vi.hoisted(() => ({
  root: '',
  run: (_command: readonly string[]): boolean => false,
}));

vi.mock('./run.mjs', async () => {
  project.root = mkdtempSync(join(tmpdir(), 'veldo-setup-'));
  return { ...project, run: (command: readonly string[]) => project.run(command), fail: vi.fn() };
});

function write(file: string, content: object | string) {
  const path = join(project.root, file);
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, JSON.stringify(content));
}

beforeEach(() => {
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
    requests++;
    socket.end('HTTP/1.1 403 Forbidden\r\n\r\n');
  });
  await once(proxy.listen(0, '127.0.0.1'), 'listening');
  const { port } = proxy.address() as AddressInfo;
  const own = ['HTTPS_PROXY', 'https_proxy', 'NO_PROXY', 'no_proxy', 'npm_config_noproxy'];
  for (const name of own) vi.stubEnv(name, undefined);
  vi.stubEnv('npm_config_https_proxy', `http://127.0.0.1:${port}`);
  // An archive that this machine has already would need no download.
  vi.stubEnv('XDG_CACHE_HOME', project.root);

  expect(await electronBinary()).toBeUndefined();
  expect(requests).toBe(1);
  expect(await electronBinary()).toBeUndefined();
  expect(requests).toBe(1);
  proxy.close();
});

test('on Windows a binary of get-windows that could not be had is tried again for another version only', () => {
  vi.stubGlobal('process', { ...process, platform: 'win32' });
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
  expect(start('1.0.0')).toEqual({ builds: 0, warnings: 1 });
  build.mockImplementation(() => {
    write('node_modules/get-windows/lib/binding/napi-9-win32-x64/node-get-windows.node', '');
    return true;
  });
  expect(start('1.0.1')).toEqual({ builds: 1, warnings: 0 });
  expect(start('1.0.1')).toEqual({ builds: 0, warnings: 0 });
});
