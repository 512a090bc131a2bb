import { randomBytes, randomUUID } from 'node:crypto';
import { type IncomingMessage, type Server, type ServerResponse, createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream } from 'node:stream/web';
import { schemes, toProgramUrl } from './schemes';

/** Serves the program's own schemes to Chromium, and carries the messages that are too big for DevTools. */
export const messagePath = '/__message';
export const messageKey = randomBytes(16).toString('hex');

const toPages = new Map<string, readonly Uint8Array[]>();
let fromPages: (about: URLSearchParams, body: Uint8Array) => Promise<string> = async () => '';

/** Lays something out for one page to fetch, once. Nobody can guess the name. */
export function layOut(parts: readonly Uint8Array[]): string {
  const name = randomUUID();
  toPages.set(name, parts);
  return name;
}

/** Takes what pages post. A page that waits for the answer is held until then. */
export function onPost(take: typeof fromPages) {
  fromPages = take;
}

export async function startLoopback(): Promise<number> {
  const server: Server = createServer((request, response) => {
    serve(request, response).catch((error: unknown) => {
      // A page that stopped reading, such as a video that was skipped, is no failure.
      if (!response.headersSent) response.writeHead(500).end(String(error));
      else response.destroy();
    });
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  server.unref();
  return (server.address() as AddressInfo).port;
}

/** Node loads `Request` and all that belongs to it at the first use, and the first page would wait for that. */
export function loadFetch() {
  return new Request('http://localhost');
}

async function serve(request: IncomingMessage, response: ServerResponse) {
  const url = new URL(request.url ?? '/', `http://${request.headers.host}`);
  if (url.pathname === messagePath) return carryMessage(url.searchParams, request, response);

  const address = toProgramUrl(url.href);
  const handler = schemes.get(address.slice(0, address.indexOf(':')));
  if (!handler) return void response.writeHead(404).end();
  const hasBody = request.method !== 'GET' && request.method !== 'HEAD';
  const answer = await handler(
    new Request(address, {
      method: request.method,
      headers: request.headers as Record<string, string>,
      body: hasBody ? await readAll(request) : undefined,
    }),
  );
  response.writeHead(answer.status, Object.fromEntries(answer.headers));
  if (answer.body) await pipeline(Readable.fromWeb(answer.body as ReadableStream), response);
  else response.end();
}

async function carryMessage(
  about: URLSearchParams,
  request: IncomingMessage,
  response: ServerResponse,
) {
  response.setHeader('access-control-allow-origin', '*');
  response.setHeader('access-control-allow-private-network', 'true');
  const name = about.get('fetch');
  if (name) {
    const parts = toPages.get(name) ?? [];
    toPages.delete(name);
    for (const part of parts) response.write(part);
    return void response.end();
  }
  if (about.get('key') !== messageKey) return void response.writeHead(403).end();
  response.end(await fromPages(about, await readAll(request)));
}

/** Straight into one buffer: a recording has hundreds of megabytes. */
async function readAll(request: IncomingMessage): Promise<Uint8Array<ArrayBuffer>> {
  const length = Number(request.headers['content-length'] ?? 0);
  const body = new Uint8Array(length);
  let at = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    body.set(chunk, at);
    at += chunk.length;
  }
  return body;
}
