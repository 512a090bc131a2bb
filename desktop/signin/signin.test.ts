/*
 * Tests the encrypted token store and the Google sign-in built on it, with Electron replaced by a
 * fake and Google by a local service. The mocked Electron reads its folder, key store and account
 * from the shared `system` object, which tests change to act as another user or a machine without
 * a key store. Each test starts with an empty folder. The sign-in tests open a fake window, emit
 * the redirect that would follow the user's consent, and then check the answer, the stored tokens
 * or the window.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { type Google, startGoogle } from '../../standin/google/service';
import { readBuildSettings } from '../shell/settings/build-settings';
import { BrowserWindow, Preventable } from '../shell/testing/electron';
import { CustomStore } from './custom-store';
import { refresh, signIn, signOut } from './google';

/**
 * Vitest moves `vi.mock` calls above the imports, so the state that the mock uses has to be
 * hoisted as well.
 */
const system = vi.hoisted(() => ({ folder: '', hasKeyStore: true, account: 'anna:' }));

vi.mock('electron', async () => {
  const electron = await import('../shell/testing/electron');
  return {
    ...electron,
    app: Object.assign(electron.app, { getPath: () => system.folder }),
    net: { fetch },
    safeStorage: {
      isAsyncEncryptionAvailable: async () => true,
      getSelectedStorageBackend: () => (system.hasKeyStore ? 'kwallet6' : 'basic_text'),
      encryptStringAsync: async (text: string) => Buffer.from(system.account + text),
      async decryptStringAsync(bytes: Buffer) {
        // Stands in for a key that belongs to one account: text written as `anna:secret` cannot be
        // read once the account is `bob:`.
        if (!bytes.toString().startsWith(system.account)) throw new Error('Wrong key');
        return { result: bytes.toString().slice(system.account.length) };
      },
    },
  };
});

/**
 * Each call makes a new store, so a test reads what has reached the file and not what an earlier
 * store holds in memory.
 */
const openStore = () => new CustomStore({ fileName: 'preferences.json' });
const fileContent = () => readFileSync(openStore().path, 'utf8');

// Resets all three members, since tests change them and the object outlives each test. Vitest runs
// the returned function as cleanup.
beforeEach(() => {
  const folder = mkdtempSync(join(tmpdir(), 'signin-'));
  Object.assign(system, { folder, hasKeyStore: true, account: 'anna:' });
  return () => rmSync(folder, { recursive: true });
});

describe('the preferences file', () => {
  const sharePoint = { refreshToken: 'secret', userEmail: 'anna@example.org' };

  // The email stays readable in the file while the token does not. Reading as another account
  // gives undefined and also removes the entry, which leaves `{}`.
  test('holds tokens encrypted, and drops those that another account wrote', async () => {
    await openStore().set('sharepoint-auth', sharePoint);
    expect(fileContent()).toContain(sharePoint.userEmail);
    expect(fileContent()).not.toContain('secret');
    expect(await openStore().get('sharepoint-auth')).toEqual(sharePoint);
    system.account = 'bob:';
    expect(await openStore().get('sharepoint-auth')).toBeUndefined();
    expect(fileContent()).toBe('{}');
  });

  // The old token must leave the file although the new one cannot be written there. Otherwise it
  // would be back in use after a restart.
  test('without a key store, a token lasts for the run and displaces the stored one', async () => {
    await openStore().set('google-refresh-token', 'old');
    system.hasKeyStore = false;
    const store = openStore();
    await store.set('google-refresh-token', 'new');
    expect(await store.get('google-refresh-token')).toBe('new');
    expect(fileContent()).toBe('{}');
  });

  test('a deletion is not overtaken by the encryption of an earlier write', async () => {
    const store = openStore();
    // Both calls start before either has finished. The deletion was asked for last, so it has to
    // win even though encrypting takes the write longer.
    await Promise.all([
      store.set('google-refresh-token', 'a'),
      store.delete('google-refresh-token'),
    ]);
    expect(fileContent()).toBe('{}');
  });

  // Covers text that is not JSON, and JSON that is not an object. In each case the next write
  // succeeds and leaves only its own key.
  test.each(['{ broken', '["a"]', 'null'])('%s counts as empty', async (content) => {
    writeFileSync(openStore().path, content);
    await openStore().set('youtube-refresh-token', 'a');
    expect(Object.keys(JSON.parse(fileContent()))).toEqual(['youtube-refresh-token']);
  });
});

