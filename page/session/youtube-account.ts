/** The Google account that videos are uploaded to. Its access token lives only here, in memory. */
import { create } from 'zustand';
import { type AccessToken, accessTokenOf, needsRenewal } from '#model/account/access-token';
import type { TokenAnswer } from '#model/account/google';
import type { YouTubeSettings } from '#model/account/integrations';
import { messageOf } from '#model/errors';
import { membersOf, stringOr } from '#model/json';
import { googleHosts } from '#page/outside/configuration';
import { desktop } from '#page/outside/desktop';
import { readJson } from '#page/outside/service-answer';
import { fetchFromService } from '#page/outside/web-service';
import { showAlert } from '#page/ui/overlays/modals';
import { currentTranslation } from '#page/ui/text/translation';
import { currentSession, onSessionChange } from './session';
import { updateUserSettings } from './settings';

/**
 * Tells components whether `token` below is set: connect and markSignedOut change the two
 * together. The token itself stays out of the store.
 */
export const useYouTubeAccount = create<{ readonly isConnected: boolean }>(() => ({
  isConnected: false,
}));

/**
 * Undefined while signed out. It may be about to expire, so getYouTubeAccessToken checks it before
 * handing it out.
 */
let token: AccessToken | undefined;
/** Counts sign-outs, so that an answer to an earlier request signs nobody in again. */
let generation = 0;

/** Signs in without a window when the settings change or the network returns. Returns the stop function. */
export function keepYouTubeSignedIn(): () => void {
  const signInSilently = () => {
    // The stored address shows that this user connected an account before; without one there is
    // nothing to renew. A token in hand ends the call too, so the settings that connect writes do
    // not set off another sign-in.
    if (token || !currentSession().userSettings.youtubeSettings?.userEmail) return;
    connect(() => desktop.youtubeRefreshToken()).catch((error: unknown) =>
      console.error('Error during YouTube silent sign-in:', error),
    );
  };
  addEventListener('online', signInSilently);
  const unsubscribe = onSessionChange(({ user, userSettings }, before) => {
    // Comes before the silent sign-in: a token left by the previous user would make signInSilently
    // return early, and the new user's account would stay unconnected.
    if (user?.uid !== before.user?.uid) markSignedOut();
    if (userSettings !== before.userSettings) signInSilently();
  });
  return () => {
    unsubscribe();
    removeEventListener('online', signInSilently);
  };
}

export async function signInToYouTube(): Promise<void> {
  try {
    await connect(() => desktop.youtubeOauth2());
  } catch (error) {
    console.error('Error during signInToYouTube:', error);
    showAlert(currentTranslation().t('youtube.settings.signInFailed', messageOf(error)));
  }
}

export function signOutFromYouTube(): void {
  desktop.youtubeSignOut();
  markSignedOut();
  // Clears the stored address as well. With it in place, the next change of settings or return of
  // the network would sign in again.
  void updateUserSettings({ youtubeSettings: {} });
}

/** Returns a token that is valid for some minutes yet. A failed renewal keeps the account: the network may be down. */
export async function getYouTubeAccessToken(): Promise<string> {
  if (!token) throw new Error('YouTube not connected');
  if (!needsRenewal(token, Date.now())) return token.value;
  // Remembered across the await. If it is 3 here and a sign-out makes it 4 meanwhile, the renewed
  // token is dropped and the caller gets an error.
  const startedIn = generation;
  const renewed = accessTokenOf(await desktop.youtubeRefreshToken(), Date.now());
  if (startedIn !== generation) throw new Error('YouTube not connected');
  if (!renewed) throw new Error('Could not refresh YouTube session. Try again, or sign in again.');
  token = renewed;
  return renewed.value;
}

/**
 * Shared by the silent sign-in and the one with a window, which differ only in how they ask for
 * the token. An answer without a usable token ends quietly; one with an error throws.
 */
async function connect(requestToken: () => Promise<TokenAnswer | null>): Promise<void> {
  const startedIn = generation;
  const answer = await requestToken();
  if (answer?.error) throw new Error(answer.error_description ?? answer.error);
  const received = accessTokenOf(answer, Date.now());
  if (!received) return;
  // The profile is fetched before anything is stored, so a failure here leaves the account as it
  // was.
  const youtubeSettings = await fetchProfile(received.value);
  // Checked after both awaits, since a sign-out may fall into either. From here on nothing waits,
  // so the token and the flag are set as one step.
  if (startedIn !== generation) return;
  token = received;
  useYouTubeAccount.setState({ isConnected: true });
  void updateUserSettings({ youtubeSettings });
}

async function fetchProfile(accessToken: string): Promise<YouTubeSettings> {
  const url = `${googleHosts().api}/oauth2/v1/userinfo?alt=json`;
  const response = await fetchFromService({ name: 'google' }, url, {
    headers: { Authorization: `Bearer ${accessToken}` },
  });
  if (!response.ok) throw new Error('Failed to fetch YouTube user profile.');
  const { email, name, picture } = membersOf(await readJson(response, 'Google'));
  return {
    userEmail: stringOr(email, ''),
    userName: stringOr(name, ''),
    userPicture: stringOr(picture, ''),
  };
}

function markSignedOut(): void {
  // Raised even when no token is held, because a request may still be under way and must find that
  // its generation has passed.
  generation++;
  token = undefined;
  useYouTubeAccount.setState({ isConnected: false });
}
