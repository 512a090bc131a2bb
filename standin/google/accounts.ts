/** Google's OAuth 2.0 server for an installed application, and the profile endpoints. */
import { createHash, randomUUID } from 'node:crypto';
import { escapeMarkup } from '#model/markup';
import { type Answer, ApiError, json, type Received } from './http';

/**
 * The sign-in checks compare against `id` and `secret`, the folder picker against `apiKey`. The
 * service copies the same three values into the settings it writes for the program, so both sides
 * agree.
 */
export const client = { id: 'test-client-id', secret: 'test-client-secret', apiKey: 'test-key' };
export const account = { email: 'ane@example.com', name: 'Ane Etxeberria' };

const SCOPE_PREFIX = 'https://www.googleapis.com/auth/';
/**
 * Requests and grants carry scopes in this full form, while `authorize` and `issueToken` take the
 * short name and add the prefix themselves.
 */
const knownScopes = ['drive', 'youtube.upload', 'userinfo.profile', 'userinfo.email'].map(
  (scope) => SCOPE_PREFIX + scope,
);

/**
 * One grant object is shared by reference between a refresh token and the access tokens issued
 * from it. Setting `isRevoked` once therefore disables them together, and a copy of the object
 * would break that.
 */
interface Grant {
  readonly scopes: readonly string[];
  isRevoked: boolean;
}

export class Accounts {
  /** In seconds, for tokens issued from now on. */
  tokenLifetime = 3599;
  /** Every code and token so far, for tests that look for leaks. */
  readonly secrets: string[] = [client.secret];
  /**
   * Keeps the whole authorization query under its code, because the exchange must compare the code
   * challenge, the redirect URI and the scopes with what was first requested.
   */
  readonly #codes = new Map<string, URLSearchParams>();
  readonly #refreshTokens = new Map<string, Grant>();
  /**
   * `expiresAt` is in milliseconds, as `Date.now()` gives it. Expired entries stay in the map and
   * are refused when they are looked up.
   */
  readonly #accessTokens = new Map<string, { grant: Grant; expiresAt: number }>();

  /**
   * Gives undefined for other paths, so that the service tries its next route. Refusals at the
   * token and revocation endpoints are returned as answers, while failed authorization is thrown
   * as an `ApiError`, which the service turns into another body format.
   */
  route({ method, url, headers, body }: Received): Answer | undefined {
    switch (`${method} ${url.pathname}`) {
      case 'GET /o/oauth2/v2/auth':
        return consentPage(url.searchParams);
      case 'GET /consent':
        return { status: 302, headers: { Location: this.decide(url.searchParams) } };
      case 'POST /token':
        // The comparison is exact, so a content type with a charset parameter is refused too.
        if (headers['content-type'] !== 'application/x-www-form-urlencoded')
          return refusal('invalid_request');
        return this.#token(new URLSearchParams(body.toString()));
      case 'POST /revoke':
        return this.#revoke(url.searchParams.get('token') ?? '');
      case 'GET /v1/people/me':
        this.authorize(headers.authorization, 'userinfo.profile');
        if (!url.searchParams.has('personFields'))
          throw new ApiError(400, 'personFields mask is required.');
        return json({
          names: [{ displayName: account.name }],
          emailAddresses: [{ value: account.email }],
        });
      case 'GET /oauth2/v1/userinfo':
        this.authorize(headers.authorization, 'userinfo.profile');
        return json({ ...account, picture: `${url.origin}/photo.png` });
      default:
        return undefined;
    }
  }

  /** Throws unless the header holds a live token with the scope, such as "drive". */
  authorize(header: string | undefined, scope: string): void {
    // A missing header, or one that is not "Bearer" and a token, ends in the same 401 as an
    // unknown token. The 403 for a missing scope comes only after the token has proved to be live.
    const token = this.#accessTokens.get(header?.match(/^Bearer (.+)$/)?.[1] ?? '');
    if (!token || token.grant.isRevoked || token.expiresAt <= Date.now())
      throw new ApiError(401, 'Request had invalid authentication credentials.');
    if (!token.grant.scopes.includes(SCOPE_PREFIX + scope))
      throw new ApiError(403, 'Request had insufficient authentication scopes.');
  }

  /** The redirect that ends an authorization request, as after a click on its consent page. */
  decide(query: URLSearchParams): string {
    // Checks the query again although the consent page did so, since this method can be reached
    // without that page. Nothing is issued for a request with a problem.
    const problem = problemWith(query);
    if (problem) throw new ApiError(400, problem);
    const redirect = new URL(query.get('redirect_uri') ?? '');
    if (query.has('deny')) {
      redirect.searchParams.set('error', 'access_denied');
    } else {
      const code = this.#newSecret('code');
      this.#codes.set(code, query);
      redirect.searchParams.set('code', code);
    }
    return redirect.href;
  }

  /** Issues an access token without a sign-in. */
  issueToken(scope: string): string {
    // This grant has no refresh token, so `revokeAll` does not reach it. `expireAccessTokens` and
    // the revocation endpoint do.
    return this.#issue({ scopes: [SCOPE_PREFIX + scope], isRevoked: false }).access_token;
  }

