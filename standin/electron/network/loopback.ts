import { randomBytes, randomUUID } from 'node:crypto';
import { type IncomingMessage, type Server, type ServerResponse, createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream } from 'node:stream/web';
import { mayAccessSchemes } from './scheme-access';
import { schemes, toProgramUrl } from './schemes';

/** Serves the app's custom schemes to Chromium, and carries messages that are too large for DevTools. */
export const messagePath = '/__message';
export const messageKey = randomBytes(16).toString('hex');

const toPages = new Map<string, readonly Uint8Array[]>();
let fromPages: (params: URLSearchParams, body: Uint8Array) => Promise<string> = async () => '';

/** Stores a payload for a page to fetch once. Returns its unguessable name. */
export function stagePayload(parts: readonly Uint8Array[]): string {
  const name = randomUUID();
  toPages.set(name, parts);
  return name;
}

/** Sets the handler for POSTs from pages. Its result is the response body. */
export function onPost(handler: typeof fromPages) {
  fromPages = handler;
}

export async function startLoopback(): Promise<number> {
  const server: Server = createServer((request, response) => {
    serve(request, response).catch((error: unknown) => {
      // A page may stop reading, e.g. when seeking in a video; that is not an error.
      if (!response.headersSent) response.writeHead(500).end(String(error));
      else response.destroy();
    });
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  server.unref();
  return (server.address() as AddressInfo).port;
}

/** Node loads its fetch implementation lazily. Preload it so that the first page does not wait. */
export function preloadFetch() {
  return new Request('http://localhost');
}

async function serve(request: IncomingMessage, response: ServerResponse) {
  const url = new URL(request.url ?? '/', `http://${request.headers.host}`);
  if (url.pathname === messagePath) return carryMessage(url.searchParams, request, response);

  if (!mayAccessSchemes(request.headers)) return void response.writeHead(403).end();
  const address = toProgramUrl(url.href);
  const handler = schemes.get(address.slice(0, address.indexOf(':')));
  if (!handler) return void response.writeHead(404).end();
  const hasBody = request.method !== 'GET' && request.method !== 'HEAD';
  const result = await handler(
    new Request(address, {
      method: request.method,
      headers: request.headers as Record<string, string>,
      body: hasBody ? await readAll(request) : undefined,
    }),
  );
  response.writeHead(result.status, Object.fromEntries(result.headers));
  if (result.body) await pipeline(Readable.fromWeb(result.body as ReadableStream), response);
  else response.end();
}

async function carryMessage(
  params: URLSearchParams,
  request: IncomingMessage,
  response: ServerResponse,
) {
  response.setHeader('access-control-allow-origin', '*');
  response.setHeader('access-control-allow-private-network', 'true');
  const name = params.get('fetch');
  if (name) {
    const parts = toPages.get(name) ?? [];
    toPages.delete(name);
    for (const part of parts) response.write(part);
    return void response.end();
  }
  if (params.get('key') !== messageKey) return void response.writeHead(403).end();
  response.end(await fromPages(params, await readAll(request)));
}

/** Reads into one preallocated buffer, since a recording can be hundreds of megabytes. */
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
