import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, expect, test, vi } from 'vitest';
import { ReaderThread } from './reader-thread';

const folder = mkdtempSync(join(tmpdir(), 'reader-'));
const script = join(folder, 'worker.cjs');
writeFileSync(
  script,
  `const { parentPort, threadId } = require('node:worker_threads');
  parentPort.on('message', ({ id, input }) => {
    if (input === 'crash') throw new Error('crashed');
    while (input === 'hang');
    parentPort.postMessage({ id, result: threadId });
  });`,
);
const thread = new ReaderThread(script);
/** Resolves to the id of the thread that ran the task. */
const run = (input = '', signal = new AbortController().signal) =>
  thread.run('pdfText', input, signal);

afterEach(async () => {
  vi.useRealTimers();
  await thread.stop();
});
afterAll(() => rmSync(folder, { recursive: true }));

test('the thread is kept between tasks, and ends when idle', async () => {
  vi.useFakeTimers();
  const first = await run();
  expect(await run()).toBe(first);
  vi.runAllTimers();
  expect(await run()).not.toBe(first);
});

test('a crash fails its task, but not the next', async () => {
  await expect(run('crash')).rejects.toThrow('crashed');
  await expect(run()).resolves.toBeTypeOf('number');
});

test('a cancelled task that hangs does not hold up the next', async () => {
  const controller = new AbortController();
  const hanging = run('hang', controller.signal);
  controller.abort();
  await expect(hanging).rejects.toMatchObject({ name: 'AbortError' });
  await expect(run()).resolves.toBeTypeOf('number');
});
