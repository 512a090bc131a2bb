import { randomUUID } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { basename, extname, join } from 'node:path';
import { Readable } from 'node:stream';
import { protocol } from 'electron';
import type { PageConfiguration } from '#bridge/configuration';
import { pagesFolder } from '../folders';
import { assetFile, pathSegments } from './assets';
import { contentPolicy } from './content-policy';

/** The origin of all the app's pages. */
export const pagesOrigin = 'app://main/';

/** Whether a URL or origin belongs to the app. */
export function isOwnPage(address: string): boolean {
  return `${address}/`.startsWith(pagesOrigin);
}

const mimeTypes: Readonly<Record<string, string>> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.m4a': 'audio/mp4',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webm': 'video/webm',
  '.woff2': 'font/woff2',
};

const exposedFiles = new Map<string, string>();

/** Must run before Electron is ready. */
export function registerPageScheme(): void {
  protocol.registerSchemesAsPrivileged([
    {
      scheme: 'app',
      privileges: {
        standard: true,
        secure: true,
        supportFetchAPI: true,
        stream: true,
        codeCache: true,
      },
    },
  ]);
}

/** What pages receive before their first script runs, or why there is none. */
export interface PreparedConfiguration {
  readonly configuration?: PageConfiguration;
  readonly error?: string;
}

/** Serves pages, assets and exposed files. No other file on disk is reachable. */
export function servePages(prepared: () => PreparedConfiguration): void {
  protocol.handle('app', async (request) => {
    const path = new URL(request.url).pathname;
    if (path === '/configuration.js') return configurationScript(prepared());
    const file = fileFor(path);
    const response = file ? await serveFile(file, request.headers.get('range')) : notFound();
    response.headers.set('content-security-policy', contentPolicy(prepared().configuration));
    return response;
  });
}

/** Returns a URL from which pages can load one file, such as a finished video. */
export function exposeFile(file: string): string {
  const token = randomUUID();
  exposedFiles.set(token, file);
  return `/given/${token}/${encodeURIComponent(basename(file))}`;
}

function fileFor(path: string): string | undefined {
  let decoded: string;
  try {
    decoded = decodeURIComponent(path);
  } catch {
    return undefined;
  }
  const [first = '', ...rest] = pathSegments(decoded);
  if (first === 'assets') return assetFile(rest.join('/'));
  if (first === 'given') return exposedFiles.get(rest[0] ?? '');
  return join(pagesFolder, first, ...rest);
}

/** It holds secrets. Any page may run a classic script of another origin, so `export` makes it a module. */
function configurationScript({ configuration, error }: PreparedConfiguration): Response {
  const script = [
    `globalThis.veldoConfiguration = ${JSON.stringify(configuration)};`,
    `globalThis.veldoConfigurationError = ${JSON.stringify(error)};`,
    'export {};',
  ];
  return new Response(script.join('\n'), {
    headers: { 'content-type': mimeTypes['.js'] ?? '', 'cache-control': 'no-store' },
  });
}

const notFound = () => new Response('Not found', { status: 404 });

/** Responds with a file, or with the requested byte range so that videos can seek. */
async function serveFile(file: string, range: string | null): Promise<Response> {
  const stats = await stat(file).catch(() => undefined);
  if (!stats?.isFile()) return notFound();
  const { size } = stats;
  const headers: Record<string, string> = {
    'accept-ranges': 'bytes',
    'content-type': mimeTypes[extname(file).toLowerCase()] ?? 'application/octet-stream',
    'cache-control': 'no-cache',
  };

  const part = range ? parseRange(range, size) : undefined;
  if (part === 'outside') {
    return new Response(null, { status: 416, headers: { 'content-range': `bytes */${size}` } });
  }
  if (part) headers['content-range'] = `bytes ${part.start}-${part.end}/${size}`;
  const { start, end } = part ?? { start: 0, end: size - 1 };
  headers['content-length'] = String(end - start + 1);
  const body = size ? Readable.toWeb(createReadStream(file, { start, end })) : null;
  // Node's stream type lacks a member of the DOM type; at runtime they are the same.
  return new Response(body as ReadableStream | null, { status: part ? 206 : 200, headers });
}

/** Parses a `Range` header into inclusive bounds. Returns undefined if the whole file should be sent. */
function parseRange(
  range: string,
  size: number,
): { readonly start: number; readonly end: number } | 'outside' | undefined {
  const [, first = '', last = ''] = /^bytes=(\d*)-(\d*)$/.exec(range.trim()) ?? [];
  if (!first && !last) return undefined;
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1;
  if (first && last && Number(last) < start) return undefined;
  return start < size ? { start, end } : 'outside';
}
