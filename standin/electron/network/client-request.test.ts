/*
 * Runs requests of `net.request` against a local HTTP server that echoes the method, the framing
 * header and the body. The tests compare that echo, so they see what really went over the wire.
 */
import { once } from 'node:events';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { afterAll, expect, test } from 'vitest';
import { net } from './net';

const server = createServer(async (request, response) => {
  // The redirect leads to the echo below, so a followed request ends with an ordinary answer.
  if (request.url === '/moved') return void response.writeHead(302, { location: '/' }).end();
  const framing = request.headers['transfer-encoding'] ?? request.headers['content-length'];
  response.end(`${request.method} ${framing} ${await text(request)}`);
}).listen(0, '127.0.0.1');
await once(server, 'listening');
const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
afterAll(() => void server.close());

async function answerTo(request: ReturnType<typeof net.request>): Promise<string> {
  // `once` rejects if the request emits `error` first, which is how the failing cases reach
  // `rejects`.
  const [response] = await once(request.end(), 'response');
  return text(response as IncomingMessage);
}

test('a body is sent with its length, or streamed before its end with chunked encoding', async () => {
  const whole = net.request({ url, method: 'PUT' });
  whole.write('one');
  expect(await answerTo(whole)).toBe('PUT 3 one');

  const streamed = net.request({ url, method: 'PUT' });
  streamed.chunkedEncoding = true;
  streamed.write('one');
  // The server has the request before the second chunk is written, which proves that streaming
  // does not wait for `end`.
  await once(server, 'request');
  streamed.write('two');
  expect(await answerTo(streamed)).toBe('PUT chunked onetwo');
});

test('a Content-Length header fails the request', async () => {
  const request = net.request({ url, headers: { 'Content-Length': '3' } });
  await expect(answerTo(request)).rejects.toThrow('ERR_INVALID_ARGUMENT');
});

test('a manual redirect is followed only on request', async () => {
  // A function, because a request can be ended only once and the test needs two.
  const manual = () => net.request({ url: `${url}/moved`, redirect: 'manual' });
  await expect(answerTo(manual())).rejects.toThrow('Redirect was cancelled');
  const request = manual();
  request.on('redirect', () => request.followRedirect());
  expect(await answerTo(request)).toContain('GET');
});
