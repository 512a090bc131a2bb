import { parseJson, sendJson, type Incoming } from '../http';
import { Refusal } from '../refusal';
import { linkPage } from './link-page';
import { AccountRefusal, type AccountRequests, type RequestBody } from './requests';
import type { Tokens } from './tokens';

/** Where mailed links lead. */
export const linkPath = '/auth/action';

/** The identity service, as its client calls it, and the page behind mailed links. */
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
    throw new Refusal('NOT_FOUND', `There is nothing at ${url.pathname}.`);
  try {
    const answer = method
      ? await requests.call(
          method,
          parseJson(body) as RequestBody,
          tokens.callerOf(request.headers.authorization),
        )
      : requests.refresh(Object.fromEntries(new URLSearchParams(body)));
    sendJson(response, 200, answer);
  } catch (error) {
    if (!(error instanceof AccountRefusal)) throw error;
    sendJson(response, 400, error.body);
  }
}
