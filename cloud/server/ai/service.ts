/**
 * Replaces the AI service when none is configured. It has no language model: it does what can be
 * done without one, and declines the rest with 501.
 */
import { setTimeout as yieldToEvents } from 'node:timers/promises';
import { membersOf, stringOr, tryParseJson } from '#model/json';
import type { Tokens } from '../accounts/tokens';
import { type Incoming, type Listening, listen, sendJson } from '../http';
import { type Log, ServiceError } from '../service-error';
import { type Context, draftFor } from './drafts';
import { ReaderThread } from './readers/reader-thread';
import { searchGuides } from './word-search';

/** A PDF of 300 MB in Base64. */
const bodyLimit = 400 * 2 ** 20;

/** @param readerScript the path of the built `readers/reader.worker.ts` */
export async function startAiService(
  tokens: Tokens,
  readerScript: string,
  log: Log,
): Promise<Listening> {
  // Separate threads, so that a large PDF doesn't hold up a recording.
  const labelReader = new ReaderThread(readerScript);
  const pdfReader = new ReaderThread(readerScript);

  async function handle({ request, response, url, body }: Incoming): Promise<void> {
    if (url.pathname === '/generate_204') return void response.writeHead(204).end();
    if (url.pathname !== '/' || request.method !== 'POST')
      throw new ServiceError('NOT_FOUND', 'Operations are posted to "/".');
    if (!tokens.read(stringOr(request.headers['x-firebase-token'], ''), 'id'))
      throw new ServiceError('UNAUTHENTICATED', 'Missing or invalid authentication.');
    const connection = new AbortController();
    response.once('close', () => connection.abort());
    const { signal } = connection;
    try {
      await answer(response, body, { labelReader, pdfReader, signal, log });
    } catch (error) {
      if (!signal.aborted) throw error;
    }
  }

  const server = await listen(0, handle, log, {
    errorBody: ({ message }) => ({ error: message }),
    bodyLimit,
  });
  return {
    port: server.port,
    async close() {
      await Promise.all([server.close(), labelReader.stop(), pdfReader.stop()]);
    },
  };
}

async function answer(response: Incoming['response'], body: string, context: Context) {
  // A request can have many megabytes. Decoding it, parsing it and passing it on in one go would stall the windows.
  await yieldToEvents();
  const { action, ...payload } = membersOf(tryParseJson(body));
  await yieldToEvents();
  if (typeof action !== 'string')
    throw new ServiceError('INVALID_ARGUMENT', 'The request names no action.');
  if (action === 'startAIStream') {
    const text = await searchGuides(payload);
    response.writeHead(200, { 'Content-Type': 'text/plain; charset=utf-8' }).end(text);
  } else if (action === 'generateEmbedding') {
    // Publishing needs an answer, but works without a vector.
    sendJson(response, 200, []);
  } else {
    const draft = await draftFor(action, payload, context);
    const complete = { guideTitle: '', guideDescription: '', tags: [], ...draft };
    sendJson(response, 200, { text: JSON.stringify(complete) });
  }
}
