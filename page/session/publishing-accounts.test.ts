/*
 * Tests how the YouTube and SharePoint accounts get, reuse, renew and drop their access tokens as
 * the session changes. The session module is real, while the desktop API, the profile request, the
 * alerts and the settings writes are fakes, so a test drives the accounts with updateSession and
 * beginSession and scripts the answers. Account state sits in module variables that outlive a
 * test, so the hooks reset the fakes, sign in 'ann' and end the session afterwards.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { fetchFromService } from '#page/outside/web-service';
import { showAlert } from '#page/ui/overlays/modals';
import { beginSession, updateSession } from './session';
import { updateUserSettings } from './settings';
import {
  getSharePointAccessToken,
  isSharePointSignedIn,
  keepSharePointSignedIn,
} from './sharepoint-account';
import { pretendSignIn, testAccount } from './testing/sign-in';
import {
  getYouTubeAccessToken,
  keepYouTubeSignedIn,
  signInToYouTube,
  useYouTubeAccount,
} from './youtube-account';

vi.mock('#page/ui/overlays/modals', () => ({ showAlert: vi.fn() }));
vi.mock('./settings', () => ({ updateUserSettings: vi.fn() }));
vi.mock('#page/outside/web-service', () => ({ fetchFromService: vi.fn() }));

const MINUTE_MS = 60_000;
const api = {
  youtubeOauth2: vi.fn(),
  youtubeRefreshToken: vi.fn(),
  sharepointRefreshToken: vi.fn(),
};
const sharepointSettings = { siteUrl: 'https://firm.example', clientId: 'one', tenantId: 't' };

beforeEach(() => {
  vi.resetAllMocks();
  vi.mocked(fetchFromService).mockResolvedValue(Response.json({ email: 'ann@firm.example' }));
  vi.stubGlobal('desktopApi', api);
  vi.stubGlobal('addEventListener', vi.fn());
  vi.stubGlobal('removeEventListener', vi.fn());
  pretendSignIn('ann');
});
afterEach(() => beginSession(null));

test('YouTube: an expiring token is renewed, and a failed renewal keeps the account', async () => {
  onTestFinished(keepYouTubeSignedIn());
  api.youtubeRefreshToken.mockResolvedValueOnce({ access_token: 'old', expires_in: 240 });
  updateSession({
    userDocument: testAccount('ann', { youtubeSettings: { userEmail: 'ann@firm.example' } }),
  });
  await expect.poll(() => useYouTubeAccount.getState().isConnected).toBe(true);

  // The null fails the first renewal, and the account must still be able to use the next answer.
  // The third request finds the queue empty, so it passes only by reusing 'new', which has 3600
  // seconds left, where 240 led to a renewal.
  api.youtubeRefreshToken
    .mockResolvedValueOnce(null)
    .mockResolvedValueOnce({ access_token: 'new', expires_in: 3600 });
  await expect(getYouTubeAccessToken()).rejects.toThrow('Could not refresh');
  expect([await getYouTubeAccessToken(), await getYouTubeAccessToken()]).toEqual(['new', 'new']);
  expect(updateUserSettings).toHaveBeenCalledOnce();
  beginSession(null);
  await expect(getYouTubeAccessToken()).rejects.toThrow('YouTube not connected');
});

test.each([
  ['the user closes its window', null, 200, 0],
  ['Google refuses the client', { error: 'invalid_client' }, 200, 1],
  ['the profile cannot be read', { access_token: 'new' }, 500, 1],
])('YouTube: signing in, %s', async (_case, answer, profileStatus, alerts) => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  api.youtubeOauth2.mockResolvedValue(answer);
  vi.mocked(fetchFromService).mockResolvedValue(new Response('{}', { status: profileStatus }));
  await signInToYouTube();
  expect(showAlert).toHaveBeenCalledTimes(alerts);
  expect(useYouTubeAccount.getState().isConnected).toBe(false);
});

test('SharePoint: other settings keep the sign-in, and a new configuration renews it', async () => {
  onTestFinished(keepSharePointSignedIn());
  // The client ID serves as the token, to show which configuration it was obtained with.
  api.sharepointRefreshToken.mockImplementation(async ({ clientId }) => ({
    accessToken: clientId,
    userEmail: 'a',
    tokenExpiry: Date.now() + 6 * MINUTE_MS,
  }));
  updateSession({ userDocument: testAccount('ann', { sharepointSettings }) });
  expect(await getSharePointAccessToken()).toBe('one');
  // The settings copy is equal but not identical. updateSession keeps the old reference for equal
  // parts, so the account listener sees the same site and keeps the token.
  updateSession({
    userDocument: testAccount('ann', {
      sharepointSettings: { ...sharepointSettings },
      theme: 'dark',
    }),
  });
  expect(isSharePointSignedIn()).toBe(true);
  expect(api.sharepointRefreshToken).toHaveBeenCalledOnce();

  updateSession({
    userDocument: testAccount('ann', {
      sharepointSettings: { ...sharepointSettings, clientId: 'two' },
    }),
  });
  // Checked before any await: the listener has dropped token 'one' at once, and the refresh for
  // 'two' has not resolved yet.
  expect(isSharePointSignedIn()).toBe(false);
  expect(await getSharePointAccessToken()).toBe('two');
  beginSession(null);
  await expect(getSharePointAccessToken()).rejects.toThrow('SharePoint is not configured.');
});
