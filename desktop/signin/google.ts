/** Signing in to Google. Drive and YouTube keep separate refresh tokens, so each works without the other. */
import type { TokenAnswer } from '#model/account/google';
import { messageOf } from '#model/errors';
import { handle } from '../shell/bridge';
import { log } from '../shell/log';
import { buildSetting, requireSetting } from '../shell/settings/build-settings';
import { googleHosts } from '../shell/settings/google-settings';
import type { CustomStore } from './custom-store';
import { createPkcePair, requestTokens } from './oauth';
import { askForConsent, UnreachableError } from './sign-in-window';

const DEFAULT_REDIRECT_URL = 'http://localhost/callback';
/** Scopes are identifiers, not addresses: they stay the same whichever hosts are configured. */
const SCOPE_PREFIX = 'https://www.googleapis.com/auth/';

/**
 * `key` names the entry in the store. `scope` lacks the common prefix, which `signIn` puts in
 * front. `as const` keeps the keys literal, as the typed methods of the store need them.
 */
const flows = {
  google: { name: 'Google', scope: 'drive', key: 'google-refresh-token' },
  youtube: { name: 'YouTube', scope: 'youtube.upload', key: 'youtube-refresh-token' },
} as const;

type Flow = keyof typeof flows;

export function registerGoogleHandlers(store: CustomStore): void {
  handle('googleOauth2', () => signIn('google', store));
  handle('googleRefreshToken', () => refresh('google', store));
  handle('googleSignOut', () => signOut('google', store));
  handle('youtubeOauth2', () => signIn('youtube', store));
  handle('youtubeRefreshToken', () => refresh('youtube', store));
  handle('youtubeSignOut', () => signOut('youtube', store));
}

/** Returns null if the user refuses or closes the window, and for failures that only the log explains. */
export async function signIn(flow: Flow, store: CustomStore): Promise<TokenAnswer | null> {
  const { name, scope, key } = flows[flow];
  const redirectUrl = buildSetting('GOOGLE_REDIRECT_URL') ?? DEFAULT_REDIRECT_URL;
  try {
    // The verifier stays in this call until the code is exchanged. The consent page sees only its
    // hash, so the code alone does not suffice to get tokens.
    const { verifier, challenge } = createPkcePair();
    // `access_type` "offline" asks for a refresh token, and `prompt` "consent" makes Google issue
    // one again when the account has agreed before.
    const query = new URLSearchParams({
      client_id: client().client_id,
      response_type: 'code',
      redirect_uri: redirectUrl,
      scope: [scope, 'userinfo.profile', 'userinfo.email']
        .map((each) => SCOPE_PREFIX + each)
        .join(' '),
      code_challenge: challenge,
      code_challenge_method: 'S256',
      access_type: 'offline',
      prompt: 'consent',
    });
    const url = `${googleHosts().accounts}/o/oauth2/v2/auth?${query}`;
    const redirect = await askForConsent({ title: `${name} Sign In`, url, redirectUrl });
    if (!redirect) return null;
    const code = redirect.get('code');
    // A refusal arrives as a redirect without a code. This is no `UnreachableError`, so the catch
    // below logs it and returns null.
    if (!code) throw new Error(`No consent: ${redirect.get('error')}`);
    const answer = await requestTokens(tokenEndpoint(), {
      ...client(),
      code,
      redirect_uri: redirectUrl,
      grant_type: 'authorization_code',
      code_verifier: verifier,
    }).catch((cause: unknown) => {
      // Marks a failed exchange, such as a timeout, so that the caller gets an "unreachable"
      // answer with this text and not null.
      throw new UnreachableError(`The sign-in could not be completed: ${messageOf(cause)}`);
    });
    if (answer.error) log(`[${flow}:oauth2] ${describeRefusal(answer)}`);
    // An answer without a refresh token leaves the stored one in place. A refusal is returned like
    // any other answer.
    if (answer.refresh_token) await store.set(key, answer.refresh_token);
    return answer;
  } catch (error) {
    log(`[${flow}:oauth2] ${messageOf(error)}`);
    if (!(error instanceof UnreachableError)) return null;
    return { error: 'unreachable', error_description: error.message };
  }
}

/**
 * Trades the stored refresh token for a new answer. Null stands for no stored token, a refusal and
 * a failed request alike; only the log tells the last two apart.
 */
export async function refresh(flow: Flow, store: CustomStore): Promise<TokenAnswer | null> {
  const { key } = flows[flow];
  try {
    const token = await store.get(key);
    if (!token) return null;
    const answer = await requestTokens(tokenEndpoint(), {
      ...client(),
      refresh_token: token,
      grant_type: 'refresh_token',
    });
    if (!answer.error) return answer;
    log(`[${flow}:refreshToken] ${describeRefusal(answer)}`);
    // Other errors may pass. A token from a sign-in in the meantime was not the one refused.
    if (answer.error === 'invalid_grant' && (await store.get(key)) === token)
      await store.delete(key);
  } catch (error) {
    log(`[${flow}:refreshToken] ${messageOf(error)}`);
  }
  return null;
}

/**
 * Removes the local token only; no request goes to Google. The store works in order, so a `set`
 * called earlier cannot bring the token back afterwards.
 */
export function signOut(flow: Flow, store: CustomStore): Promise<void> {
  log(`[${flow}:signOut] Clearing stored ${flows[flow].name} refresh token.`);
  return store.delete(flows[flow].key);
}

function client() {
  // Form values must be strings, so an unset secret is sent as an empty one.
  return {
    client_id: requireSetting('GOOGLE_CLIENT_ID', 'Signing in to Google'),
    client_secret: buildSetting('GOOGLE_CLIENT_SECRET') ?? '',
  };
}

function tokenEndpoint(): string {
  return `${googleHosts().tokens}/token`;
}

function describeRefusal({ error, error_description }: TokenAnswer): string {
  // An error "invalid_grant" with the description "Expired" gives "invalid_grant: Expired";
  // without a description there is no trailing colon.
  return [error, error_description].filter(Boolean).join(': ');
}
