import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { ServiceError, toServiceError, type Log } from './service-error';

export interface Incoming {
  readonly request: IncomingMessage;
  readonly response: ServerResponse;
  readonly url: URL;
  readonly bytes: Buffer;
  /** The bytes as text. */
  readonly body: string;
}

export type Handle = (incoming: Incoming) => void | Promise<void>;

export interface Listening {
  readonly port: number;
  close(): Promise<void>;
}

export interface ListenOptions {
  /** Formats the body of a failed request. Default: Firebase's format. */
  readonly errorBody?: (error: ServiceError) => unknown;
  /** A path to which pages of any origin may post a form. No script can read its responses. */
  readonly formPath?: string;
  /** In bytes. By default enough for form encoding, which can triple a body's size; `parseJson` has a limit too. */
  readonly bodyLimit?: number;
}

const defaultBodyLimit = 64 * 1024 * 1024;

const ownHost = /^(127\.0\.0\.1|([\w-]+\.)*localhost)(:\d+)?$/;
const ownOrigin = /^(app:\/\/main|http:\/\/(127\.0\.0\.1|([\w-]+\.)*localhost)(:\d+)?)$/;

/** Listens on loopback only, and accepts only local origins. */
export async function listen(
  port: number,
  handle: Handle,
  log: Log,
  { errorBody = (error) => error.body, formPath, bodyLimit = defaultBodyLimit }: ListenOptions = {},
): Promise<Listening> {
  const server = createServer(
    { keepAliveTimeout: 60_000, requestTimeout: 0 },
    (request, response) => {
      serve(request, response, handle, { formPath, bodyLimit }).catch((error: unknown) => {
        const serviceError = toServiceError(error, log);
        if (response.headersSent) response.end();
        else sendJson(response, serviceError.http, errorBody(serviceError));
      });
    },
  );
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, '127.0.0.1', resolve);
  });
  return { port: (server.address() as AddressInfo).port, close: () => closeServer(server) };
}

/** The service's maximum request size, in bytes. */
const requestLimit = 10 * 1024 * 1024;

/** Parses a client's JSON. Throws if it is too large or invalid. */
export function parseJson(text: string): unknown {
  if (Buffer.byteLength(text) > requestLimit)
    throw new ServiceError(
      'INVALID_ARGUMENT',
      `Request payload size exceeds the limit: ${requestLimit} bytes.`,
    );
  try {
    return JSON.parse(text);
  } catch (cause) {
    throw new ServiceError('INVALID_ARGUMENT', 'The request is not readable as JSON.', { cause });
  }
}

export function sendJson(response: ServerResponse, status: number, body: unknown): void {
  response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(body));
}

async function serve(
  request: IncomingMessage,
  response: ServerResponse,
  handle: Handle,
  { formPath, bodyLimit }: { formPath: string | undefined; bodyLimit: number },
) {
  const { host = '' } = request.headers;
  const origin = request.url === formPath ? undefined : request.headers.origin;
  // Blocks cross-site requests from a local browser, including DNS rebinding.
  if (!ownHost.test(host) || (origin !== undefined && !ownOrigin.test(origin)))
    throw new ServiceError('PERMISSION_DENIED', 'Only pages of this machine are served.');
  response.setHeader('X-Content-Type-Options', 'nosniff');
  if (origin !== undefined) {
    response.setHeader('Access-Control-Allow-Origin', origin);
    response.setHeader('Access-Control-Allow-Credentials', 'true');
    response.setHeader('Vary', 'Origin');
  }
  if (request.method === 'OPTIONS') {
    response.writeHead(204, {
      'Access-Control-Allow-Methods': 'GET, POST',
      'Access-Control-Allow-Headers': request.headers['access-control-request-headers'] ?? '',
      'Access-Control-Allow-Private-Network': 'true',
      'Access-Control-Max-Age': '7200',
    });
    response.end();
    return;
  }
  const url = new URL(request.url ?? '/', `http://${host}`);
  const bytes = await readBody(request, bodyLimit);
  await handle({
    request,
    response,
    url,
    bytes,
    get body() {
      return bytes.toString();
    },
  });
}

async function readBody(request: IncomingMessage, limit: number): Promise<Buffer> {
  const parts: Buffer[] = [];
  let size = 0;
  for await (const part of request as AsyncIterable<Buffer>) {
    size += part.length;
    if (size > limit) throw new ServiceError('INVALID_ARGUMENT', 'The request is too large.');
    parts.push(part);
  }
  return Buffer.concat(parts);
}

async function closeServer(server: Server): Promise<void> {
  const closed = new Promise((resolve) => server.close(resolve));
  server.closeAllConnections();
  await closed;
}
