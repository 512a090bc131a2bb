/*
 * Tests the picture download and the address check against one local HTTP server, which also plays
 * a public host. The mocked `electron` module redirects requests for the public address to it,
 * while the code under test still sees and judges the public one. Each test reads the list of
 * received requests to prove what was not asked for.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';

// Requests for the public address go to the test's server too.
vi.mock('electron', async () => {
  const { net } = await import('#standin/electron/network/net');
  const request = (options: { url: string }) =>
    net.request({ ...options, url: options.url.replace('203.0.113.7', '127.0.0.1') });
  // `mixed.example` is a public name whose owner lists a private address too.
  const resolveHost = async (host: string) =>
    host === 'mixed.example'
      ? { endpoints: [{ address: '203.0.113.7' }, { address: '10.0.0.1' }] }
      : net.resolveHost(host);
  return { net: { ...net, request, resolveHost } };
});
vi.mock('../../shell/log');

import { isPrivate } from './addresses';
import { fetchPictures } from './pictures';

const requested: string[] = [];
/**
 * The query decides the answer: `status` sets the status code, and each parameter is also sent as
 * a header, so `?status=302&location=/target` redirects. The body is the path, which tells
 * pictures apart.
 */
const server = createServer(({ url = '' }, response) => {
  requested.push(url);
  const { pathname, searchParams } = new URL(url, 'http://host');
  response.writeHead(Number(searchParams.get('status') ?? 200), Object.fromEntries(searchParams));
  // One MiB above the limit of 10 MiB.
  response.end(pathname === '/huge' ? Buffer.alloc(11 * 1024 * 1024) : pathname);
}).listen(0, '127.0.0.1');
await once(server, 'listening');
const { port } = server.address() as AddressInfo;
const local = `http://127.0.0.1:${port}`;
const outside = `http://203.0.113.7:${port}`;
afterAll(() => void server.close());
// Emptied in place, since the server's callback keeps writing to this same array.
beforeEach(() => void requested.splice(0));

async function fetchFor(pageUrl: string, addresses: readonly string[]): Promise<string[]> {
  const pictures = await fetchPictures(addresses, pageUrl, new AbortController().signal);
  return pictures.map(({ data, mimeType }) => `${mimeType} ${Buffer.from(data).toString()}`);
}

test('errors, other types, other schemes, huge pictures and repeated bytes are left out', async () => {
  const pictures = await fetchFor(local, [
    `${local}/a?content-type=image/png;x=y`,
    `${local}/a?again=1`,
    `${local}/untyped`,
    `${local}/page?content-type=text/html`,
    `${local}/gone?status=404`,
    `${local}/huge`,
    `${local}/moved?status=302&location=/target`,
    `${local}/moved?status=302&location=file:///etc/passwd`,
    'file:///etc/passwd',
    'data:image/gif,inline',
  ]);
  expect(pictures).toEqual([
    'image/png /a',
    'image/jpeg /untyped',
    'image/jpeg /target',
    'image/gif inline',
  ]);
});

test('a public page causes no request to a private address, not by a name or a redirect either', async () => {
  const redirect = `/moved?status=302&location=${local}/secret`;
  const pictures = await fetchFor(outside, [
    `${local}/secret`,
    `http://localhost:${port}/secret`,
    outside + redirect,
    `${outside}/public`,
  ]);
  expect(pictures).toEqual(['image/jpeg /public']);
  // The public address that redirects is asked, but the private target it names is not.
  expect(requested).toEqual([redirect, '/public']);
});

test('a page does not become private by listing a private address beside its public one', async () => {
  expect(await fetchFor('http://mixed.example/', [`${local}/secret`])).toEqual([]);
  expect(requested).toEqual([]);
});

test.each([
  ['mixed.example', true],
  ['0x7f.1', true],
  ['169.254.169.254', true],
  ['172.31.0.1', true],
  ['[::1]', true],
  ['[::ffff:10.0.0.1]', true],
  ['[fd00::1]', true],
  ['172.32.0.1', false],
  ['[2001:db8::1]', false],
])('%s is private: %s', async (host, expected) => {
  expect(await isPrivate(`http://${host}/`)).toBe(expected);
});
