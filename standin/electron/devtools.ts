/*
 * Speaks a message protocol over a pair of streams, with JSON messages that each end in a zero
 * byte. A command is stored under its id until the answer with that id settles its promise;
 * messages without an id are events and go to the subscribers of their session. A target binds one
 * session to the shared connection, so its commands and subscriptions need no session argument.
 */
import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;
type Params<C extends keyof Commands> = Commands[C]['paramsType'][0];
type Listener<E extends keyof Events> = (params: Events[E][0]) => void;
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
  /**
   * The limit is lifted because many pages may listen to the same event.
   */
  readonly #events = new EventEmitter().setMaxListeners(0);

  constructor(
    private readonly output: Writable,
    input: Readable,
  ) {
    // Holds the pieces of a message whose zero byte has not arrived yet. If "ab" arrives and then
    // "c\0d", the message "abc" is handed on and "d" waits here.
    let parts: Buffer[] = [];
    input.on('data', (data: Buffer) => {
      let rest = data;
      for (let end = rest.indexOf(0); end !== -1; end = rest.indexOf(0)) {
        parts.push(rest.subarray(0, end));
        // The pieces are joined before decoding, since a chunk may end in the middle of a UTF-8
        // character.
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
    // Ids start at 1, so a missing id is the only falsy one among answers to `send`.
    if (!message.id) {
      // The name must be built as in `on`: session, space, method. An event of the browser itself
      // has an empty session, so its name begins with the space.
      this.#events.emit(`${message.sessionId ?? ''} ${message.method}`, message.params);
      return;
    }
    const waiting = this.#waiting.get(message.id);
    this.#waiting.delete(message.id);
    if (message.error) waiting?.reject(new Error(`${waiting.method}: ${message.error.message}`));
    else waiting?.resolve(message.result);
  }

  send<C extends keyof Commands>(method: C, params?: Params<C>, session = ''): Promise<Answer<C>> {
    const id = ++this.#lastId;
    return new Promise((resolve, reject) => {
      // Stored before the write, so that the answer finds its entry however soon it comes.
      this.#waiting.set(id, {
        method,
        resolve: (result) => resolve(result as Answer<C>),
        reject,
      });
      // `JSON.stringify` leaves out an undefined sessionId, which addresses the command to the
      // browser.
      const message = { id, method, params: params ?? {}, sessionId: session || undefined };
      this.output.write(`${JSON.stringify(message)}\0`);
    });
  }

  /** Gives a function that ends the subscription. */
  on<E extends keyof Events>(event: E, listener: Listener<E>, session = ''): () => void {
    const name = `${session} ${event}`;
    this.#events.on(name, listener);
    return () => this.#events.off(name, listener);
  }

  async attach(targetId: string): Promise<Target> {
    // With `flatten`, messages of the session use this same connection and are told apart by their
    // sessionId.
    const { sessionId } = await this.send('Target.attachToTarget', { targetId, flatten: true });
    return new Target(this, sessionId, targetId);
  }

  /** Ends every subscription to a session. */
  forget(session: string) {
    for (const name of this.#events.eventNames())
      if (String(name).startsWith(`${session} `)) this.#events.removeAllListeners(name);
  }
}

/** One page or worker. */
export class Target {
  constructor(
    private readonly devTools: DevTools,
    private readonly session: string,
    readonly id: string,
  ) {}

  send<C extends keyof Commands>(method: C, params?: Params<C>): Promise<Answer<C>> {
    return this.devTools.send(method, params, this.session);
  }

  on<E extends keyof Events>(event: E, listener: Listener<E>) {
    // The function that unsubscribes is not passed on; these subscriptions last until `end`.
    this.devTools.on(event, listener, this.session);
  }

  /** Runs a script and gives its value, awaited. */
  async evaluate(expression: string, options: Partial<Params<'Runtime.evaluate'>> = {}) {
    const { result, exceptionDetails } = await this.send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
      ...options,
    });
    // A script that throws still produces a successful answer, with the exception inside it.
    if (exceptionDetails)
      throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value as unknown;
  }

  /** It has gone: nobody listens to it any more. */
  end() {
    this.devTools.forget(this.session);
  }
}