  expireAccessTokens(): void {
    // Zero lies before any current time, so the next use gets a 401. The grants stay intact, and a
    // refresh token can still fetch a new access token.
    for (const token of this.#accessTokens.values()) token.expiresAt = 0;
  }

  /** As when the user removes the program from their account. */
  revokeAll(): void {
    // Marks the grants instead of deleting them, so that access tokens already issued from them
    // stop working as well.
    for (const grant of this.#refreshTokens.values()) grant.isRevoked = true;
  }

  #token(form: URLSearchParams): Answer {
    if (form.get('client_id') !== client.id || form.get('client_secret') !== client.secret)
      return refusal('invalid_client', 401);
    if (form.get('grant_type') === 'authorization_code') return this.#exchange(form);
    if (form.get('grant_type') !== 'refresh_token') return refusal('unsupported_grant_type');
    const grant = this.#refreshTokens.get(form.get('refresh_token') ?? '');
    // The answer to a refresh holds no new refresh token; the one that was sent stays valid until
    // its grant is revoked.
    return grant && !grant.isRevoked ? json(this.#issue(grant)) : refusal('invalid_grant');
  }

  #exchange(form: URLSearchParams): Answer {
    const code = form.get('code') ?? '';
    const request = this.#codes.get(code);
    // Removed before the checks, so a code works for one attempt, even a failed one. A second
    // attempt finds no request and gets `invalid_grant`.
    this.#codes.delete(code);
    const verifier = form.get('code_verifier') ?? '';
    const challenge = createHash('sha256').update(verifier).digest('base64url');
    // The program proves that it began the sign-in: the SHA-256 hash of its verifier must equal
    // the challenge sent earlier. An unknown code has no challenge to equal, so `request` is
    // certain to be defined below this check.
    if (!/^[\w.~-]{43,128}$/.test(verifier) || request?.get('code_challenge') !== challenge)
      return refusal('invalid_grant');
    if (request.get('redirect_uri') !== form.get('redirect_uri'))
      return refusal('redirect_uri_mismatch');
    const grant = { scopes: scopesOf(request), isRevoked: false };
    const refreshToken = this.#newSecret('refresh');
    this.#refreshTokens.set(refreshToken, grant);
    // The verifier comes from the program and not from `#newSecret`, so it has to be recorded
    // here.
    this.secrets.push(verifier);
    return json({ ...this.#issue(grant), refresh_token: refreshToken });
  }

  #issue(grant: Grant) {
    const token = this.#newSecret('access');
    // The lifetime is in seconds and the clock in milliseconds: 3599 becomes 3,599,000. It is read
    // at issue, so a later change of `tokenLifetime` leaves existing tokens as they are.
    this.#accessTokens.set(token, { grant, expiresAt: Date.now() + this.tokenLifetime * 1000 });
    const scope = grant.scopes.join(' ');
    return { access_token: token, expires_in: this.tokenLifetime, scope, token_type: 'Bearer' };
  }

  #revoke(token: string): Answer {
    // Either kind of token leads to the shared grant, so revoking an access token also ends its
    // refresh token. Revoking a second time is refused.
    const grant = this.#accessTokens.get(token)?.grant ?? this.#refreshTokens.get(token);
    if (!grant || grant.isRevoked) return refusal('invalid_token');
    grant.isRevoked = true;
    return json({});
  }

  #newSecret(kind: string): string {
    const secret = `${kind}-${randomUUID()}`;
    this.secrets.push(secret);
    return secret;
  }
}

function scopesOf(query: URLSearchParams): string[] {
  return (query.get('scope') ?? '').split(' ');
}

function problemWith(query: URLSearchParams): string | undefined {
  const redirect = URL.parse(query.get('redirect_uri') ?? '');
  if (query.get('client_id') !== client.id) return 'invalid_client';
  if (query.get('response_type') !== 'code') return 'unsupported_response_type';
  // Only the host is compared. Any port and path pass, so a program can listen on whichever port
  // is free. An address that cannot be parsed gives null and is refused here.
  if (!['localhost', '127.0.0.1'].includes(redirect?.hostname ?? ''))
    return 'redirect_uri_mismatch';
  if (!scopesOf(query).every((scope) => knownScopes.includes(scope))) return 'invalid_scope';
  if (!query.get('code_challenge') || query.get('code_challenge_method') !== 'S256')
    return 'invalid_request';
  return undefined;
}

function consentPage(query: URLSearchParams): Answer {
  const problem = problemWith(query);
  if (problem) throw new ApiError(400, problem);
  // The link repeats the full query, so `decide` sees the original request. The "Deny" link adds a
  // parameter without a value, which is why `decide` tests for its presence.
  const link = escapeMarkup(`/consent?${query}`);
  return {
    status: 200,
    headers: { 'Content-Type': 'text/html' },
    body: `<title>Consent</title><p><a href="${link}">Allow</a><p><a href="${link}&amp;deny">Deny</a>`,
  };
}

function refusal(error: string, status = 400): Answer {
  return json({ error, error_description: `Refused: ${error}` }, status);
}