describe('signing in to Google', () => {
  let google: Google;
  let store: CustomStore;

  beforeEach(async () => {
    google = await startGoogle();
    // The settings come from the service just started, so they have to be read before a test signs
    // in.
    readBuildSettings(google.env.VELDO_SETTINGS);
    store = openStore();
    return google.close;
  });

  // Starts a sign-in and leaves it waiting for consent. The window and its URL are read right
  // after the call, so `signIn` has to open the window before it first waits for anything.
  function startSignIn(flow: 'google' | 'youtube') {
    const load = vi.spyOn(BrowserWindow.prototype, 'loadURL') as ReturnType<typeof vi.fn>;
    onTestFinished(() => load.mockRestore());
    const answer = signIn(flow, store);
    const window = BrowserWindow.getAllWindows().at(-1);
    const query = new URL(load.mock.lastCall?.[0]).searchParams;
    // The default is worked out at each call: the service decides on the captured consent query
    // and gives the URL to redirect to.
    const redirect = (url = google.accounts.decide(query)) =>
      window?.webContents.emit('will-redirect', Object.assign(new Preventable(), { url }));
    return { answer, window, redirect };
  }

  function connect(flow: 'google' | 'youtube') {
    const { answer, redirect } = startSignIn(flow);
    redirect();
    return answer;
  }

  test('Drive and YouTube get their own scope, and sign out apart', async () => {
    await connect('google');
    await connect('youtube');
    // Only Google's token goes. The YouTube token still refreshes, and the service accepts it for
    // uploads but not for Drive.
    await signOut('google', store);
    expect(await refresh('google', store)).toBeNull();
    const header = `Bearer ${(await refresh('youtube', store))?.access_token}`;
    expect(() => google.accounts.authorize(header, 'youtube.upload')).not.toThrow();
    expect(() => google.accounts.authorize(header, 'drive')).toThrow('insufficient');
  });

  test('a closed window gives null, but not after the first redirect', async () => {
    const closed = startSignIn('google');
    closed.window?.close();
    expect(await closed.answer).toBeNull();

    const { answer, window, redirect } = startSignIn('google');
    // The first redirect settles the sign-in, so neither the later refusal nor the closing window
    // may replace its result.
    redirect();
    redirect('http://localhost/callback?error=access_denied');
    window?.close();
    expect(await answer).toHaveProperty('access_token');
  });

  test('a page that cannot be loaded closes the window and fails the sign-in', async () => {
    const { answer, window } = startSignIn('google');
    const fail = (code: number, isMainFrame: boolean) =>
      window?.webContents.emit(
        'did-fail-load',
        {},
        code,
        'ERR_X',
        'https://a.example',
        isMainFrame,
      );
    // Neither an aborted load in the main frame nor a failure in a subframe may end the sign-in.
    // The same -106 in the main frame does.
    fail(-3, true);
    fail(-106, false);
    expect(window?.isDestroyed()).toBe(false);
    fail(-106, true);
    expect((await answer)?.error_description).toContain('ERR_X');
    // The window is destroyed a moment after the answer, outside the navigation event, hence the
    // polling.
    await expect.poll(() => window?.isDestroyed()).toBe(true);
  });

  test.each([
    ['a broken connection', 'disconnect', 'fetch failed'],
    ['a proxy page', { status: 502, body: '<html>' }, 'status 502'],
  ] as const)('%s after the consent fails the sign-in', async (_name, failure, reason) => {
    // Set before the consent, because the token request follows the redirect directly.
    google.fail(/^POST \/token/, failure);
    const answer = await connect('google');
    expect(answer?.error_description).toContain(reason);
  });

  test.each([
    ['a broken connection', 'disconnect'],
    ['a proxy page', { status: 502, body: '<html>' }],
    ['a passing error', { status: 503, body: '{"error":"temporarily_unavailable"}' }],
  ] as const)('%s keeps the refresh token', async (_name, failure) => {
    await connect('google');
    google.fail(/^POST \/token/, failure);
    // The failure hits one request only. The second refresh succeeds, which shows that the first
    // one did not delete the token.
    expect(await refresh('google', store)).toBeNull();
    expect(await refresh('google', store)).toHaveProperty('access_token');
  });

  // The counterpart to the passing failures above: once the grant itself is refused, the token is
  // useless and has to leave the file.
  test('a revoked grant deletes the refresh token', async () => {
    await connect('google');
    google.accounts.revokeAll();
    expect(await refresh('google', store)).toBeNull();
    expect(fileContent()).toBe('{}');
  });
});
