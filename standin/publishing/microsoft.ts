/**
 * Microsoft's sign-in and Graph on one origin. Refresh tokens are single-use, and new pages are drafts with a relative
 * URL.
 */
import { createHash, randomUUID } from 'node:crypto';
import { stringOr } from '#model/json';
import { escapeMarkup } from '#model/markup';
import { type Answer, ApiError, json, type Received } from '../google/http';
import { jsonBody, serve } from './serve';

export const microsoftEmail = 'ann@firm.example';
const site = {
  siteUrl: 'https://firm.example/sites/docs/',
  clientId: 'client-id',
  tenantId: 'tenant-id',
};
const SITE_ID = 'firm.example,1,2';
const TOKEN_LIFETIME_SECONDS = 3600;

/**
 * Keeps the state of the sign-in. `consentPage` stores a challenge under a new code, `token`
 * trades that code or a refresh token for a new pair, and `secrets` collects both tokens of each
 * pair for the bearer check in `route`.
 */
class Identity {
  /** Every token that was issued. */
  readonly secrets: string[] = [];
  readonly refreshTokens = new Set<string>();
  /** The PKCE challenge of each unused code. */
  readonly #challenges = new Map<string, string>();

  consentPage({ origin, searchParams: query }: URL): Answer {
    const redirect = `${origin}/common/oauth2/nativeclient`;
    if (query.get('client_id') !== site.clientId || query.get('redirect_uri') !== redirect)
      throw new ApiError(400, 'Unknown application');
    const code = randomUUID();
    // Stored when the page is shown, before anyone chooses, because following the Allow link only
    // carries the code back and calls nothing here.
    this.#challenges.set(code, query.get('code_challenge') ?? '');
    const link = (name: string, result: string) =>
      `<p><a href="${escapeMarkup(`${redirect}?${result}`)}">${name}</a></p>`;
    const body =
      link('Allow', `code=${code}`) +
      link('Deny', 'error=access_denied&error_description=Declined');
    return { status: 200, headers: { 'Content-Type': 'text/html' }, body };
  }

  token(form: URLSearchParams): Answer {
    // A client secret is refused even if the id is right, since this client is a public one that
    // proves itself by PKCE.
    if (form.get('client_id') !== site.clientId || form.has('client_secret'))
      return json({ error: 'invalid_client', error_description: 'Unknown client' }, 401);
    // Redeeming uses up the grant, so it comes after the client check: a request refused with 401
    // leaves its code or refresh token usable.
    if (!this.#redeem(form))
      return json({ error: 'invalid_grant', error_description: 'Expired' }, 400);
    // Only the middle of the three parts carries data, encoded as in a JWT, so a client can read
    // the address from it. The random last part makes each token different.
    const claims = Buffer.from(JSON.stringify({ upn: microsoftEmail })).toString('base64url');
    const tokens = {
      access_token: `header.${claims}.${randomUUID()}`,
      refresh_token: randomUUID(),
    };
    this.secrets.push(...Object.values(tokens));
    this.refreshTokens.add(tokens.refresh_token);
    return json({ ...tokens, expires_in: TOKEN_LIFETIME_SECONDS });
  }

  #redeem(form: URLSearchParams): boolean {
    if (form.get('grant_type') === 'refresh_token')
      return this.refreshTokens.delete(form.get('refresh_token') ?? '');
    const code = form.get('code') ?? '';
    const challenge = createHash('sha256')
      .update(form.get('code_verifier') ?? '')
      .digest('base64url');
    // The code is deleted only after the challenge matched, so a wrong verifier does not use it
    // up. An unknown code yields undefined, which never equals a hash.
    return this.#challenges.get(code) === challenge && this.#challenges.delete(code);
  }
}

export async function startMicrosoft() {
  const identity = new Identity();
  const files = new Map<string, Buffer>();
  const pages: { readonly fields: Readonly<Record<string, unknown>>; isPublished: boolean }[] = [];

  function route(request: Received) {
    const { url, body, headers } = request;
    // Both sign-in paths come before the bearer check, because a client has no token until they
    // have answered.
    if (url.pathname === `/${site.tenantId}/oauth2/v2.0/authorize`)
      return identity.consentPage(url);
    if (url.pathname === `/${site.tenantId}/oauth2/v2.0/token`)
      return identity.token(new URLSearchParams(body.toString()));
    if (!identity.secrets.some((token) => headers.authorization === `Bearer ${token}`))
      throw new ApiError(401, 'Access token is invalid.');
    if (url.pathname === '/v1.0/sites/firm.example:/sites/docs')
      return json({ id: SITE_ID, webUrl: site.siteUrl.slice(0, -1) });
    return routeSite(
      request,
      url.pathname.replace(`/v1.0/sites/${encodeURIComponent(SITE_ID)}`, ''),
    );
  }

  function routeSite(request: Received, path: string) {
    const line = `${request.method} ${path}`;
    const fileName = /^PUT \/drive\/root:\/SiteAssets\/([\w.-]+):\/content$/.exec(line)?.[1];
    if (fileName) {
      // A second upload under the same name replaces the first.
      files.set(fileName, request.body);
      return json({ name: fileName, webUrl: `${site.siteUrl}SiteAssets/${fileName}` }, 201);
    }
    if (line === 'POST /pages') {
      const fields = jsonBody(request);
      if (fields['@odata.type'] !== '#microsoft.graph.sitePage')
        throw new ApiError(400, 'Invalid request');
      // `push` returns the new length, so the id is the page's index: '0' for the first.
      // Publishing reads the page back by that index.
      const id = `${pages.push({ fields, isPublished: false }) - 1}`;
      const webUrl = `SitePages/${stringOr(fields.name, '')}`;
      return json({ id, webUrl, publishingState: { level: 'checkout' } }, 201);
    }
    // For any other line the capture is undefined, `Number` makes it NaN, and the lookup finds no
    // page, which ends in 404.
    const page =
      pages[Number(/^POST \/pages\/(\d+)\/microsoft\.graph\.sitePage\/publish$/.exec(line)?.[1])];
    if (!page) return undefined;
    page.isPublished = true;
    return { status: 204 };
  }

  const server = await serve(route, (message) => ({ error: { message } }));
  // One server plays both hosts, which works because their paths do not overlap.
  const buildSettings = { MICROSOFT_HOSTS: { login: server.origin, graph: server.origin } };
  return { ...server, buildSettings, settings: site, identity, files, pages };
}
