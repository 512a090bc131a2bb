/*
 * Tests how the Drive account fetches, shares, renews and drops its access token, with queued
 * answers in place of the desktop's refresh. Signing in a pretended user makes the running
 * keepDriveSignedIn take the next answer, so an answer has to be queued first. The account's state
 * outlives a test, hence the cleanup after each.
 */
import { beforeEach, expect, test, vi } from 'vitest';

vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('./settings', () => ({ updateUserSettings: vi.fn<() => void>() }));
vi.mock('#page/outside/drive/account');
// An empty object is enough, as the silent sign-in only asks whether there is a configuration.
vi.mock('#page/outside/configuration', () => ({ googleConfiguration: () => ({}) }));

import type { TokenAnswer } from '#model/account/google';
import { signOutFromDrive } from '#page/outside/drive/account';
import {
  getGoogleAccessToken,
  keepDriveSignedIn,
  signOutFromGoogle,
  useDriveAccount,
} from './drive-account';
import { beginSession, updateSession } from './session';
import { updateUserSettings } from './settings';
import { pretendSignIn, testAccount } from './testing/sign-in';

const googleRefreshToken = vi.fn<() => Promise<TokenAnswer | null>>();
const googleSignOut = vi.fn<() => void>();
const network = new EventTarget();
const isSignedIn = () => useDriveAccount.getState().isGapiSignedIn;
const token = (value: string, minutes = 60) => ({ access_token: value, expires_in: minutes * 60 });

beforeEach(() => {
  vi.resetAllMocks();
  vi.stubGlobal('desktopApi', { googleRefreshToken, googleSignOut });
  vi.stubGlobal('addEventListener', network.addEventListener.bind(network));
  vi.stubGlobal('removeEventListener', network.removeEventListener.bind(network));
  googleRefreshToken.mockResolvedValue(null);
  const stop = keepDriveSignedIn();
  return () => {
    // Goes before stop, since the listener that drops the token has to hear that the user left.
    beginSession(null);
    stop();
  };
});

async function signInWith(answer: TokenAnswer) {
  googleRefreshToken.mockResolvedValueOnce(answer);
  pretendSignIn('anna');
  await expect.poll(isSignedIn).toBe(true);
}

// Six minutes are enough to reuse a token, four are not. Only one second answer is queued, so two
// separate refreshes would leave one caller with null and an error.
test.each([
  [6, 'first'],
  [4, 'second'],
])('a token with %i minutes left gives the %s one, to all callers', async (minutes, expected) => {
  await signInWith(token('first', minutes));
  googleRefreshToken.mockResolvedValueOnce(token('second'));
  const tokens = await Promise.all([getGoogleAccessToken(), getGoogleAccessToken()]);
  expect(tokens).toEqual([expected, expected]);
});

test('a request made as a user arrives waits for the silent sign-in', async () => {
  googleRefreshToken.mockResolvedValueOnce(token('first'));
  pretendSignIn('anna');
  expect(await getGoogleAccessToken()).toBe('first');
});

test('a failed refresh forgets nothing, does not loop, and is made up for once online', async () => {
  await signInWith(token('first', 1));
  await expect(getGoogleAccessToken()).rejects.toThrow('Could not refresh Google session');
  // The user stays the same, so this starts no refresh: the two calls counted below are the
  // sign-in and the failed renewal.
  updateSession({ userDocument: testAccount('anna', { theme: 'dark' }) });
  expect(isSignedIn()).toBe(false);
  expect(googleRefreshToken).toHaveBeenCalledTimes(2);
  for (const forget of [signOutFromDrive, googleSignOut, updateUserSettings])
    expect(forget).not.toHaveBeenCalled();

  googleRefreshToken.mockResolvedValueOnce(token('second'));
  network.dispatchEvent(new Event('online'));
  await expect.poll(isSignedIn).toBe(true);
});

test('signing out revokes and forgets, and a late refresh does not undo it', async () => {
  await signInWith(token('first', 1));
  googleRefreshToken.mockResolvedValueOnce(token('late'));
  // Runs up to the refresh request before it returns, so the sign-out on the next line raises the
  // generation while the answer is still due.
  const pending = getGoogleAccessToken();
  signOutFromGoogle();
  await expect(pending).rejects.toThrow('Could not refresh');
  expect(isSignedIn()).toBe(false);
  expect(signOutFromDrive).toHaveBeenCalledWith('first');
  expect(updateUserSettings).toHaveBeenCalledWith({ googleDriveFolder: null });
});
