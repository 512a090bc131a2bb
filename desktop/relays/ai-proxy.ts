/** The HTTP side of the AI relay. It keeps nothing between requests, and never logs a token or a payload. */
import { setTimeout as yieldToEvents } from 'node:timers/promises';
import { net } from 'electron';
import type { PageConfiguration } from '#bridge/configuration';
import {
  type AssistantQuestion,
  type CallProxy,
  NOT_IMPLEMENTED,
  proxyErrorMessage,
  WEB_PAGE_ANSWER,
} from '#model/ai/protocol';
import { messageOf } from '#model/errors';
import { membersOf, stringOr, tryParseJson } from '#model/json';
import { log } from '../shell/log';

type AiService = PageConfiguration['aiService'];

let service: AiService;

/** Directs all requests to the configured service, else to the embedded one if it runs. Returns the choice. */
export function selectAiService(proxyUrl: string | undefined, embeddedPort?: number): AiService {
  if (proxyUrl) service = { url: proxyUrl, isEmbedded: false };
  else if (embeddedPort) service = { url: `http://127.0.0.1:${embeddedPort}/`, isEmbedded: true };
  else service = undefined;
  return service;
}

export const callProxy: CallProxy = async (action, token, payload, signal) => {
  try {
    if (!token) throw new Error('Authentication token is required for all API calls.');
    const response = await post(action, token, payload, signal);
    if (!response.ok) throw await responseError(action, response);
    return unwrapAnswer(await readJson(response));
  } catch (error) {
    if (!signal?.aborted) log(`[Proxy Call Failure] Action: ${action}, Error: ${messageOf(error)}`);
    throw error;
  }
};

/** Yields the assistant's answer in the pieces in which the network delivers it. */
export async function* streamProxy(
  token: string,
  question: AssistantQuestion,
  signal: AbortSignal,
): AsyncGenerator<string> {
  if (!token) throw new Error('Authentication token missing.');
  const response = await post('startAIStream', token, question, signal);
  if (!response.ok || !response.body) throw await responseError('startAIStream', response);
  if (isWebPage(response)) throw new Error(WEB_PAGE_ANSWER);
  const decoder = new TextDecoder();
  for await (const bytes of response.body) {
    const text = decoder.decode(bytes, { stream: true });
    if (text) yield text;
  }
}

async function post(action: string, token: string, payload: object, signal?: AbortSignal) {
  if (!service) throw new Error(proxyErrorMessage(NOT_IMPLEMENTED, 'No AI service is set up.'));
  const { url } = service;
  // A payload can have many megabytes. Receiving, serializing and sending it in one go would stall the windows.
  // A timer, since an immediate would run in the same turn of the event loop.
  await yieldToEvents();
  const body = JSON.stringify({ action, ...payload });
  await yieldToEvents();
  return net.fetch(url, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', 'X-Firebase-Token': token },
    body,
    signal,
  });
}

const isWebPage = ({ headers }: Response) => headers.get('Content-Type')?.includes('text/html');

async function readJson(response: Response): Promise<unknown> {
  const answer = tryParseJson(await response.text());
  if (answer === undefined) throw new Error(WEB_PAGE_ANSWER);
  return answer;
}

/** With these, a web server declines what only the service knows. */
const unknownToServer = new Set([404, 405]);

async function responseError(action: string, response: Response): Promise<Error> {
  // A body that breaks off must not hide the status.
  const text = await response.text().catch(() => '');
  const body = tryParseJson(text) ?? { error: response.statusText };
  const { status } = response;
  if (isWebPage(response) && unknownToServer.has(status)) return new Error(WEB_PAGE_ANSWER);
  log(`[Proxy Call Error] Status: ${status}, Action: ${action}, Body: ${JSON.stringify(body)}`);
  const reason = stringOr(membersOf(body).error, '') || 'An unexpected error occurred.';
  return new Error(proxyErrorMessage(status, reason));
}

function unwrapAnswer(answer: unknown): unknown {
  if (typeof answer !== 'object')
    throw new Error(`The AI service answered with a bare ${typeof answer}.`);
  return answer !== null && 'text' in answer ? (answer.text ?? '') : answer;
}
