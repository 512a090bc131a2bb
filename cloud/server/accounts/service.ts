import { parseJson, sendJson, type Incoming } from '../http';
import { ServiceError } from '../service-error';
import { linkPage } from './link-page';
import { AuthError, type AccountRequests, type RequestBody } from './requests';
import { isSame, type Tokens } from './tokens';

/** The path of emailed links. */
export const linkPath = '/auth/action';

/**
 * Routes requests to the identity service and to the page for emailed links.
 * @param apiKey known only to the app's pages. Other users of this machine can reach the port, and could
 * otherwise ask for a password reset and read its link from the browser's command line.
 */
export async function handleAccounts(
  requests: AccountRequests,
  tokens: Tokens,
  apiKey: string,
  incoming: Incoming,
): Promise<void> {
  const { request, response, url, body } = incoming;
  // A link carries its own proof, and must never hold the key.
  if (url.pathname === linkPath) return linkPage(requests, incoming);
  const method = /^\/identitytoolkit\.googleapis\.com\/v1\/accounts:(\w+)$/.exec(url.pathname)?.[1];
  const isRefresh = url.pathname === '/securetoken.googleapis.com/v1/token';
  if (request.method !== 'POST' || (!method && !isRefresh))
    throw new ServiceError('NOT_FOUND', `There is nothing at ${url.pathname}.`);
  try {
    const caller = tokens.callerOf(request.headers.authorization);
    const hasKey = isSame(Buffer.from(url.searchParams.get('key') ?? ''), Buffer.from(apiKey));
    if (!hasKey && caller !== 'owner')
      throw new AuthError('API key not valid. Please pass a valid API key.');
    const result = method
      ? await requests.call(method, parseJson(body) as RequestBody, caller)
      : requests.refresh(Object.fromEntries(new URLSearchParams(body)));
    sendJson(response, 200, result);
  } catch (error) {
    if (!(error instanceof AuthError)) throw error;
    sendJson(response, 400, error.body);
  }
}
