/**
 * The server side of WebChannel, the transport for the database client's two streams.
 *
 * 1. Opening: a POST with `headers=…&count=1&ofs=0&req0___data__={…}`, answered with the session's id.
 * 2. Back channel: a GET that stays open and carries the server's messages, numbered from 1. With `CI=1` (long
 *    polling) it ends after the first burst, and the client asks again.
 * 3. Forward: further POSTs with the client's messages, numbered by `ofs`.
 * 4. End: any request with `TYPE=terminate`.
 *
 * Every response is its length in UTF-16 units, a line break, and JSON. `AID` is the last message number that
 * the client received; later messages are resent when a connection breaks.
 */
import { randomBytes } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import { parseJson, type Incoming } from '../http';
import { toServiceError, type Log } from '../service-error';

/** Handles the messages of one stream. */
export interface Stream {
  receive(message: unknown): void;
  close(): void;
}

export type OpenStream = (
  method: string,
  authorization: string | undefined,
  send: (message: object) => void,
) => Stream;

const keepAliveMs = 30_000;
const idleTimeoutMs = 120_000;
/** A back channel is closed after this many characters, since the client buffers everything it receives. */
const channelLimit = 4_000_000;

const frame = (data: unknown) => {
  const text = JSON.stringify(data);
  return `${text.length}\n${text}`;
};

const textType = { 'Content-Type': 'text/plain; charset=utf-8' };

interface BackChannel {
  readonly response: ServerResponse;
  readonly isLongPoll: boolean;
  sent: number;
}

class Session {
  readonly id = randomBytes(18).toString('base64url');
  /** Undefined after an error. */
  private stream: Stream | undefined;
  private unacknowledged: [id: number, content: readonly unknown[]][] = [];
  private lastId = 0;
  private lastSent = 0;
  private received = 0;
  private back: BackChannel | undefined;
  private timer: NodeJS.Timeout | undefined;
  private isFlushScheduled = false;

  constructor(
    open: (send: (message: object) => void) => Stream,
    private readonly onClose: (session: Session) => void,
    private readonly log: Log,
  ) {
    this.attempt(() => {
      this.stream = open((message) => this.send([message]));
    });
    this.resetTimer();
  }

  receive(form: URLSearchParams): void {
    const first = Number(form.get('ofs') ?? 0);
    for (let i = 0; ; i++) {
      const data = form.get(`req${i}___data__`);
      if (data === null) return;
      // A client that missed the response resends its messages.
      if (first + i < this.received) continue;
      this.received = first + i + 1;
      this.attempt(() => this.stream?.receive(parseJson(data)));
    }
  }

  /** Whether the back channel is open, the last message number, and the size of the unsent messages. */
  get state(): readonly number[] {
    const waiting = this.unacknowledged.filter(([id]) => id > this.lastSent);
    return [this.back ? 1 : 0, this.lastId, waiting.length && JSON.stringify(waiting).length];
  }

  acknowledge(seen: number): void {
    this.unacknowledged = this.unacknowledged.filter(([id]) => id > seen);
  }

  attach(response: ServerResponse, seen: number, isLongPoll: boolean): void {
    this.back?.response.end();
    this.acknowledge(seen);
    this.lastSent = seen;
    this.back = { response, isLongPoll, sent: 0 };
    response.writeHead(200, { ...textType, 'Cache-Control': 'no-cache, no-store' });
    response.on('close', () => {
      if (this.back?.response !== response) return;
      this.back = undefined;
      this.resetTimer();
    });
    // Without an immediate first byte, the client assumes a buffering proxy and switches to long polling.
    if (!isLongPoll && this.unacknowledged.length === 0) this.send(['noop']);
    this.flush();
    this.resetTimer();
  }

  close(): void {
    clearTimeout(this.timer);
    this.back?.response.end();
    this.back = undefined;
    this.onClose(this);
    this.stream?.close();
  }

  /**
   * An error is sent as the stream's last message. The client then opens a new stream and resends everything
   * after the rejected message, so processing those here too would apply them twice.
   */
  private attempt(work: () => void): void {
    try {
      work();
    } catch (error) {
      this.send([toServiceError(error, this.log).body]);
      this.stream?.close();
      this.stream = undefined;
    }
  }

  private send(content: readonly unknown[]): void {
    this.unacknowledged.push([++this.lastId, content]);
    if (this.isFlushScheduled) return;
    // Batch all messages from one request or commit into one write.
    this.isFlushScheduled = true;
    queueMicrotask(() => {
      this.isFlushScheduled = false;
      this.flush();
    });
  }

  private flush(): void {
    const waiting = this.unacknowledged.filter(([id]) => id > this.lastSent);
    if (!this.back || waiting.length === 0) return;
    const { response, isLongPoll } = this.back;
    const text = frame(waiting);
    this.lastSent = this.lastId;
    this.back.sent += text.length;
    response.write(text);
    if (!isLongPoll && this.back.sent < channelLimit) return;
    this.back = undefined;
    response.end();
    this.resetTimer();
  }

  /** Sends keep-alives on an open back channel, and closes an idle session. */
  private resetTimer(): void {
    clearTimeout(this.timer);
    const onTimeout = () => {
      if (!this.back) return this.close();
      this.send(['noop']);
      this.resetTimer();
    };
    this.timer = setTimeout(onTimeout, this.back ? keepAliveMs * 0.8 : idleTimeoutMs);
    this.timer.unref();
  }
}

export class WebChannels {
  private readonly sessions = new Map<string, Session>();

  constructor(
    private readonly open: OpenStream,
    private readonly log: Log,
  ) {}

  handle(method: string, { request, response, url, body }: Incoming): void {
    const id = url.searchParams.get('SID');
    const seen = Number(url.searchParams.get('AID') ?? 0);
    if (id === null) return this.begin(method, new URLSearchParams(body), response);
    const session = this.sessions.get(id);
    if (url.searchParams.get('TYPE') === 'terminate') {
      session?.close();
      response.end();
    } else if (!session) {
      // This exact text makes the client open a new session.
      response.writeHead(400, textType).end('Unknown SID');
    } else if (request.method === 'GET') {
      session.attach(response, seen, url.searchParams.get('CI') === '1');
    } else {
      session.acknowledge(seen);
      session.receive(new URLSearchParams(body));
      response.writeHead(200, textType).end(frame(session.state));
    }
  }

  close(): void {
    for (const session of this.sessions.values()) session.close();
  }

  private begin(method: string, form: URLSearchParams, response: ServerResponse): void {
    const authorization = /^authorization:(.*)$/im.exec(form.get('headers') ?? '')?.[1]?.trim();
    const session = new Session(
      (send) => this.open(method, authorization, send),
      ({ id }) => this.sessions.delete(id),
      this.log,
    );
    this.sessions.set(session.id, session);
    response.writeHead(200, textType);
    response.end(frame([[0, ['c', session.id, '', 8, 12, keepAliveMs]]]));
    session.receive(form);
  }
}
