import { join } from 'node:path';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { microsoftEmail, startMicrosoft } from '#standin/publishing/microsoft';
import { readBuildSettings } from '../shell/settings/build-settings';
import { CustomStore } from './custom-store';
import { refresh, signIn, signOut } from './sharepoint';
import { askForConsent } from './sign-in-window';

vi.mock('./sign-in-window', () => ({ askForConsent: vi.fn() }));
// The factory runs during the imports, before `folder` has a value. `getPath` reads it only when
// called, which is later.
vi.mock('electron', async () => ({
  ...(await import('../shell/testing/electron')),
  app: { getPath: () => folder },
  net: { fetch },
  safeStorage: {
    // Without a key store, `CustomStore` keeps values in memory only, so no token reaches the file
    // and a new store starts without one.
    isAsyncEncryptionAvailable: async () => false,
    getSelectedStorageBackend: () => 'basic_text',
  },
}));

const folder = mkdtempSync(join(tmpdir(), 'sharepoint-'));
const microsoft = await startMicrosoft();
const config = microsoft.settings;
writeFileSync(join(folder, 'settings.json'), JSON.stringify(microsoft.buildSettings));
readBuildSettings(join(folder, 'settings.json'));
let store: CustomStore;

beforeEach(() => {
  store = new CustomStore({ fileName: 'preferences.json' });
  answerConsent('Allow');
});
afterAll(async () => {
  await microsoft.close();
  rmSync(folder, { recursive: true });
});

/** Follows the link of that name. Without one, the window was closed. */
function answerConsent(name: string): void {
  // Takes the parameters straight from the link's address, as the real window would from the
  // redirect, without requesting it. The address stands in markup, so "&amp;" must become "&"
  // first.
  vi.mocked(askForConsent).mockImplementation(async ({ url }) => {
    const page = await (await fetch(url)).text();
    const link = new RegExp(`href="([^"]+)">${name}`).exec(page)?.[1];
    return link ? new URL(link.replaceAll('&amp;', '&')).searchParams : null;
  });
}

test('rotated tokens are stored, a passing failure keeps them, and an invalid grant drops them', async () => {
  expect(await signIn(config, store)).toMatchObject({ userEmail: microsoftEmail });
  await refresh(config, store);
  // Hits only the next token request: the refresh after it succeeds, which shows that the token
  // was kept.
  microsoft.fail(/token/, 503);
  expect(await refresh(config, store)).toBeNull();
  // The limit is 3,000,000 ms, or 50 minutes, from now.
  expect((await refresh(config, store))?.tokenExpiry).toBeGreaterThan(Date.now() + 3_000_000);
  microsoft.identity.refreshTokens.clear();
  expect(await refresh(config, store)).toBeNull();
  expect(await store.get('sharepoint-auth')).toBeUndefined();
});

test('a refresh that ends after the sign-out stores nothing', async () => {
  await signIn(config, store);
  // The refresh is called first but still waits for its answer when the sign-out is called, so
  // storing its new token would undo the sign-out.
  await Promise.all([refresh(config, store), signOut(store)]);
  expect(await store.get('sharepoint-auth')).toBeUndefined();
});

test.each([
  ['Deny', 'Authentication failed: access_denied - Declined'],
  ['Close', 'Authentication window was closed by the user.'],
])('"%s" fails the sign-in', async (answer, message) => {
  // The page has no link named "Close", so that case yields null, like a closed window.
  answerConsent(answer);
  await expect(signIn(config, store)).rejects.toThrow(message);
});
