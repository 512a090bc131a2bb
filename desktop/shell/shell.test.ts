/*
 * Checks the small rules of the desktop process: startup, settings, downloads, links, permissions,
 * spelling and menus. The code under test gets the fake Electron, and the tests import the same
 * objects, so they can emit events on the session and read which addresses the shell was given.
 * Build settings and the fake's records are module state that outlives a test, so the order of
 * steps matters where they are used.
 */
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import type { WebContents as RealContents } from 'electron';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, describe, expect, test, vi } from 'vitest';
import { buildSetting, requireSetting, readBuildSettings } from './settings/build-settings';
import { admitPage } from './bridge';
import { registerDownloadHandlers, shouldAutoOpen, defaultSavePath } from './downloads';
import { restrictNavigation, isSafeExternalUrl, samePage } from './links';
import { menuTemplate } from './menus';
import { guideFileIn } from './opened-files';
import { guardPermissions } from './pages/permissions';
import { spellingLanguage } from './spelling';
import { runSteps } from './startup';
import { Preventable, WebContents, session, shell } from './testing/electron';

vi.mock('electron', () => import('./testing/electron'));

const folder = mkdtempSync(join(tmpdir(), 'veldo-shell-'));
afterAll(() => rmSync(folder, { recursive: true }));

test('a failing startup step does not stop the following steps', async () => {
  // Silences the log and records it for the pattern below.
  const lines = vi.spyOn(console, 'log').mockImplementation(() => {});
  const ran: string[] = [];
  await runSteps([
    { name: 'one', run: () => Promise.reject(new Error('no tray')) },
    { name: 'two', run: () => ran.push('two') },
  ]);
  expect(ran).toEqual(['two']);
  // The dot matches no line break, so the pattern also fails if a stack trace is logged after the
  // message.
  expect(lines.mock.calls.flat().join()).toMatch(/^\[main .*Z\] .*one: no tray$/);
  lines.mockRestore();
});

test('build settings: a broken file is not quoted, a missing one configures nothing', () => {
  const file = join(folder, 'settings.json');
  // The file does not exist yet, so this returns early and the settings stay empty. It has to come
  // before the valid file below, since a missing file would not clear settings that were already
  // read.
  readBuildSettings(file);
  expect(() => requireSetting('PROXY_URL', 'The AI service')).toThrow(
    'The AI service is not configured.',
  );
  // The trailing comma makes this invalid JSON, and the secret in it must not reach the error
  // message.
  writeFileSync(file, '{"GOOGLE_CLIENT_SECRET": "hush",}');
  // The lookahead matches only a message without "hush"; the `s` flag lets it search past line
  // breaks.
  expect(() => readBuildSettings(file)).toThrow(/^(?!.*hush)/s);
  // Both parse without an error, but neither is a plain object. The array shows that the settings
  // inside it are not picked up.
  for (const text of ['null', '[{"PROXY_URL": "https://ai.example"}]']) {
    writeFileSync(file, text);
    expect(() => readBuildSettings(file)).toThrow('does not hold a JSON object');
  }
  // `JSON.parse` rejects a leading byte-order mark, so this passes only because the mark is
  // removed first.
  writeFileSync(file, '\uFEFF{"GOOGLE_CLIENT_ID": "id"}');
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
    // The extension decides, in any case of letters. The name "pdf" has none, so it does not count
    // as a PDF.
    expect(defaultSavePath(name, folder)).toBe(goes ? join(folder, name) : undefined);
    expect(defaultSavePath(name, null)).toBeUndefined();
  });

  test('the user is prompted when the default folder is missing, unwritable or unset', () => {
    const file = join(folder, 'file');
    writeFileSync(file, '');
    // Its owner may write to it, so a check for write access alone would take it for a usable
    // folder.
    chmodSync(file, 0o600);
    expect(defaultSavePath('guide.pdf', join(folder, 'missing'))).toBeUndefined();
    expect(defaultSavePath('guide.pdf', file)).toBeUndefined();
    // Like a folder on Windows, this one claims to be writable for the administrator.
    expect(defaultSavePath('guide.pdf', '/proc')).toBeUndefined();
  });

  test("only the app's own windows can download", () => {
    // Needed before the first `saves`: with no listener nothing would prevent the event, and every
    // page would seem allowed to download.
    registerDownloadHandlers();
    // Tells whether a download from a page of this kind goes ahead. Without a kind the page is
    // never admitted to the bridge, like a foreign one.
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
    expect(shouldAutoOpen('/a/guide.pdf', true)).toBe(true);
    expect(shouldAutoOpen('/a/guide.pdf', false)).toBe(false);
    expect(shouldAutoOpen('/a/guide.VELD', true)).toBe(false);
    expect(shouldAutoOpen('/a/all.veldb', true)).toBe(false);
  });
});

