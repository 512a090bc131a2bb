import { parseJson, sendJson, type Incoming } from '../http';
import { ServiceError } from '../service-error';
import { linkPage } from './link-page';
import { AuthError, type AccountRequests, type RequestBody } from './requests';
import type { Tokens } from './tokens';

/** The path of emailed links. */
export const linkPath = '/auth/action';

/** Routes requests to the identity service and to the page for emailed links. */
export async function handleAccounts(
  requests: AccountRequests,
  tokens: Tokens,
  incoming: Incoming,
): Promise<void> {
  const { request, response, url, body } = incoming;
  if (url.pathname === linkPath) return linkPage(requests, incoming);
  const method = /^\/identitytoolkit\.googleapis\.com\/v1\/accounts:(\w+)$/.exec(url.pathname)?.[1];
  const isRefresh = url.pathname === '/securetoken.googleapis.com/v1/token';
  if (request.method !== 'POST' || (!method && !isRefresh))
    throw new ServiceError('NOT_FOUND', `There is nothing at ${url.pathname}.`);
  try {
    const result = method
      ? await requests.call(
          method,
          parseJson(body) as RequestBody,
          tokens.callerOf(request.headers.authorization),
        )
      : requests.refresh(Object.fromEntries(new URLSearchParams(body)));
    sendJson(response, 200, result);
  } catch (error) {
    if (!(error instanceof AuthError)) throw error;
    sendJson(response, 400, error.body);
  }
}
