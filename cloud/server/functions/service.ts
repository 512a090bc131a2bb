/*
 * Builds the objects that share one document store and routes each HTTP request by path: to the
 * two sign-in pages, or to a function called with POST and a JSON body. The pages and the token
 * exchange use the same SignIns, since a sign-in completed on the pages is redeemed by the
 * exchange. Errors are thrown to whoever runs the handle.
 */
import {
  CALLBACK_PATH,
  FUNCTIONS_REGION,
  serviceProviderAt,
  START_PATH,
} from '#model/account/single-sign-on';
import { membersOf } from '#model/json';
import type { AccountStore } from '../accounts/store';
import type { Tokens } from '../accounts/tokens';
import type { Database } from '../database';
import type { DocumentStore } from '../documents/store';
import { type Handle, parseJson, sendJson } from '../http';
import { callbackPage, startPage } from '../saml/pages';
import { SignIns } from '../saml/sign-ins';
import { ServiceError } from '../service-error';
import { configureSamlProvider } from './configure-saml-provider';
import { TokenExchange } from './exchange-sso-token';
import { MemberAddresses } from './member-addresses';
import { Records } from './records';

interface Services {
  readonly database: Database;
  readonly documents: DocumentStore;
  readonly accounts: AccountStore;
  readonly tokens: Tokens;
}

type Callable = (data: unknown, authorization: string | undefined) => object;

/** Serves the callable functions, and the two pages of a SAML sign-in. */
export function functionsService(project: string, services: Services): Handle {
  const { database, documents, accounts, tokens } = services;
  const records = new Records(documents);
  const signIns = new SignIns(records);
  // The constructor subscribes to document changes, so it has to run before any change that should
  // be remembered.
  const addresses = new MemberAddresses(database, accounts, documents);
  const tokenExchange = new TokenExchange({ accounts, addresses, records, signIns, tokens });
  const root = `/${project}/${FUNCTIONS_REGION}`;
  // Only the first function identifies the caller; for the second, the sign-in token in the data
  // is the credential.
  const callables = new Map<string, Callable>([
    [
      `${root}/configureSamlProvider`,
      (data, authorization) => configureSamlProvider(records, data, tokens.callerOf(authorization)),
    ],
    [`${root}/exchangeSSOToken`, (data) => tokenExchange.exchange(data)],
  ]);

  return async (incoming) => {
    const { request, response, url } = incoming;
    if (url.pathname === CALLBACK_PATH) return callbackPage(signIns, incoming);
    if (url.pathname === START_PATH) {
      // Not from the Host header, which the sender chooses.
      const origin = `http://127.0.0.1:${request.socket.localPort}`;
      return startPage(signIns, serviceProviderAt(origin), incoming);
    }
    // Any other method yields false here and ends in the same NOT_FOUND as an unknown path.
    const callable = request.method === 'POST' && callables.get(url.pathname);
    if (!callable) throw new ServiceError('NOT_FOUND', `There is nothing at ${url.pathname}.`);
    // Callable functions wrap their argument in data and their answer in result.
    const { data } = membersOf(parseJson(incoming.body));
    sendJson(response, 200, { result: callable(data, request.headers.authorization) });
  };
}
