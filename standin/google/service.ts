/**
 * A Google for tests: sign-in, Drive, YouTube and folder picker on one origin. It refuses what the public
 * documentation says that the real one refuses, and is slow or fails on demand.
 *
 *   const google = await startGoogle();
 *   onTestFinished(google.close);
 *   const { page } = await startSignedIn({ env: google.env });
 *   google.fail(/^POST \/upload/, 500);
 */
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { type IncomingMessage, type ServerResponse, createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { messageOf } from '#model/errors';
import { Accounts, client } from './accounts';
import { Drive, FOLDER_TYPE } from './drive';
import { type Answer, ApiError, json, type Received, type Route } from './http';
import { routePicker } from './picker';
import { routeYoutube, type UploadedVideo } from './youtube';

/** Applies to the next request whose line, such as "GET /drive/v3/files?q=", matches. */
interface Rule {
  readonly pattern: RegExp;
  /** Returns an answer in place of the usual one, or undefined to go on. */
  readonly apply: (response: ServerResponse) => Promise<Answer | undefined>;
  /** The request is carried out, but its answer does not arrive. */
  readonly losesAnswer?: boolean;
}

export type Google = Awaited<ReturnType<typeof startGoogle>>;

/** @param otherSettings further build settings for the file that `env` names */
export async function startGoogle(otherSettings: object = {}) {
  const directory = mkdtempSync(join(tmpdir(), 'google-'));
  const accounts = new Accounts();
  const drive = new Drive(directory);
  const videos: UploadedVideo[] = [];
  const requests: string[] = [];
  const rules: Rule[] = [];
  const routes: Route[] = [
    (request) => accounts.route(request),
    (request) => routeYoutube(request, accounts, videos),
    (request) => routePicker(request, accounts, drive),
    (request) => {
      if (!request.url.pathname.includes('/drive/v3/files')) return undefined;
      accounts.authorize(request.headers.authorization, 'drive');
      return drive.route(request);
    },
  ];

  async function answer(incoming: IncomingMessage, response: ServerResponse): Promise<Answer> {
    const { method = 'GET', headers } = incoming;
    const url = new URL(incoming.url ?? '/', origin);
    const request: Received = { method, url, headers, body: await buffer(incoming) };
    const line = `${method} ${incoming.url}`;
    requests.push(line);
    const index = rules.findIndex(({ pattern }) => pattern.test(line));
    const [rule] = index < 0 ? [] : rules.splice(index, 1);
    const scripted = await rule?.apply(response);
    if (scripted) return scripted;
    for (const route of routes) {
      const routed = await route(request);
      if (routed && rule?.losesAnswer) response.destroy();
      if (routed) return routed;
    }
    throw new ApiError(404, 'Not Found');
  }

  const server = createServer((request, response) => {
    void answer(request, response)
      .catch(errorAnswer)
      .then(({ status, headers, body }) => response.writeHead(status, headers).end(body));
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const settings = {
    GOOGLE_CLIENT_ID: client.id,
    GOOGLE_CLIENT_SECRET: client.secret,
    GOOGLE_API_KEY: client.apiKey,
    GOOGLE_HOSTS: { accounts: origin, tokens: origin, api: origin, people: origin, loader: origin },
    PICKER_PORT: 0,
    ...otherSettings,
  };
  const settingsFile = join(directory, 'settings.json');
  writeFileSync(settingsFile, JSON.stringify(settings));

  return {
    origin,
    settings,
    /** The environment in which the program uses this service. */
    env: { VELDO_SETTINGS: settingsFile },
    accounts,
    drive,
    videos,
    /** The line of every request so far, oldest first. */
    requests,
    addFolder: (name: string, id = name) => {
      drive.put({ id, name, mimeType: FOLDER_TYPE });
      return { id, name };
    },
    /** Fails the next matching request with a status, a given answer, or a broken connection. */
    fail: (pattern: RegExp, failure: number | Answer | 'disconnect') => {
      const apply = async (response: ServerResponse) => {
        if (typeof failure === 'object') return failure;
        if (failure === 'disconnect') response.destroy();
        return errorAnswer(new ApiError(Number(failure) || 500, 'Backend Error'));
      };
      rules.push({ pattern, apply });
    },
    /** Carries the next matching request out, and breaks the connection before the answer. */
    loseAnswer: (pattern: RegExp) => {
      rules.push({ pattern, apply: async () => undefined, losesAnswer: true });
    },
    /** Holds back the next matching request until `release` is called. */
    hold: (pattern: RegExp) => {
      const events = new EventTarget();
      const released = once(events, 'release');
      const apply = async () => {
        events.dispatchEvent(new Event('arrive'));
        await released;
        return undefined;
      };
      rules.push({ pattern, apply });
      const release = () => void events.dispatchEvent(new Event('release'));
      return { arrived: once(events, 'arrive'), release };
    },
    close: async () => {
      server.close();
      server.closeAllConnections();
      await once(server, 'close');
      rmSync(directory, { recursive: true });
    },
  };
}

function errorAnswer(error: unknown): Answer {
  const code = error instanceof ApiError ? error.status : 500;
  return json({ error: { code, message: messageOf(error) } }, code);
}
