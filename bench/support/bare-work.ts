/** Yardsticks that several benchmarks share: what the machine needs for the same work without the program. */
import { execFile } from 'node:child_process';
import { once } from 'node:events';
import { Agent, createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { promisify } from 'node:util';
import { median, type Yardstick } from './report';

const CHUNK_BYTES = 2 ** 20;

/** Returns the milliseconds that `work` takes. */
export async function timeOf(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** A string is split at its blanks; paths are passed in arrays. */
export function ffmpeg(...parts: readonly (string | readonly string[])[]) {
  const args = parts.flatMap((part) => (typeof part === 'string' ? part.split(' ') : part));
  return promisify(execFile)('ffmpeg', ['-y', ...args]);
}

/** A server on this machine that keeps nothing, and answers with the number of bytes received as `id`. */
export async function startCountingServer() {
  const server = createServer((incoming, response) => {
    let bytes = 0;
    incoming.on('data', (chunk: Buffer) => (bytes += chunk.length));
    incoming.on('end', () => response.end(JSON.stringify({ id: String(bytes) })));
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return { server, origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}` };
}

/** Sends one request of each size to a counting server, in turn, and returns their times. */
export async function timeRequests(sizes: readonly number[]): Promise<number[]> {
  const { server, origin } = await startCountingServer();
  const agent = new Agent({ keepAlive: true });
  const chunk = Buffer.alloc(CHUNK_BYTES, 1);
  async function send(bytes: number) {
    const outgoing = request(origin, { method: 'POST', agent });
    for (let left = bytes; left > 0; left -= CHUNK_BYTES)
      if (!outgoing.write(chunk.subarray(0, left))) await once(outgoing, 'drain');
    const [response] = await once(outgoing.end(), 'response');
    await text(response);
  }
  try {
    const times: number[] = [];
    for (const bytes of sizes) times.push(await timeOf(() => send(bytes)));
    return times;
  } finally {
    agent.destroy();
    server.close();
  }
}

/** The same bytes, in one plain request for each size. */
export async function loopback(...sizes: readonly number[]): Promise<Yardstick> {
  const times = await timeRequests(sizes);
  return { name: 'the same bytes over loopback', value: times.reduce((sum, time) => sum + time) };
}

/** For figures so short that a single request would be noise. */
export async function loopbackMedian(bytes: number, requests: number): Promise<Yardstick> {
  const times = await timeRequests(Array.from({ length: requests }, () => bytes));
  return { name: 'a plain loopback request', value: median(times) };
}
