/*
 * Reads `file:` URLs from disk as a blob and passes other requests to the built-in `fetch`;
 * `isOnline` is constantly true.
 */
import { openAsBlob } from 'node:fs';
import { fileURLToPath } from 'node:url';

export const net = {
  /** Also supports `file:` URLs, without a content type. */
  async fetch(input: string | Request, init?: RequestInit): Promise<Response> {
    const url = typeof input === 'string' ? input : input.url;
    if (url.startsWith('file:')) return new Response(await openAsBlob(fileURLToPath(url)));
    return fetch(input, init);
  },
  isOnline: () => true,
};
