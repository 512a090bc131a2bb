/**
 * A scripted AI service for tests. It answers in the forms of the real one, and misbehaves on demand.
 *
 *   const ai = await startScriptedAi();
 *   onTestFinished(ai.close);
 *   const { page } = await startSignedIn({ env: ai.env });
 *   ai.script('too-few-steps', { action: 'generateGuideChunk', times: 1 });
 */
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { type IncomingMessage, type ServerResponse, createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text as readText } from 'node:stream/consumers';
import type { AiAction } from '#model/ai/protocol';
import { membersOf, stringOr, tryParseJson } from '#model/json';
import { type Behaviour, respond } from './respond';

export type { Behaviour };

export interface ReceivedRequest {
  readonly action: string;
  readonly token: string;
  /** The body without `action`. */
  readonly payload: Readonly<Record<string, unknown>>;
  /** Whether the connection closed before the answer was complete. */
  isAborted: boolean;
}

interface Scope {
  /** Default: every operation. */
  readonly action?: AiAction | 'startAIStream';
  /** Default: until `reset`. */
  readonly times?: number;
}

/** @param settings further build settings for the file that `env` names */
export async function startScriptedAi(settings: object = {}) {
  const requests: ReceivedRequest[] = [];
  let rules: { behaviour: Behaviour; action?: string; remaining: number }[] = [];
  let held: (() => void)[] = [];
  const waitForRelease = () => new Promise<void>((resolve) => held.push(resolve));

  function takeBehaviour(action: string): Behaviour {
    const rule = rules.find((each) => each.remaining > 0 && (each.action ?? action) === action);
    if (!rule) return 'normal';
    rule.remaining--;
    return rule.behaviour;
  }

  async function serve(request: IncomingMessage, response: ServerResponse): Promise<unknown> {
    if (request.url === '/generate_204') return response.writeHead(204).end();
    const isJsonPost =
      request.method === 'POST' && request.headers['content-type'] === 'application/json';
    if (request.url !== '/' || !isJsonPost) return response.writeHead(400).end();
    const { action, ...payload } = membersOf(tryParseJson(await readText(request)));
    const token = stringOr(request.headers['x-firebase-token'], '');
    const received = { action: stringOr(action, ''), token, payload, isAborted: false };
    requests.push(received);
    response.once('close', () => (received.isAborted = !response.writableEnded));
    const behaviour = token ? takeBehaviour(received.action) : 401;
    return respond(response, received.action, payload, behaviour, waitForRelease);
  }

  const server = createServer((request, response) => {
    serve(request, response).catch((error: unknown) => {
      if (!response.headersSent) response.writeHead(500);
      response.end(JSON.stringify({ error: String(error) }));
    });
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  const folder = mkdtempSync(join(tmpdir(), 'scripted-ai-'));
  const settingsFile = join(folder, 'settings.json');
  writeFileSync(settingsFile, JSON.stringify({ PROXY_URL: url, ...settings }));

  return {
    url,
    /** The environment in which the program uses this service. */
    env: { VELDO_SETTINGS: settingsFile },
    /** Every request so far, oldest first. */
    requests,
    /** Changes how requests are answered. Of several rules that match, the oldest applies. */
    script: (behaviour: Behaviour, { action, times = Infinity }: Scope = {}) => {
      rules.push({ behaviour, action, remaining: times });
    },
    /** Removes all rules. */
    reset: () => {
      rules = [];
    },
    /** Lets the "slow" answers go on that are waiting now. */
    release: () => {
      for (const resolve of held) resolve();
      held = [];
    },
    close: async () => {
      server.close();
      server.closeAllConnections();
      await once(server, 'close');
      rmSync(folder, { recursive: true });
    },
  };
}
