/*
 * Speaks the DevTools protocol as JSON messages, each ended by a zero byte, over a pair of
 * streams. A command gets a fresh id and its promise waits in a map until the reply with that id
 * settles it. Messages without an id are events, which an emitter passes on under a name built
 * from session and method. `attach` opens a session and wraps it in a `Target`, which adds that
 * session to its own commands and listeners until `end` drops the listeners.
 */
import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;
type Params<C extends keyof Commands> = Commands[C]['paramsType'][0];
type Listener<E extends keyof Events> = (params: Events[E][0]) => void;
type Result<C extends keyof Commands> = Commands[C]['returnType'];

interface Message {
  readonly id?: number;
  readonly sessionId?: string;
  readonly method?: string;
  readonly params?: unknown;
  readonly result?: unknown;
  readonly error?: { readonly message: string };
}

/** A DevTools protocol client over Chromium's debugging pipe. The empty session id is the browser itself. */
export class DevTools {
  #lastId = 0;
  readonly #pending = new Map<
    number,
    { method: string; resolve: (result: unknown) => void; reject: (error: Error) => void }
  >();
  /**
   * Zero lifts Node's limit of ten listeners per event, past which it prints a leak warning.
   */
  readonly #events = new EventEmitter().setMaxListeners(0);

  constructor(
    private readonly output: Writable,
    input: Readable,
  ) {
    // Holds the bytes of a message whose end has not arrived. The chunks `{"id":` and `1}\0{"id"`
    // yield one message and leave `{"id"` here. Bytes are joined before decoding, so a character
    // split between chunks survives.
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
    // A dead browser is detected by its exit, not by each pending command.
    output.on('error', () => {});
  }

  #receive(text: string) {
    const message = JSON.parse(text) as Message;
    // Ids start at 1, so a missing id is the only falsy one and marks an event.
    if (!message.id) {
      this.#events.emit(`${message.sessionId ?? ''} ${message.method}`, message.params);
      return;
    }
    const pending = this.#pending.get(message.id);
    this.#pending.delete(message.id);
    if (message.error) pending?.reject(new Error(`${pending.method}: ${message.error.message}`));
    else pending?.resolve(message.result);
  }

  send<C extends keyof Commands>(method: C, params?: Params<C>, session = ''): Promise<Result<C>> {
    const id = ++this.#lastId;
    return new Promise((resolve, reject) => {
      this.#pending.set(id, {
        method,
        resolve: (result) => resolve(result as Result<C>),
        reject,
      });
      // `JSON.stringify` drops an undefined `sessionId`, which addresses the command to the
      // browser itself.
      const message = { id, method, params: params ?? {}, sessionId: session || undefined };
      this.output.write(`${JSON.stringify(message)}\0`);
    });
  }

  /** Subscribes to an event. Returns the unsubscribe function. */
  on<E extends keyof Events>(event: E, listener: Listener<E>, session = ''): () => void {
    // Must be built exactly as in `#receive`, or the listener never fires. Browser events
    // therefore start with a space.
    const name = `${session} ${event}`;
    this.#events.on(name, listener);
    return () => this.#events.off(name, listener);
  }

  async attach(targetId: string): Promise<Target> {
    // With `flatten`, the session's messages share this pipe and carry a top-level `sessionId`,
    // which `#receive` relies on.
    const { sessionId } = await this.send('Target.attachToTarget', { targetId, flatten: true });
    return new Target(this, sessionId, targetId);
  }

  /** Removes all listeners of a session. */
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

  send<C extends keyof Commands>(method: C, params?: Params<C>): Promise<Result<C>> {
    return this.devTools.send(method, params, this.session);
  }

  on<E extends keyof Events>(event: E, listener: Listener<E>) {
    this.devTools.on(event, listener, this.session);
  }

  /** Evaluates a script and returns its awaited value. */
  async evaluate(expression: string, options: Partial<Params<'Runtime.evaluate'>> = {}) {
    const { result, exceptionDetails } = await this.send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
      ...options,
    });
    // A script that throws still gets a successful reply, so the exception has to be turned into a
    // rejection here.
    if (exceptionDetails)
      throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value as unknown;
  }

  /** Removes all listeners once the target is gone. */
  end() {
    this.devTools.forget(this.session);
  }
}