test('only web, mail and privacy settings URLs open externally', () => {
  const privacy = 'x-apple.systempreferences:com.apple.preference.security';
  // The filter keeps the URLs that are refused, so a failure shows which ones they are.
  expect(
    [
      'https://example.com/?a=b',
      'HTTP://example.com',
      'mailto:a@b.c',
      'ftp://example.com/x',
      `${privacy}?Privacy_ScreenCapture`,
      privacy,
    ].filter((url) => !isSafeExternalUrl(url)),
  ).toEqual([]);
  // The scheme of the system settings is not enough: the sharing pane is refused, though the
  // privacy pane above passes.
  expect(
    [
      'file:///etc/passwd',
      'javascript:alert(1)',
      'app://main/index.html',
      'ms-msdt:/id',
      '/usr/bin/x',
      'x-apple.systempreferences:com.apple.preferences.sharing',
      '',
    ].filter(isSafeExternalUrl),
  ).toEqual([]);
});

test('navigation is blocked: links open externally or not at all', () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  const page = new WebContents();
  restrictNavigation(page as unknown as RealContents);
  // True if the page may navigate away, that is, if no listener prevented the event.
  const leaves = (url: string) => {
    const event = Object.assign(new Preventable(), { url });
    page.emit('will-navigate', event);
    return !event.prevented;
  };
  // Even the app's own page is blocked as a target of navigation.
  expect(leaves('app://main/index.html?view=main')).toBe(false);
  for (const url of ['https://a.example/', 'file:///etc/hostname', 'app://main/assets/a.png'])
    expect(leaves(url)).toBe(false);
  // Calls the handler that `restrictNavigation` has installed; the fake's default would return
  // undefined.
  expect(page.openWindow({ url: 'https://b.example/' })).toEqual({ action: 'deny' });
  expect(page.openWindow({ url: 'file:///etc/hostname' })).toEqual({ action: 'deny' });
  // The two web addresses arrive in the order of the attempts. The file and app addresses were
  // blocked without being passed on.
  expect(shell.opened).toEqual(['https://a.example/', 'https://b.example/']);
  vi.restoreAllMocks();
});

test('page comparison ignores query and fragment', () => {
  const page = 'app://main/index.html';
  expect(samePage(`${page}?view=recorder#a`, page)).toBe(true);
  expect(samePage('app://main/assets/veldo-logo.svg', page)).toBe(false);
  // A blob URL contains the page's address but is a different document.
  expect(samePage(`blob:${page}`, page)).toBe(false);
  // In a data URL the text after the question mark cannot be ignored like a query.
  expect(samePage('data:text/html,a?1', 'data:text/html,a?2')).toBe(false);
});

test('a guide file on the command line is resolved against the working directory', () => {
  // The flag is skipped, the first guide file wins over "c.veld", and the space in its name is
  // kept.
  expect(guideFileIn(['veldo', '--flag', 'a b.veld', 'c.veld'], '/home/x')).toBe(
    '/home/x/a b.veld',
  );
  expect(guideFileIn(['veldo', '/abs/a.veld'], '/home/x')).toBe('/abs/a.veld');
  // Here the extension has to be in lower case, unlike in `shouldAutoOpen`, and a longer one that
  // merely begins the same does not count.
  expect(guideFileIn(['veldo', 'a.VELD', 'a.veldb'], '/home/x')).toBeUndefined();
});

test.each([
  ['media', 'app://main/index.html', true],
  ['media', 'https://example.com/', false],
  ['openExternal', 'https://example.com/', false],
  ['geolocation', 'app://main.example.com/', false],
])('the permission %s for %s: %s', (permission, requestingUrl, allowed) => {
  const [onRequest, onCheck, answer] = [vi.fn(), vi.fn(), vi.fn()];
  // The fake session is a bare event emitter, so the two setters have to be added before
  // `guardPermissions` calls them.
  Object.assign(session.defaultSession, {
    setPermissionRequestHandler: onRequest,
    setPermissionCheckHandler: onCheck,
  });
  guardPermissions();
  onRequest.mock.lastCall?.[0](null, permission, answer, { requestingUrl });
  expect(answer).toHaveBeenCalledWith(allowed);
  // The details are empty, so the check has to fall back on the origin, its third argument.
  expect(onCheck.mock.lastCall?.[0](null, permission, requestingUrl, {})).toBe(allowed);
});

test.each([
  ['es-ES', ['en-US', 'es-ES', 'es'], 'es-ES'],
  ['es-ES', ['en-US', 'es', 'es-MX'], 'es'],
  ['eu', ['en-US', 'eu-ES'], 'eu-ES'],
  ['ja-JP', ['en-US'], undefined],
])('spelling in %s of %j is checked as %s', (code, available, language) => {
  // An exact match wins. Otherwise the part before the hyphen is compared: "es-ES" is not in the
  // second list, and "es" is the first entry that starts with "es".
  expect(spellingLanguage(code, available)).toBe(language);
});

test('only macOS has menus', () => {
  expect(menuTemplate('linux', 'VELDO')).toBeNull();
  expect(menuTemplate('darwin', 'VELDO')?.map(({ label }) => label)).toEqual(['VELDO', 'Edición']);
});
