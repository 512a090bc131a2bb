import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;
type Answer<C extends keyof Commands> = Commands[C]['returnType'];

interface Message {
  readonly id?: number;
  readonly sessionId?: string;
  readonly method?: string;
  readonly params?: unknown;
  readonly result?: unknown;
  readonly error?: { readonly message: string };
}

/** Chromium's DevTools protocol over the pipe that it was started with. An empty session is the browser itself. */
export class DevTools {
  #lastId = 0;
  readonly #waiting = new Map<
    number,
    { method: string; resolve: (result: unknown) => void; reject: (error: Error) => void }
  >();
  readonly #events = new EventEmitter().setMaxListeners(0);

  constructor(
    private readonly output: Writable,
    input: Readable,
  ) {
    let parts: Buffer[] = [];
    input.on('data', (data: Buffer) => {
      let rest = data;
      for (let end = rest.indexOf(0); end !== -1; end = rest.indexOf(0)) {
        parts.push(rest.subarray(0, end));
        this.#receive(Buffer.concat(parts).toString());
        parts = [];
        rest = rest.subarray(end + 1);
      }
      if (rest.length) parts.push(rest);
    });
    // A browser that has gone is noticed by its end, not by every command that was on its way.
    output.on('error', () => {});
  }

  #receive(text: string) {
    const message = JSON.parse(text) as Message;
    if (!message.id) {
      this.#events.emit(`${message.sessionId ?? ''} ${message.method}`, message.params);
      return;
    }
    const waiting = this.#waiting.get(message.id);
    this.#waiting.delete(message.id);
    if (message.error) waiting?.reject(new Error(`${waiting.method}: ${message.error.message}`));
    else waiting?.resolve(message.result);
  }

  send<C extends keyof Commands>(
    method: C,
    params?: Commands[C]['paramsType'][0],
    session = '',
  ): Promise<Answer<C>> {
    const id = ++this.#lastId;
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, {
        method,
        resolve: (result) => resolve(result as Answer<C>),
        reject,
      });
      const message = { id, method, params: params ?? {}, sessionId: session || undefined };
      this.output.write(`${JSON.stringify(message)}\0`);
    });
  }

  on<E extends keyof Events>(event: E, listener: (params: Events[E][0]) => void, session = '') {
    this.#events.on(`${session} ${event}`, listener);
  }

  /** Ends every subscription to a session. */
  forget(session: string) {
    for (const name of this.#events.eventNames())
      if (String(name).startsWith(`${session} `)) this.#events.removeAllListeners(name);
  }

  /** Runs a script and gives its value, awaited. */
  async evaluate(
    expression: string,
    session: string,
    options: Partial<Commands['Runtime.evaluate']['paramsType'][0]> = {},
  ): Promise<unknown> {
    const { result, exceptionDetails } = await this.send(
      'Runtime.evaluate',
      { expression, awaitPromise: true, returnByValue: true, ...options },
      session,
    );
    if (exceptionDetails)
      throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }
}
