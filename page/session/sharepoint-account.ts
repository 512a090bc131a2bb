/** The Microsoft account that publishes to SharePoint. Its access token lives only here, in memory. */
import { create } from 'zustand';
import { type AccessToken, needsRenewal } from '#model/account/access-token';
import { isSharePointConfigured } from '#model/account/integrations';
import type { SharePointSignIn } from '#model/account/microsoft';
import { messageOf } from '#model/errors';
import { desktop } from '#page/outside/desktop';
import { showAlert } from '#page/ui/overlays/modals';
import { currentSession, onSessionChange } from './session';

/** `userEmail` is set while an account is signed in. */
export const useSharePointAccount = create<{ readonly userEmail?: string }>(() => ({}));

let token: AccessToken | undefined;
/** The refresh under way, which all callers share, since each one rotates the refresh token. */
let renewal: Promise<AccessToken | undefined> | undefined;
/** Counts sign-outs, so that an answer to an earlier request signs nobody in again. */
let generation = 0;

export function isSharePointSignedIn(): boolean {
  return token !== undefined;
}

/** Signs in without a window when the settings change or the network returns. Returns the stop function. */
export function keepSharePointSignedIn(): () => void {
  const signInSilently = () => {
    if (!token)
      renew().catch((error: unknown) => console.error('SharePoint silent sign-in failed:', error));
  };
  addEventListener('online', signInSilently);
  const unsubscribe = onSessionChange(({ user, userSettings }, before) => {
    const isSameSite = userSettings.sharepointSettings === before.userSettings.sharepointSettings;
    if (!isSameSite || user?.uid !== before.user?.uid) markSignedOut();
    if (userSettings !== before.userSettings) signInSilently();
  });
  return () => {
    unsubscribe();
    removeEventListener('online', signInSilently);
  };
}

export async function signInToSharePoint(): Promise<void> {
  const config = storedConfig();
  if (!config)
    return showAlert(
      'SharePoint Site URL, Client ID, and Tenant ID must be configured in settings.',
    );
  const startedIn = generation;
  try {
    const result = await desktop.sharepointLogin(config);
    if (startedIn === generation) install(result);
  } catch (error) {
    console.error('SharePoint sign-in failed:', error);
    showAlert(`SharePoint sign-in failed: ${messageOf(error)}`);
  }
}

export async function signOutFromSharePoint(): Promise<void> {
  try {
    await desktop.sharepointLogout();
  } catch (error) {
    console.error('Error during SharePoint sign out:', error);
  }
  markSignedOut();
}

/** Returns a token that is valid for some minutes yet. */
export async function getSharePointAccessToken(): Promise<string> {
  if (!currentSession().userDocument) throw new Error('SharePoint is not configured.');
  const valid = token && !needsRenewal(token, Date.now()) ? token : await renew();
  if (valid) return valid.value;
  // The settings must offer the sign-in that the message asks for.
  markSignedOut();
  throw new Error(
    'SharePoint authentication required or token expired. Please sign in again via the settings panel.',
  );
}

function storedConfig() {
  const { siteUrl, clientId, tenantId } = currentSession().userSettings.sharepointSettings;
  const config = { clientId, tenantId, siteUrl };
  return isSharePointConfigured(config) ? config : undefined;
}

async function renew(): Promise<AccessToken | undefined> {
  const config = storedConfig();
  if (!config) return undefined;
  const startedIn = generation;
  renewal ??= desktop
    .sharepointRefreshToken(config)
    .then((result) => (result && startedIn === generation ? install(result) : undefined))
    .finally(() => {
      if (startedIn === generation) renewal = undefined;
    });
  return renewal;
}

function install({ accessToken, tokenExpiry, userEmail }: SharePointSignIn): AccessToken {
  token = { value: accessToken, expiresAt: tokenExpiry };
  useSharePointAccount.setState({ userEmail });
  return token;
}

function markSignedOut(): void {
  generation++;
  token = undefined;
  renewal = undefined;
  useSharePointAccount.setState({ userEmail: undefined });
}
