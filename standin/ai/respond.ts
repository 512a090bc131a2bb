import type { ServerResponse } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import type { AiAction, AiPayloads, AssistantQuestion } from '#model/ai/protocol';
import { type Flaw, isAiAction, scriptedAnswer, scriptedAssistantAnswer } from './answers';

export type Behaviour =
  | 'normal'
  | Flaw
  /** Waits for `release`; a stream does so after its first piece. */
  | 'slow'
  | 'empty'
  /** A text that holds no JSON. */
  | 'prose'
  /** The connection is dropped; that of a stream after its first piece. */
  | 'drop'
  /** A stream ends inside a character. */
  | 'cut-character'
  /** This status; 404, 405 and 500 come with an HTML page, as from a web server that knows no such service. */
  | number
  /** As at a wrong address: a web page, with the status of a success. */
  | 'web-page'
  /** Exactly this body. */
  | { readonly status?: number; readonly body: string };

const errorTexts: Readonly<Record<number, string>> = {
  401: 'Unauthorized',
  403: 'Forbidden',
  413: 'Payload too large',
};

/** Keeps the pieces of a stream from being merged on their way. */
const PIECE_GAP_MS = 20;

export async function respond(
  response: ServerResponse,
  action: string,
  payload: unknown,
  behaviour: Behaviour,
  waitForRelease: () => Promise<void>,
): Promise<unknown> {
  if (typeof behaviour === 'object')
    return response.writeHead(behaviour.status ?? 200).end(behaviour.body);
  if (behaviour === 'web-page')
    return response.writeHead(200, { 'Content-Type': 'text/html' }).end('<!DOCTYPE html><h1>Hi');
  if (behaviour === 404 || behaviour === 405 || behaviour === 500)
    return response.writeHead(behaviour, { 'Content-Type': 'text/html' }).end('<h1>Error</h1>');
  if (typeof behaviour === 'number')
    return sendJson(response, behaviour, { error: errorTexts[behaviour] ?? 'Scripted failure' });
  if (action === 'startAIStream')
    return stream(response, payload as AssistantQuestion, behaviour, waitForRelease);
  if (!isAiAction(action)) return sendJson(response, 400, { error: 'Unknown action' });
  if (behaviour === 'drop') return response.destroy();
  if (behaviour === 'empty') return sendJson(response, 200, { text: null });
  if (behaviour === 'prose') return sendJson(response, 200, { text: 'Sorry, I cannot do that.' });
  if (behaviour === 'slow') await waitForRelease();
  const answer = scriptedAnswer(action, payload as AiPayloads[AiAction], flawOf(behaviour));
  return sendJson(response, 200, answer);
}

/** Sends two pieces, which always part inside the answer's first character of several bytes. */
async function stream(
  response: ServerResponse,
  question: AssistantQuestion,
  behaviour: Behaviour,
  waitForRelease: () => Promise<void>,
): Promise<unknown> {
  const bytes = Buffer.from(scriptedAssistantAnswer(question, flawOf(behaviour)));
  const cut = bytes.findIndex((byte) => byte > 0x7f) + 1;
  response.writeHead(200, { 'Content-Type': 'text/plain; charset=utf-8' });
  if (behaviour === 'empty') return response.end();
  response.write(bytes.subarray(0, cut));
  await (behaviour === 'slow' ? waitForRelease() : sleep(PIECE_GAP_MS));
  if (behaviour === 'drop') return response.destroy();
  return response.end(behaviour === 'cut-character' ? undefined : bytes.subarray(cut));
}

function flawOf(behaviour: Behaviour): Flaw | undefined {
  const flaws = ['too-few-steps', 'too-many-steps', 'script'] as const;
  return flaws.find((flaw) => flaw === behaviour);
}

function sendJson(response: ServerResponse, status: number, body: unknown) {
  return response
    .writeHead(status, { 'Content-Type': 'application/json' })
    .end(JSON.stringify(body));
}
