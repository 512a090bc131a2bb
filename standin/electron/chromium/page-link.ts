import { randomUUID } from 'node:crypto';
import { readFileSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { stagePayload, messageKey, messagePath, onPost } from '../network/loopback';
import type { Envelope, KnownFile, Setup, SmallMessage, ToPage } from '../page/protocol';
import type { Target } from './devtools';
import { type Packed, fromBody, isSmall, pack, toBody } from './wire';

export interface Message extends Envelope {
  readonly content: Packed;
}

interface Receiver {
  receive(message: Message): void;
  /** Shows a page's `alert` or `confirm`; the page blocks until it is answered. */
  showBox(kind: string, text: string): Promise<string>;
}

const world = 'preload';
const scriptOf = (name: string) => readFileSync(join(__dirname, `${name}.js`), 'utf8');
const scripts = { page: scriptOf('main-world'), preload: scriptOf('preload-world') };

/** Keyed by the id of each document that has sent a message. */
const links = new Map<string, PageLink>();

onPost(async (about, body) => {
  const { document = '', kind, channel = '', box, ...numbers } = Object.fromEntries(about);
  const link = links.get(document);
  if (box) return link?.receiver.showBox(box, new TextDecoder().decode(body)) ?? '';
  link?.arrive({
    document,
    channel,
    kind: kind as Envelope['kind'],
    order: Number(numbers.order),
    call: Number(numbers.call),
    content: fromBody(body),
  });
  return '';
});

/** The message channel between a page and the desktop process. */
export class PageLink {
  readonly #secret = randomUUID();
  readonly #sender = `send${this.#secret}`;
  readonly #documents = new Map<string, { next: number; readonly early: Map<number, Message> }>();
  /** The execution context of the current document's preload script. */
  #context: number | undefined;

  constructor(
    private readonly target: Target,
    readonly receiver: Receiver,
  ) {
    target.on('Runtime.executionContextCreated', ({ context }) => {
      const { frameId } = context.auxData as { frameId: string };
      if (context.name === world && frameId === target.id) this.#context = context.id;
    });
    target.on('Inspector.targetCrashed', () => {
      this.#context = undefined;
    });
    target.on('Runtime.bindingCalled', ({ name, payload }) => {
      if (name !== this.#sender) return;
      const { json, bytes, ...envelope } = JSON.parse(payload) as SmallMessage;
      const content = { json, bytes: bytes.map((part) => Buffer.from(part, 'base64')) };
      links.set(envelope.document, this);
      this.arrive({ ...envelope, content });
    });
  }

  /**
   * Injects the stand-in's scripts and the app's preload script into every new document.
   * @param runImmediately whether to inject them into the current document too
   */
  async install(preload: string, zoom: number, runImmediately: boolean) {
    const { target } = this;
    const setup: Setup = {
      events: this.#secret,
      sender: this.#sender,
      messagePath,
      messageKey,
      zoom,
    };
    // Wrapped in a function so that nothing leaks into the page's globals.
    const scriptWith = (visible: Partial<Setup>, code: string) =>
      `(() => { const setup = ${JSON.stringify(visible)};\n${code}\n})();`;
    const program = `((require, module, exports) => {${preload}\n})(forDesktop.require, { exports: {} }, {});`;
    // The order matters; the protocol preserves it.
    await Promise.all([
      target.send('Runtime.addBinding', { name: this.#sender, executionContextName: world }),
      target.send('Page.addScriptToEvaluateOnNewDocument', {
        source: scriptWith({ events: setup.events }, scripts.page),
        runImmediately,
      }),
      target.send('Page.addScriptToEvaluateOnNewDocument', {
        worldName: world,
        runImmediately,
        source: `if (window === top) ${scriptWith(setup, `${scripts.preload}\n;${program}`)}`,
      }),
    ]);
  }

  /** Delivers messages in the order they were sent. Large ones go over HTTP and can arrive late. */
  arrive(message: Message) {
    const { document } = message;
    const arrivals = this.#documents.get(document) ?? { next: 0, early: new Map() };
    this.#documents.set(document, arrivals);
    arrivals.early.set(message.order, message);
    for (;;) {
      const next = arrivals.early.get(arrivals.next);
      if (!next) return;
      arrivals.early.delete(arrivals.next++);
      this.receiver.receive(next);
    }
  }

  async send(about: ToPage, content: Packed = pack([])) {
    const message: ToPage = isSmall(content)
      ? { ...about, json: content.json, bytes: content.bytes.map(toBase64) }
      : { ...about, fetch: stagePayload(toBody(content)) };
    await this.#call('receive', JSON.stringify(message));
  }

  /** Simulates user activation in the page. */
  grantGesture() {
    return this.#call('noteGesture');
  }

  /** Sends the page the paths of files that the user is choosing. */
  know(files: readonly KnownFile[]) {
    return this.#call('knowFiles', JSON.stringify(files));
  }

  /** Does nothing if there is no document. */
  async #call(name: 'receive' | 'noteGesture' | 'knowFiles', ...values: string[]) {
    if (this.#context === undefined) return;
    const call = this.target.send('Runtime.callFunctionOn', {
      functionDeclaration: `function (...values) { forDesktop.${name}(...values); }`,
      executionContextId: this.#context,
      arguments: values.map((value) => ({ value })),
    });
    await call.catch(() => {});
  }

  /** Resolves the paths of the files that the page holds under an id. */
  async pathsOf(held: number, count: number): Promise<KnownFile[]> {
    const found = await Promise.all(
      Array.from({ length: count }, async (_, index) => {
        const { result } = await this.target.send('Runtime.evaluate', {
          expression: `forDesktop.heldFiles.get(${held})[${index}]`,
          contextId: this.#context,
        });
        return this.target.send('DOM.getFileInfo', { objectId: result.objectId ?? '' });
      }),
    );
    return found
      .filter(({ path }) => path)
      .map(({ path }) => ({ name: basename(path), size: statSync(path).size, path }));
  }

  end() {
    for (const document of this.#documents.keys()) links.delete(document);
  }
}

const toBase64 = ({ buffer, byteOffset, byteLength }: Uint8Array) =>
  Buffer.from(buffer, byteOffset, byteLength).toString('base64');
