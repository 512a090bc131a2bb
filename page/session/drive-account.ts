/** The Google account that keeps copies of guides. Its access token lives only here, in memory. */
import { create } from 'zustand';
import { type AccessToken, accessTokenOf, needsRenewal } from '#model/account/access-token';
import type { DriveFolder, TokenAnswer } from '#model/account/google';
import { googleConfiguration } from '#page/outside/configuration';
import { desktop } from '#page/outside/desktop';
import {
  fetchGoogleProfile,
  type GoogleProfile,
  signInToDrive,
  signOutFromDrive,
} from '#page/outside/drive/account';
import { showAlert } from '#page/ui/overlays/modals';
import { currentSession, onSessionChange, useSession } from './session';
import { updateUserSettings } from './settings';

interface DriveAccount {
  readonly isGapiSignedIn: boolean;
  readonly gapiUser: GoogleProfile | null;
}

export const useDriveAccount = create<DriveAccount>(() => ({
  isGapiSignedIn: false,
  gapiUser: null,
}));

let token: AccessToken | undefined;
/** The refresh under way, which all callers share. */
let renewal: Promise<AccessToken | undefined> | undefined;
/** Counts sign-outs, so that an answer to an earlier request signs nobody in again. */
let generation = 0;

/** The folder for copies of guides; undefined unless Drive is signed in and a folder is chosen. */
export function activeDriveFolder(): DriveFolder | undefined {
  if (!useDriveAccount.getState().isGapiSignedIn) return undefined;
  return currentSession().userSettings.googleDriveFolder;
}

export function useIsCloudEnabled(): boolean {
  const isSignedIn = useDriveAccount((account) => account.isGapiSignedIn);
  const hasFolder = useSession((session) => !!session.userSettings.googleDriveFolder);
  return isSignedIn && hasFolder;
}

/** Signs in without a window whenever a user arrives or the network returns. Returns the stop function. */
export function keepDriveSignedIn(): () => void {
  const signInSilently = () => {
    if (googleConfiguration() && currentSession().user && !token) void renew();
  };
  addEventListener('online', signInSilently);
  const unsubscribe = onSessionChange(({ user }, before) => {
    if (user?.uid === before.user?.uid) return;
    markSignedOut();
    signInSilently();
  });
  return () => {
    unsubscribe();
    removeEventListener('online', signInSilently);
  };
}

export async function signInToGoogle(): Promise<void> {
  const startedIn = generation;
  try {
    const answer = await signInToDrive();
    if (!answer) console.warn('The Google sign-in gave no token.');
    else if (startedIn === generation) install(answer);
  } catch (error) {
    console.error('The Google sign-in failed:', error);
    showAlert('Google Sign-In failed. Please check the console for details.');
  }
}

/** Ends the grant at Google, and forgets the refresh token and the folder. */
export function signOutFromGoogle(): void {
  if (token) void signOutFromDrive(token.value);
  desktop.googleSignOut();
  markSignedOut();
  void updateUserSettings({ googleDriveFolder: null });
}

/** Returns a token that is valid for some minutes yet. Ask before every request. */
export async function getGoogleAccessToken(): Promise<string> {
  // Work that waited for its user goes on while the silent sign-in is still under way.
  if (!token) await renewal;
  if (!token) throw new Error('User is not signed in to Google Drive.');
  if (!needsRenewal(token, Date.now())) return token.value;
  const startedIn = generation;
  const renewed = await renew();
  if (renewed) return renewed.value;
  // The network may just be down, so the grant and the folder stay.
  if (startedIn === generation) markSignedOut();
  throw new Error('Could not refresh Google session. Please sign in again.');
}

function renew(): Promise<AccessToken | undefined> {
  const startedIn = generation;
  renewal ??= desktop
    .googleRefreshToken()
    .catch((error: unknown) => {
      console.error('Error refreshing Google token:', error);
      return null;
    })
    .then((answer) => {
      if (startedIn !== generation) return undefined;
      renewal = undefined;
      return install(answer);
    });
  return renewal;
}

function install(answer: TokenAnswer | null): AccessToken | undefined {
  const received = accessTokenOf(answer, Date.now());
  if (!received) return undefined;
  token = received;
  useDriveAccount.setState({ isGapiSignedIn: true });
  void loadProfile(received);
  return received;
}

async function loadProfile(owner: AccessToken): Promise<void> {
  const gapiUser = await fetchGoogleProfile(owner.value);
  if (token === owner) useDriveAccount.setState({ gapiUser });
}

function markSignedOut(): void {
  generation++;
  token = undefined;
  renewal = undefined;
  useDriveAccount.setState({ isGapiSignedIn: false, gapiUser: null });
}
