/** The thread in which screenshots and PDFs are read. A reader is loaded when it is first used. */
import { parentPort } from 'node:worker_threads';
import { messageOf } from '#model/errors';
import type { Click } from './strip';

const readers = {
  clickLabel: async (click: Click) => (await import('./click-label')).readClickLabel(click),
  pdfText: async (base64: string) => (await import('./pdf-text')).readPdfText(base64),
};

export type Readers = typeof readers;

export interface ReaderTask {
  readonly id: number;
  readonly reader: keyof Readers;
  readonly input: unknown;
}

export type ReaderReply = { readonly id: number } & (
  { readonly result: unknown } | { readonly failure: string }
);

async function run({ id, reader, input }: ReaderTask): Promise<ReaderReply> {
  try {
    return { id, result: await readers[reader](input as never) };
  } catch (error) {
    return { id, failure: messageOf(error) };
  }
}

// oxlint-disable-next-line unicorn/require-post-message-target-origin -- a thread has no origin
parentPort?.on('message', async (task: ReaderTask) => parentPort?.postMessage(await run(task)));
