import { lookup } from 'node:dns/promises';
import { openAsBlob } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { ClientRequestConstructorOptions, ResolvedHost } from 'electron';
import { ClientRequest } from './client-request';
import { netError } from './net-errors';

export const net = {
  /** Also supports `file:` URLs, without a content type. Like Electron's, it reads no `data:` URL. */
  async fetch(input: string | Request, init?: RequestInit): Promise<Response> {
    const url = typeof input === 'string' ? input : input.url;
    if (url.startsWith('data:')) throw new Error('net::ERR_UNKNOWN_URL_SCHEME');
    if (url.startsWith('file:')) return new Response(await openAsBlob(fileURLToPath(url)));
    return fetch(input, init).catch((error: unknown) => {
      // Node wraps failures of the network in this, but not an abort.
      throw error instanceof TypeError && error.cause ? netError(error.cause) : error;
    });
  },
  request: (options: ClientRequestConstructorOptions | string) => new ClientRequest(options),
  async resolveHost(host: string): Promise<ResolvedHost> {
    // Chromium resolves these names itself.
    const found = await lookup(host.endsWith('.localhost') ? 'localhost' : host, { all: true });
    return {
      endpoints: found.map(({ address, family }) => ({
        address,
        family: family === 6 ? 'ipv6' : 'ipv4',
      })),
    };
  },
  isOnline: () => true,
};
