/** Signing in to SharePoint with the app registration of the user's organisation: a public client with PKCE. */
import type { TokenAnswer } from '#model/account/google';
import type { SharePointSettings } from '#model/account/integrations';
import type { SharePointSignIn } from '#model/account/microsoft';
import { messageOf } from '#model/errors';
import { membersOf, stringOr, tryParseJson } from '#model/json';
import { handle } from '../shell/bridge';
import { log } from '../shell/log';
import { microsoftHosts } from '../shell/settings/microsoft-settings';
import type { CustomStore } from './custom-store';
import { createPkcePair, requestTokens } from './oauth';
import { askForConsent } from './sign-in-window';

/**
 * The entry under this key holds the refresh token and the user's email. Access tokens go to the
 * caller and are not stored here.
 */
const STORE_KEY = 'sharepoint-auth';
const GRAPH_SCOPES = 'Sites.ReadWrite.All Files.ReadWrite.All';
const SIGN_IN_SCOPES = `offline_access ${GRAPH_SCOPES}`;
const REFRESH_SCOPES = `${GRAPH_SCOPES} offline_access`;

/**
 * Failures reach the caller in two ways: a failed login rejects with the error, while a failed
 * refresh gives null and leaves its reason in the log.
 */
export function registerSharePointHandlers(store: CustomStore): void {
  handle('sharepointLogin', (config) => signIn(config, store));
  handle('sharepointRefreshToken', (config) => refresh(config, store));
  handle('sharepointLogout', () => signOut(store));
}

/**
 * Runs the authorization code flow: consent in a window first, then the exchange of the code for
 * tokens. Errors from `askForCode` are thrown before the `try`, so a closed window is not logged
 * as an exchange error.
 */
export async function signIn(
  config: SharePointSettings,
  store: CustomStore,
): Promise<SharePointSignIn> {
  if (!config.siteUrl) throw new Error('SharePoint Site URL is required for authentication.');
  // Only the challenge goes into the consent URL. The verifier is held back until the exchange,
  // where it proves that the code is redeemed by the program that asked for it.
  const { verifier, challenge } = createPkcePair();
  // The same address has to be sent with the consent request and the token request, since OAuth
  // compares the two. `askForConsent` also waits for it to recognise the end of the flow.
  const redirectUrl = `${microsoftHosts().login}/common/oauth2/nativeclient`;
  const code = await askForCode(config, redirectUrl, challenge);
  try {
    const answer = await requestTokens(endpoint(config, 'token'), {
      client_id: config.clientId,
      scope: SIGN_IN_SCOPES,
      code,
      redirect_uri: redirectUrl,
      grant_type: 'authorization_code',
      code_verifier: verifier,
    });
    throwIfRefused(answer);
    // The email is read before anything is stored, so a token without one fails the sign-in and
    // leaves an earlier entry as it was.
    const userEmail = emailIn(answer.access_token ?? '');
    if (answer.refresh_token)
      await store.set(STORE_KEY, { refreshToken: answer.refresh_token, userEmail });
    return resultOf(answer, userEmail);
  } catch (error) {
    log(`SharePoint Token Exchange Error: ${messageOf(error)}`);
    throw error;
  }
}

async function askForCode(
  config: SharePointSettings,
  redirectUrl: string,
  challenge: string,
): Promise<string> {
  const query = new URLSearchParams({
    client_id: config.clientId,
    response_type: 'code',
    redirect_uri: redirectUrl,
    response_mode: 'query',
    scope: SIGN_IN_SCOPES,
    code_challenge: challenge,
    code_challenge_method: 'S256',
  });
  const url = `${endpoint(config, 'authorize')}?${query}`;
  const redirect = await askForConsent({ title: 'SharePoint Sign In', url, redirectUrl });
  // Null means that the window was closed before any redirect. A redirect without a code is a
  // refusal, and its query holds the reason.
  if (!redirect) throw new Error('Authentication window was closed by the user.');
  const code = redirect.get('code');
  if (code) return code;
  throw new Error(
    `Authentication failed: ${redirect.get('error')} - ${redirect.get('error_description')}`,
  );
}

