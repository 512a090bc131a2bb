import { randomUUID } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { basename, extname, join } from 'node:path';
import { Readable } from 'node:stream';
import { protocol } from 'electron';
import type { PageConfiguration } from '#bridge/configuration';
import { assetFile, componentsOf } from './assets';
import { contentPolicy } from './content-policy';
import { pagesFolder } from './folders';

/** Where every page of the program lives. */
export const pagesOrigin = 'app://main/';

/** Whether an address, or the origin of one, is the program's own. */
export function isOwnPage(address: string): boolean {
  return `${address}/`.startsWith(pagesOrigin);
}

const types: Readonly<Record<string, string>> = {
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

const givenOut = new Map<string, string>();

/** Must run before the shell is ready. */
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

/** Serves the pages, the assets and what was given out; nothing else of the disk can be reached. */
export function servePages(configuration: () => PageConfiguration | undefined): void {
  protocol.handle('app', async (request) => {
    const path = new URL(request.url).pathname;
    if (path === '/configuration.js') return configurationScript(configuration());
    const file = fileFor(path);
    const answer = file ? await serveFile(file, request.headers.get('range')) : notFound();
    answer.headers.set('content-security-policy', contentPolicy(configuration()));
    return answer;
  });
}

/** Gives the pages an address for one file, such as a finished video. */
export function giveOut(file: string): string {
  const token = randomUUID();
  givenOut.set(token, file);
  return `/given/${token}/${encodeURIComponent(basename(file))}`;
}

function fileFor(path: string): string | undefined {
  let decoded: string;
  try {
    decoded = decodeURIComponent(path);
  } catch {
    return undefined;
  }
  const [first = '', ...rest] = componentsOf(decoded);
  if (first === 'assets') return assetFile(rest.join('/'));
  if (first === 'given') return givenOut.get(rest[0] ?? '');
  return join(pagesFolder, first, ...rest);
}

function configurationScript(configuration: PageConfiguration | undefined): Response {
  return new Response(`globalThis.veldoConfiguration = ${JSON.stringify(configuration)};`, {
    headers: { 'content-type': types['.js'] ?? '', 'cache-control': 'no-store' },
  });
}

const notFound = () => new Response('Not found', { status: 404 });

/** Answers with a file, or with the part of it that a `Range` header asks for, so that videos can seek. */
async function serveFile(file: string, range: string | null): Promise<Response> {
  const found = await stat(file).catch(() => undefined);
  if (!found?.isFile()) return notFound();
  const { size } = found;
  const headers: Record<string, string> = {
    'accept-ranges': 'bytes',
    'content-type': types[extname(file).toLowerCase()] ?? 'application/octet-stream',
    'cache-control': 'no-cache',
  };

  const part = range ? partOf(range, size) : undefined;
  if (part === 'outside') {
    return new Response(null, { status: 416, headers: { 'content-range': `bytes */${size}` } });
  }
  if (part) headers['content-range'] = `bytes ${part.start}-${part.end}/${size}`;
  const { start, end } = part ?? { start: 0, end: size - 1 };
  headers['content-length'] = String(end - start + 1);
  const body = size ? Readable.toWeb(createReadStream(file, { start, end })) : null;
  // Node's stream type lacks a member of the page's; they are the same object.
  return new Response(body as ReadableStream | null, { status: part ? 206 : 200, headers });
}

/** The bytes that a `Range` header names, both ends included. Undefined: the whole file is the answer. */
function partOf(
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
