/*
 * Builds the store, access rules, REST handler and stream channels of one database, and routes
 * HTTP requests to them. Listen and Write channel paths go to the channels, which answer over
 * time; other paths must look like `/v1/<parent>:<method>` and get a single JSON reply. Both
 * routes share one store and one set of rules. The owner calls `close` to end the open streams.
 */
import type { Tokens } from '../accounts/tokens';
import type { Database } from '../database';
import { parseJson, sendJson, type Incoming } from '../http';
import { AccessRules } from '../rules/access-rules';
import type { MatchBlock } from '../rules/syntax';
import { ServiceError, type Log } from '../service-error';
import { ListenStream } from './listen-stream';
import { documentNames } from './names';
import { DocumentRequests } from './requests';
import { DocumentStore } from './store';
import { WebChannels } from './webchannel';
import { WriteStream } from './write-stream';

/** The document database's HTTP service: two streams and a few REST requests. */
export function documentService(
  database: Database,
  project: string,
  name: string,
  tokens: Tokens,
  rulesFile: MatchBlock,
  log: Log,
) {
  const root = `projects/${project}/databases/${name}`;
  const store = new DocumentStore(database, documentNames(root));
  const rules = new AccessRules(rulesFile, name);
  const requests = new DocumentRequests(store, rules);
  const channels = new WebChannels((method, authorization, send) => {
    // Authenticate once per stream, not per message: the client opens new streams when its account changes,
    // but keeps them when a token of the same account expires.
    const caller = tokens.callerOf(authorization);
    // The route pattern in `handle` admits only Listen and Write, so whatever is not Write is
    // Listen.
    return method === 'Write'
      ? new WriteStream(store, rules, caller, send)
      : new ListenStream(store, rules, caller, send, log);
  }, log);

  return {
    handle(incoming: Incoming): void {
      const path = decodeURIComponent(incoming.url.pathname);
      const stream = /^\/google\.firestore\.v1\.Firestore\/(Listen|Write)\/channel$/.exec(
        path,
      )?.[1];
      if (stream) return channels.handle(stream, incoming);
      // The greedy group splits at the last colon: "/v1/a:b:commit" gives the parent "a:b" and the
      // method "commit". Without a match, both stay undefined.
      const [, parent, method] = /^\/v1\/(.+):(\w+)$/.exec(path) ?? [];
      if (!parent || !method) throw new ServiceError('NOT_FOUND', `There is nothing at ${path}.`);
      const caller = tokens.callerOf(incoming.request.headers.authorization);
      const result = requests.call(method, parent, parseJson(incoming.body), caller);
      sendJson(incoming.response, 200, result);
    },
    store,
    close: () => channels.close(),
  };
}