/**
 * Gets a new access token without showing a window. Every failure ends as null, a missing
 * configuration included, so callers need no `catch` but cannot tell the causes apart.
 */
export async function refresh(
  config: SharePointSettings | undefined,
  store: CustomStore,
): Promise<SharePointSignIn | null> {
  try {
    if (!config) throw new Error('Configuration object was not provided.');
    if (!config.siteUrl) throw new Error('Site URL is required.');
    const stored = await store.get(STORE_KEY);
    if (!stored?.refreshToken) {
      log('SharePoint Refresh: No refresh token found in store.');
      return null;
    }
    const answer = await requestTokens(endpoint(config, 'token'), {
      client_id: config.clientId,
      scope: REFRESH_SCOPES,
      refresh_token: stored.refreshToken,
      grant_type: 'refresh_token',
    });
    // This has to come before `throwIfRefused`, which would leave the method before a token
    // refused with `invalid_grant` is deleted.
    await updateStoredToken(store, stored.refreshToken, answer);
    throwIfRefused(answer);
    return resultOf(answer, stored.userEmail);
  } catch (error) {
    log(`SharePoint Token Refresh Error: ${messageOf(error)}`);
    return null;
  }
}

async function updateStoredToken(
  store: CustomStore,
  sentToken: string,
  answer: TokenAnswer,
): Promise<void> {
  const stored = await store.get(STORE_KEY);
  // The user has signed out, or in again, while the request was under way.
  if (stored?.refreshToken !== sentToken) return;
  // Only this error removes the entry. After any other, such as `temporarily_unavailable`, the
  // token stays for a later attempt.
  if (answer.error === 'invalid_grant') {
    await store.delete(STORE_KEY);
    log('SharePoint refresh token was invalid. It has been cleared from storage.');
  } else if (answer.refresh_token && answer.refresh_token !== sentToken) {
    // The spread keeps `userEmail`, which later refreshes return from the store instead of reading
    // it from the access token.
    await store.set(STORE_KEY, { ...stored, refreshToken: answer.refresh_token });
    log('SharePoint refresh token was rotated and has been updated in the store.');
  }
}

export async function signOut(store: CustomStore): Promise<void> {
  await store.delete(STORE_KEY);
  log('SharePoint auth data cleared from store.');
}

function endpoint({ tenantId }: SharePointSettings, name: 'authorize' | 'token'): string {
  // Encoding keeps the tenant within one path segment: `a/b` becomes `a%2Fb`.
  return `${microsoftHosts().login}/${encodeURIComponent(tenantId)}/oauth2/v2.0/${name}`;
}

function throwIfRefused({ error, error_description }: TokenAnswer): void {
  if (error) throw new Error(`${error}: ${error_description}`);
}

/** The access token is a JSON Web Token. Its claims are only displayed, so its signature is not checked. */
function emailIn(accessToken: string): string {
  // The parts are header, payload and signature, separated by dots. Text without a dot has no
  // payload and is rejected.
  const [, payload] = accessToken.split('.');
  if (payload === undefined) throw new Error('Invalid access token format.');
  const claims = membersOf(tryParseJson(Buffer.from(payload, 'base64url').toString()));
  const email = stringOr(claims.upn, '') || stringOr(claims.email, '');
  if (!email) throw new Error('Could not extract user email from token.');
  return email;
}

/**
 * The expiry is a time in milliseconds: an `expires_in` of 3600 gives now plus 3,600,000. Without
 * that member the token counts as expired at once.
 */
function resultOf(answer: TokenAnswer, userEmail: string): SharePointSignIn {
  if (!answer.access_token) throw new Error('Invalid access token format.');
  return {
    userEmail,
    accessToken: answer.access_token,
    refreshToken: answer.refresh_token,
    tokenExpiry: Date.now() + (answer.expires_in ?? 0) * 1000,
  };
}
