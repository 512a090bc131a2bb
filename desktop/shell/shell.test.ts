import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import type { WebContents as RealContents } from 'electron';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, describe, expect, test, vi } from 'vitest';
import { buildSetting, neededSetting, readBuildSettings } from './build-settings';
import { admitPage } from './bridge';
import { followDownloads, opensByItself, placeFor } from './downloads';
import { keepOnPage, mayOpenOutside, samePage } from './links';
import { menuTemplate } from './menus';
import { guideFileIn } from './opened-files';
import { mayUse } from './permissions';
import { spellingLanguage } from './spelling';
import { runSteps } from './startup';
import { Preventable, WebContents, session, shell } from './testing/electron';

vi.mock('electron', () => import('./testing/electron'));

const folder = mkdtempSync(join(tmpdir(), 'veldo-shell-'));
afterAll(() => rmSync(folder, { recursive: true }));

test('a step that fails does not keep the next ones from running', async () => {
  const lines = vi.spyOn(console, 'log').mockImplementation(() => {});
  const ran: string[] = [];
  await runSteps([
    { name: 'one', run: () => Promise.reject(new Error('no tray')) },
    { name: 'two', run: () => ran.push('two') },
  ]);
  expect(ran).toEqual(['two']);
  expect(lines.mock.calls.flat().join()).toMatch(/^\[main .*Z\] .*one: no tray$/);
  lines.mockRestore();
});

test('build settings: a broken file is not quoted, a missing one configures nothing', () => {
  const file = join(folder, 'settings.json');
  readBuildSettings(file);
  expect(() => neededSetting('PROXY_URL', 'The AI service')).toThrow(
    'The AI service is not configured.',
  );
  writeFileSync(file, '{"GOOGLE_CLIENT_SECRET": "hush",}');
  expect(() => readBuildSettings(file)).toThrow(/^(?!.*hush)/s);
  writeFileSync(file, '{"GOOGLE_CLIENT_ID": "id"}');
  readBuildSettings(file);
  expect(buildSetting('GOOGLE_CLIENT_ID')).toBe('id');
});

describe('downloads', () => {
  test.each([
    ['guide.PDF', true],
    ['guide.md', true],
    ['guide.gif', false],
    ['guide.veld', false],
    ['pdf', false],
  ])('%s goes to the default folder: %s', (name, goes) => {
    expect(placeFor(name, folder)).toBe(goes ? join(folder, name) : undefined);
    expect(placeFor(name, null)).toBeUndefined();
  });

  test('a folder that is missing or takes no file, or no folder, leads to the question', () => {
    const file = join(folder, 'file');
    writeFileSync(file, '');
    chmodSync(file, 0o600);
    expect(placeFor('guide.pdf', join(folder, 'missing'))).toBeUndefined();
    expect(placeFor('guide.pdf', file)).toBeUndefined();
    // Like a folder on Windows, this one says that the administrator may write.
    expect(placeFor('guide.pdf', '/proc')).toBeUndefined();
  });

  test('only the windows of the program save something', () => {
    followDownloads();
    const saves = (kind?: Parameters<typeof admitPage>[1]) => {
      const [event, page] = [new Preventable(), new WebContents()];
      if (kind) admitPage(page as unknown as RealContents, kind, page.url);
      const item = { getFilename: () => 'guide.gif', once: () => undefined };
      session.defaultSession.emit('will-download', event, item, page);
      return !event.prevented;
    };
    expect([saves('main'), saves('recorder'), saves('picker'), saves()]).toEqual([
      true,
      true,
      false,
      false,
    ]);
  });

  test('guide files are never opened', () => {
    expect(opensByItself('/a/guide.pdf', true)).toBe(true);
    expect(opensByItself('/a/guide.pdf', false)).toBe(false);
    expect(opensByItself('/a/guide.VELD', true)).toBe(false);
  });
});

test('the system opens web and mail addresses and the privacy settings, nothing else', () => {
  const privacy = 'x-apple.systempreferences:com.apple.preference.security';
  expect(
    [
      'https://example.com/?a=b',
      'HTTP://example.com',
      'mailto:a@b.c',
      'ftp://example.com/x',
      `${privacy}?Privacy_ScreenCapture`,
      privacy,
    ].filter((address) => !mayOpenOutside(address)),
  ).toEqual([]);
  expect(
    [
      'file:///etc/passwd',
      'javascript:alert(1)',
      'app://main/index.html',
      'ms-msdt:/id',
      '/usr/bin/x',
      'x-apple.systempreferences:com.apple.preferences.sharing',
      '',
    ].filter(mayOpenOutside),
  ).toEqual([]);
});

test('a window stays on its page: links go to the system or nowhere', () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  const page = new WebContents();
  keepOnPage(page as unknown as RealContents, 'app://main/index.html');
  const leaves = (url: string) => {
    const event = Object.assign(new Preventable(), { url });
    page.emit('will-navigate', event);
    return !event.prevented;
  };
  expect(leaves('app://main/index.html?view=main')).toBe(true);
  for (const url of ['https://a.example/', 'file:///etc/hostname', 'app://main/assets/a.png'])
    expect(leaves(url)).toBe(false);
  expect(page.openWindow({ url: 'https://b.example/' })).toEqual({ action: 'deny' });
  expect(page.openWindow({ url: 'file:///etc/hostname' })).toEqual({ action: 'deny' });
  expect(shell.opened).toEqual(['https://a.example/', 'https://b.example/']);
  vi.restoreAllMocks();
});

test('a page is the same whatever its query and fragment', () => {
  const page = 'app://main/index.html';
  expect(samePage(`${page}?view=recorder#a`, page)).toBe(true);
  expect(samePage('app://main/assets/veldo-logo.svg', page)).toBe(false);
  expect(samePage(`blob:${page}`, page)).toBe(false);
  expect(samePage('data:text/html,a?1', 'data:text/html,a?2')).toBe(false);
});

test('a command line names a guide file from the folder in which it was typed', () => {
  expect(guideFileIn(['veldo', '--flag', 'a b.veld', 'c.veld'], '/home/x')).toBe(
    '/home/x/a b.veld',
  );
  expect(guideFileIn(['veldo', '/abs/a.veld'], '/home/x')).toBe('/abs/a.veld');
  expect(guideFileIn(['veldo', 'a.VELD', 'a.veldb'], '/home/x')).toBeUndefined();
});

test('only the own pages use camera, screen and clipboard', () => {
  expect(mayUse('media', 'app://main/index.html')).toBe(true);
  for (const permission of ['media', 'display-capture', 'clipboard-read']) {
    expect(mayUse(permission, 'https://example.com/')).toBe(false);
  }
  expect(mayUse('loopback-network', 'https://example.com/')).toBe(true);
});

test.each([
  ['es-ES', ['en-US', 'es-ES', 'es'], 'es-ES'],
  ['es-ES', ['en-US', 'es', 'es-MX'], 'es'],
  ['eu', ['en-US', 'eu-ES'], 'eu-ES'],
  ['ja-JP', ['en-US'], undefined],
])('spelling in %s of %j is checked as %s', (code, available, language) => {
  expect(spellingLanguage(code, available)).toBe(language);
});

test('only macOS has menus', () => {
  expect(menuTemplate('linux', 'VELDO')).toBeNull();
  expect(menuTemplate('darwin', 'VELDO')?.map(({ label }) => label)).toEqual(['VELDO', 'Edición']);
});
