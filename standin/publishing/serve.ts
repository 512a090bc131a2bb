/*
 * Runs an HTTP server around a route function and offers helpers that routes use to check logins
 * and JSON bodies. Each request is read completely, logged, matched against the planned failures
 * and only then routed. Whatever is thrown on the way ends in one place, which turns it into a
 * status and a body in the service's format. The log and the planned failures belong to one call
 * of `serve`.
 */
import { once } from 'node:events';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { messageOf } from '#model/errors';
import { membersOf, tryParseJson } from '#model/json';
import { type Answer, ApiError, json, type Received, type Route } from '../google/http';

/** Puts the message of a refusal into the service's own format. */
type ErrorBody = (message: string, status: number, url: string) => object;

/** Serves a route on a loopback port. */
export async function serve(route: Route, errorBody: ErrorBody) {
  const requests: string[] = [];
  const failures: { readonly pattern: RegExp; readonly status: number }[] = [];

  async function answer(incoming: IncomingMessage): Promise<Answer> {
    const { method = 'GET', headers } = incoming;
    // `origin` is declared further down, which works because this runs only for requests, after
    // the port is known.
    const url = new URL(incoming.url ?? '/', origin);
    const body = await buffer(incoming);
    const line = `${method} ${incoming.url}`;
    requests.push(line);
    const index = failures.findIndex(({ pattern }) => pattern.test(line));
    // Removing the entry makes it fail one request only. If several patterns match, the one
    // registered first is used.
    const [failure] = index < 0 ? [] : failures.splice(index, 1);
    // Thrown after logging but before routing, so the request shows up in `requests` and the
    // route's data stays unchanged.
    if (failure) throw new ApiError(failure.status, 'Refused on demand');
    const routed = await route({ method, url, headers, body });
    if (!routed) throw new ApiError(404, 'Not Found');
    return routed;
  }

  const server = createServer((request, response) => {
    void answer(request)
      .catch((error: unknown) => {
        // An `ApiError` keeps its status, and any other error, such as a bug in a route, becomes
        // 500.
        const status = error instanceof ApiError ? error.status : 500;
        return json(errorBody(messageOf(error), status, request.url ?? ''), status);
      })
      .then(({ status, headers, body }) => response.writeHead(status, headers).end(body));
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return {
    origin,
    /** The line of every request so far, oldest first. */
    requests,
    /** Fails the next request whose line, such as "POST /media", matches. */
    fail: (pattern: RegExp, status: number) => void failures.push({ pattern, status }),
    close: async () => {
      server.close();
      // Idle keep-alive connections could otherwise delay the close event awaited below.
      server.closeAllConnections();
      await once(server, 'close');
    },
  };
}

export function jsonBody({ headers, body }: Received) {
  // Tests only the beginning, so a charset after the type is accepted.
  if (!headers['content-type']?.startsWith('application/json'))
    throw new ApiError(415, 'Unsupported Media Type');
  return membersOf(tryParseJson(body.toString()));
}

export function checkBasicLogin({ headers }: Received, user: string, password: string): void {
  // The pair is encoded as UTF-8 before base64, so a client that encodes a non-ASCII password
  // differently is refused.
  const expected = `Basic ${Buffer.from(`${user}:${password}`).toString('base64')}`;
  if (headers.authorization !== expected) throw new ApiError(401, 'Incorrect login.');
}
