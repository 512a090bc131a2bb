/*
 * Drives one browser tab over the DevTools protocol and presents it to the program as an Electron
 * WebContents. attach() must come first: it opens the session, installs the page scripts and
 * resolves #ready, which loading, sending and running scripts wait for. Messages from the page
 * arrive through the binding or, posted, through the loopback server; receive() puts them in order
 * and #dispatch hands them to ipcMain or #services. Answers and events go back through #push into
 * the preload world. Loads are followed by loader id: protocol events set #document and
 * #loadedDocument, and #loads wakes whoever waits in #loadOf.
 */
import { randomUUID } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { readFileSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import type {
  HandlerDetails,
  IpcMainInvokeEvent,
  Point,
  WindowOpenHandlerResponse,
} from 'electron';
import { steerCapture } from './capture-choice';
import { type Owner, dialog } from './dialog';
import { ipcMain } from './ipc-main';
import { layOut, messageKey, messagePath, onPost } from './loopback';
import { PageFrame } from './page-frame';
import type { Envelope, KnownFile, Services, Setup, SmallMessage, ToPage } from './page/protocol';
import { poll } from './poll';
import { programName } from './program';
import { runtime } from './runtime';
import { toBrowserUrl, toProgramUrl } from './schemes';
import { defaultSession } from './session';
import { shellEvent } from './shell-event';
import { type Packed, fromBody, pack, sizeOf, toBody, unpack } from './wire';

/** The window that shows a page, as far as the page concerns it. */
export interface Host extends Owner {
  painted(): void;
  /** Asks the program whether the window may go. */
  mayClose(): boolean;
  getPosition(): number[];
  setPosition(x: number, y: number): void;
}

type OpenHandler = (details: HandlerDetails) => WindowOpenHandlerResponse;

interface Message extends Envelope {
  readonly content: Packed;
}

/**
 * The state of one document's message queue: next is the order number to pass on now, and early
 * holds messages that came before their turn.
 */
interface Arrivals {
  next: number;
  readonly early: Map<number, Message>;
}

const scriptOf = (name: string) => readFileSync(join(__dirname, `${name}.js`), 'utf8');
const pageScripts = { main: scriptOf('main-world'), preload: scriptOf('preload-world') };
const preloadWorld = 'preload';
/**
 * Messages below this size in bytes travel inside the DevTools call; from this size on, the page
 * fetches them from the loopback server.
 */
const smallMessage = 512 * 1024;

/**
 * Finds the page for a posted body, which names nothing but its document. receive() fills it, so a
 * document has to send something through the binding before its posts can be matched.
 */
const owners = new Map<string, WebContents>();
let lastId = 0;

onPost(async (about, body) => {
  const { document = '', kind, channel = '', box, ...numbers } = Object.fromEntries(about);
  const contents = owners.get(document);
  // The response to this post carries the answer, so the page's request stays open as long as the
  // box does. Other posts are answered at once with ''.
  if (box) return contents?.showBox(box, new TextDecoder().decode(body)) ?? '';
  contents?.receive({
    document,
    channel,
    kind: kind as Envelope['kind'],
    order: Number(numbers.order),
    call: Number(numbers.call),
    content: fromBody(body),
  });
  return '';
});

const netErrors: Readonly<Record<string, number | undefined>> = {
  ERR_ABORTED: -3,
  ERR_CONNECTION_REFUSED: -102,
  ERR_NAME_NOT_RESOLVED: -105,
  ERR_INTERNET_DISCONNECTED: -106,
};
/**
 * Codes outside the table, ERR_FAILED among them, get -2.
 */
const errorNumber = (code: string) => netErrors[code] ?? -2;

export class WebContents extends EventEmitter {
  readonly id = ++lastId;
  readonly session = defaultSession;
  mainFrame = new PageFrame('about:blank');

  readonly #host: Host;
  readonly #preload: string;
  /**
   * Part of the binding's name, by which #listen recognises the calls that are meant for this
   * page.
   */
  readonly #secret = randomUUID();
  readonly #frames = new Map<string, PageFrame>();
  readonly #arrivals = new Map<string, Arrivals>();
  readonly #frameIds = new Set<string>();
  /**
   * Several loads may wait for a change at once, so the usual warning about many listeners is
   * turned off.
   */
  readonly #loads = new EventEmitter().setMaxListeners(0);

  /**
   * Must stand before #ready: the promise's function runs at once and assigns this field, which
   * would throw if the field did not exist yet.
   */
  #attached: () => void = () => {};
  readonly #ready = new Promise<void>((resolve) => {
    this.#attached = resolve;
  });
  #devToolsSession = '';
  #targetId = '';
  #tabId = 0;
  /**
   * Undefined until the first preload world exists and again after a crash; #callPreload then
   * drops what it is given.
   */
  #preloadContext: number | undefined;
  /**
   * Undefined means that nobody has set a zoom, and #loaded then leaves the browser's own zoom
   * alone.
   */
  #zoom: number | undefined;
  /**
   * Set by the first loadURL. Until then the tab's initial blank page stays hidden: no navigation
   * or load events, and an empty URL.
   */
  #begun = false;
  #loading: Promise<void> | undefined;
  /** The loader ids of the present document and of the last one that was there completely. */
  #document = '';
  #loadedDocument = '';
  /**
   * True while a navigation that the program asked for is under way, so #answerUnload does not ask
   * the window whether it may close.
   */
  #programNavigates = false;
  /**
   * What the page last said about its departure: an address it is heading for, or null if it knows
   * of none.
   */
  #leaving: { destination: string | null } | undefined;
  /** A box of the page is open, and the page waits for it. */
  #asking = false;
  #crashed = false;
  #destroyed = false;
  #moveFrom: Point = { x: 0, y: 0 };
  #openHandler: OpenHandler | undefined;

  constructor(host: Host, preferences: Electron.WebPreferences = {}) {
    super();
    this.#host = host;
    this.#preload = preferences.preload ? readFileSync(preferences.preload, 'utf8') : '';
    this.#zoom = preferences.zoomFactor;
  }

  /** Takes charge of a browser tab that has only just been opened. */
  async attach(targetId: string, tabId: number) {
    const { devTools } = runtime();
    const attached = await devTools.send('Target.attachToTarget', { targetId, flatten: true });
    // #command reads this id at each call, so it has to be set before the first command of the
    // session.
    this.#devToolsSession = attached.sessionId;
    this.#targetId = targetId;
    this.#tabId = tabId;
    this.#frameIds.add(targetId);
    // Listening comes before Runtime.enable, because that command reports the contexts that
    // already exist, and the preload context could otherwise be missed.
    this.#listen(targetId);
    await Promise.all([
      this.#command('Page.enable'),
      this.#command('Runtime.enable'),
      this.#command('Page.setLifecycleEventsEnabled', { enabled: true }),
      this.#installScripts(),
    ]);
    this.#attached();
  }

  #command: ReturnType<typeof runtime>['devTools']['send'] = (method, params) =>
    runtime().devTools.send(method, params, this.#devToolsSession);

  async #installScripts() {
    const name = `send${this.#secret}`;
    const setup: Setup = {
      events: this.#secret,
      sender: name,
      messagePath,
      messageKey,
      zoom: this.#zoom ?? 1,
    };
    // In a function, so that nothing of it becomes a global of the page.
    const script = (code: string, visible: object) =>
      `(() => { const setup = ${JSON.stringify(visible)};\n${code}\n})();`;
    // The preload code becomes the body of a function whose parameters stand in for Node's module
    // variables. The line break after it keeps a closing line comment from swallowing the bracket.
    const preload = `${pageScripts.preload}\n;((require, module, exports) => {${this.#preload}\n})(forDesktop.require, { exports: {} }, {});`;
    // The binding is limited to the preload world, so the page's own scripts do not see it.
    await this.#command('Runtime.addBinding', { name, executionContextName: preloadWorld });
    await this.#command('Page.addScriptToEvaluateOnNewDocument', {
      source: script(pageScripts.main, { events: setup.events }),
    });
    // Scripts for new documents also run in inner frames; the check against top confines the
    // preload to the main frame.
    await this.#command('Page.addScriptToEvaluateOnNewDocument', {
      worldName: preloadWorld,
      source: `if (window === top) ${script(preload, setup)}`,
    });
  }

  #listen(mainFrameId: string) {
    const { devTools } = runtime();
    const on: typeof devTools.on = (event, listener) =>
      devTools.on(event, listener, this.#devToolsSession);

    // Every new document brings a new context, so the id is replaced each time. Contexts of inner
    // frames and of the main world are passed over.
    on('Runtime.executionContextCreated', ({ context }) => {
      const { frameId } = context.auxData as { frameId: string };
      if (context.name === preloadWorld && frameId === mainFrameId)
        this.#preloadContext = context.id;
    });
    on('Runtime.bindingCalled', ({ name, payload }) => {
      if (name !== `send${this.#secret}`) return;
      const { json, bytes, ...envelope } = JSON.parse(payload) as SmallMessage;
      // A binding carries nothing but a string, so binary parts come as base64 and are decoded
      // here.
      const content = { json, bytes: bytes.map((part) => Buffer.from(part, 'base64')) };
      this.receive({ ...envelope, content });
    });
    on('Runtime.consoleAPICalled', ({ type, args }) => {
      const message = args.map((value) => value.value ?? value.description).join(' ');
      // Types without an entry, such as 'log', give undefined and are reported as 'info'.
      const level = ({ warning: 'warning', error: 'error', debug: 'debug' } as const)[
        type as 'error'
      ];
      this.emit('console-message', shellEvent({ message, level: level ?? 'info' }));
    });

    on('Runtime.exceptionThrown', ({ exceptionDetails: { exception, text } }) => {
      const message = exception?.description ?? text;
      this.emit('console-message', shellEvent({ message, level: 'error' }));
    });

    on('Page.frameAttached', ({ frameId }) => this.#frameIds.add(frameId));
    on('Page.frameDetached', ({ frameId }) => this.#frameIds.delete(frameId));
    on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId) return;
      // Updated even before the first loadURL, so that #navigate knows which document was there
      // before it.
      this.#document = frame.loaderId;
      this.#loads.emit('change');
      if (!this.#begun) return;
      this.#programNavigates = false;
      this.#crashed = false;
      this.mainFrame.url = toProgramUrl(frame.url + (frame.urlFragment ?? ''));
      // Chromium shows an error page for an address it cannot reach; the frame has then navigated,
      // but for the program the load has failed.
      if (frame.unreachableUrl) this.#failed('ERR_FAILED', frame.unreachableUrl);
      else this.emit('did-navigate', shellEvent({}), this.getURL(), 200, 'OK');
    });
    on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId !== mainFrameId) return;
      this.mainFrame.url = toProgramUrl(url);
      this.emit('did-navigate-in-page', shellEvent({}), this.getURL(), true);
    });
    on('Page.lifecycleEvent', ({ name, frameId, loaderId }) => {
      if (frameId !== mainFrameId || !this.#begun) return;
      if (name === 'firstPaint' || name === 'firstContentfulPaint') this.#host.painted();
      if (name === 'DOMContentLoaded') this.emit('dom-ready', shellEvent({}));
      if (name === 'load') void this.#loaded(loaderId);
    });

    on('Page.javascriptDialogOpening', ({ type }) => {
      if (type === 'beforeunload') void this.#answerUnload();
      // Only inner frames get here, and prompt(), which Electron does not have.
      else void this.#command('Page.handleJavaScriptDialog', { accept: false }).catch(() => {});
    });
    on('Inspector.targetCrashed', () => {
      this.#crashed = true;
      // The context died with the process. Clearing it makes later messages vanish quietly until a
      // new document brings another.
      this.#preloadContext = undefined;
      const details = { reason: 'crashed', exitCode: 139 };
      this.emit('render-process-gone', shellEvent({}), details);
    });
  }

  async #loaded(loaderId: string) {
    // The zoom is applied before did-finish-load, so that its listeners meet the page at the right
    // size.
    if (this.#zoom !== undefined) await this.#applyZoom();
    // Must be set before 'change' is emitted, because #loadOf compares it when woken.
    this.#loadedDocument = loaderId;
    this.#loads.emit('change');
    this.emit('did-finish-load', shellEvent({}));
    this.emit('did-stop-loading', shellEvent({}));
  }

  #failed(error: string, url: string) {
    const code = error.replace('net::', '');
    const address = toProgramUrl(url);
    this.emit('did-fail-load', shellEvent({}), errorNumber(code), code, address, true);
  }

  /** Chromium waits with the document that is to go until this is answered. */
  async #answerUnload() {
    // The page's own message and the protocol event take separate ways, so the reason may arrive
    // after the question.
    const { destination } = await poll('the reason for leaving a page', () => this.#leaving);
    this.#leaving = undefined;
    const accept =
      this.#destroyed ||
      (destination === null
        ? this.#programNavigates || this.#host.mayClose()
        : this.#mayNavigate(toProgramUrl(destination)));
    await this.#command('Page.handleJavaScriptDialog', { accept }).catch(() => {});
  }

  #mayNavigate(url: string): boolean {
    const event = shellEvent({ url, isMainFrame: true, isSameDocument: false });
    this.emit('will-navigate', event, url, false, true);
    return !event.defaultPrevented;
  }

  /** An `alert` or `confirm` of the page, which waits for the answer. */
  async showBox(kind: string, message: string): Promise<string> {
    const buttons = kind === 'confirm' ? ['OK', 'Cancel'] : ['OK'];
    this.#asking = true;
    // The last button is the one for dismissal: closing a confirm gives 1 and so 'false', while
    // closing an alert gives 0 and so 'true'.
    const box = { title: programName, message, buttons, cancelId: buttons.length - 1 };
    const { response } = await dialog.showMessageBox(this.#host, box);
    this.#asking = false;
    return String(response === 0);
  }

  // Messages of the page

  /** Passes messages on in the order in which they were sent; big ones take another way and come late. */
  receive(message: Message) {
    const { document } = message;
    owners.set(document, this);
    // Numbering starts at 0 for each document. If 0, 2 and 1 arrive in this order, 0 goes on at
    // once, 2 waits, and 1 then releases both.
    const arrivals = this.#arrivals.get(document) ?? { next: 0, early: new Map() };
    this.#arrivals.set(document, arrivals);
    arrivals.early.set(message.order, message);
    for (;;) {
      const next = arrivals.early.get(arrivals.next);
      if (!next) return;
      arrivals.early.delete(arrivals.next++);
      // Not awaited: messages start in order, but a slow handler does not hold up the next
      // message.
      void this.#dispatch(next);
    }
  }

  async #dispatch({ document, kind, channel, call, content }: Message) {
    const values = unpack(content) as unknown[];
    // The frame must be registered before the event is built, because senderFrame is looked up by
    // document below.
    if (kind === 'ask' && channel === 'begin') this.#begin(document, values[0] as string);
    const event = {
      type: 'frame',
      sender: this,
      senderFrame: this.#frames.get(document) ?? null,
      processId: 1,
      frameId: 1,
      reply: (to: string, ...answer: unknown[]) => this.send(to, ...answer),
    } as unknown as IpcMainInvokeEvent;

    if (kind === 'send') {
      ipcMain.emit(channel, event, ...values);
      return;
    }
    // Packing the answer is inside the try as well, so a value that fails there reaches the page
    // as an error instead of leaving its call open.
    try {
      const answer =
        kind === 'invoke'
          ? await ipcMain.invoke(channel, event, values)
          : await this.#serve(channel as keyof Services, values);
      await this.#push({ kind: 'answer', call }, pack([answer]));
    } catch (error) {
      const message =
        kind === 'invoke' ? `Error invoking remote method '${channel}': ${error}` : String(error);
      await this.#push({ kind: 'answer', call, error: message }, pack([]));
    }
  }

  #begin(document: string, url: string) {
    // Code that still holds the old frame can see that it is gone. The old document keeps its
    // entry in #frames, so its late messages still name the frame they came from.
    this.mainFrame.detached = true;
    this.mainFrame = new PageFrame(toProgramUrl(url));
    this.#frames.set(document, this.mainFrame);
    // Chromium asks before it leaves a page only once somebody has used that page.
    void this.#command('Runtime.evaluate', { expression: '0', userGesture: true }).catch(() => {});
  }

  #serve(service: keyof Services, values: unknown[]): unknown {
    return (this.#services[service] as (...values: unknown[]) => unknown)(...values);
  }

  readonly #services: Services = {
    begin: () => {},
    leave: (destination) => {
      this.#leaving = { destination };
    },
    contextMenu: ({ x, y, ...about }) =>
      void this.emit('context-menu', shellEvent({}), {
        ...about,
        // In pixels of the window, whatever the zoom of its page.
        x: Math.round(x * this.getZoomFactor()),
        y: Math.round(y * this.getZoomFactor()),
        misspelledWord: '',
        dictionarySuggestions: [],
        pageURL: this.getURL(),
      }),
    startMove: () => {
      const [x = 0, y = 0] = this.#host.getPosition();
      this.#moveFrom = { x, y };
    },
    // Offsets count from the position at startMove, not from the last step: from x 100, moves by 5
    // and then by 8 end at 108.
    moveBy: (x, y) => this.#host.setPosition(this.#moveFrom.x + x, this.#moveFrom.y + y),
    openWindow: (url) => this.askToOpen(url),
    filePaths: (held, count) => this.#pathsOf(held, count),
    setZoom: (factor) => this.setZoomFactor(factor),
    mayUse: (permission, mediaTypes) =>
      defaultSession.mayUse(this, this.mainFrame, permission, mediaTypes),
    chooseDisplay: async () => {
      const allowed = await defaultSession.mayUse(this, this.mainFrame, 'display-capture', []);
      // A refusal passes undefined on to steerCapture, and no display is asked for.
      return steerCapture(allowed ? await defaultSession.chooseDisplay(this.mainFrame) : undefined);
    },
  };

  /**
   * The page keeps its files under the number held, and each is looked up there as a remote object
   * whose path the protocol can tell. Files without a path drop out, so the answer may be shorter
   * than count.
   */
  async #pathsOf(held: number, count: number): Promise<KnownFile[]> {
    const files = await Promise.all(
      Array.from({ length: count }, async (_, index) => {
        const { result } = await this.#command('Runtime.evaluate', {
          expression: `forDesktop.heldFiles.get(${held})[${index}]`,
          contextId: this.#preloadContext,
        });
        return this.#command('DOM.getFileInfo', { objectId: result.objectId ?? '' });
      }),
    );
    return files
      .filter(({ path }) => path)
      .map(({ path }) => ({ name: basename(path), size: statSync(path).size, path }));
  }

  async #push(about: ToPage, content: Packed) {
    const message: ToPage =
      sizeOf(content) < smallMessage
        ? { ...about, json: content.json, bytes: content.bytes.map(toBase64) }
        : { ...about, fetch: layOut(toBody(content)) };
    await this.#callPreload('receive', JSON.stringify(message));
  }

  /** Nothing happens when no document is there to hear it. */
  async #callPreload(name: 'receive' | 'noteGesture', ...values: string[]) {
    // The context may also vanish between this check and the call; the catch below covers that.
    if (this.#preloadContext === undefined) return;
    await this.#command('Runtime.callFunctionOn', {
      functionDeclaration: `function (...values) { forDesktop.${name}(...values); }`,
      executionContextId: this.#preloadContext,
      arguments: values.map((value) => ({ value })),
    }).catch(() => {});
  }

  // What the program uses

  send(channel: string, ...values: unknown[]) {
    this.#assertAlive();
    // Packed before waiting for #ready, so an error in packing is thrown to the caller.
    const content = pack(values);
    void this.#ready.then(() => this.#push({ kind: 'event', channel }, content));
  }

  async loadURL(url: string) {
    this.#assertAlive();
    await this.#ready;
    // Must be set before navigating, or the events of this very load would be ignored.
    this.#begun = true;
    this.#programNavigates = true;
    const loading = this.#navigate(url).finally(() => {
      this.#programNavigates = false;
      // A newer loadURL may have put its own promise here, which must stay.
      if (this.#loading === loading) this.#loading = undefined;
    });
    this.#loading = loading;
    return loading;
  }

  async #navigate(url: string) {
    // Read before the command is sent, because the new document may be reported before the
    // command's answer arrives.
    const before = this.#document;
    const { errorText, loaderId } = await this.#command('Page.navigate', {
      url: toBrowserUrl(url),
    });
    if (errorText) this.#failed(errorText, url);
    const failure = errorText ?? (await this.#loadOf(loaderId ?? '', before));
    if (!failure) return;
    const code = failure.replace('net::', '');
    const errno = errorNumber(code);
    throw Object.assign(new Error(`${code} (${errno}) loading '${url}'`), { code, errno, url });
  }

  /** Waits for a document, and tells why it will never be there. */
  async #loadOf(document: string, before: string): Promise<string | undefined> {
    // With A before and B wanted, the wait goes on while A or B is present and ends once B has
    // loaded. If C turns up instead, another navigation has taken over and the answer is
    // ERR_ABORTED.
    if (this.#loadedDocument === document) return undefined;
    if (this.#destroyed || ![document, before].includes(this.#document)) return 'ERR_ABORTED';
    await new Promise((resolve) => this.#loads.once('change', resolve));
    return this.#loadOf(document, before);
  }

  loadFile(path: string) {
    return this.loadURL(`file://${encodeURI(path)}`);
  }

  reload() {
    this.#assertAlive();
    // Keeps the window's closing question out of a reload; the next frameNavigated resets it.
    this.#programNavigates = true;
    void this.#ready.then(() => this.#command('Page.reload')).catch(() => {});
  }

  getURL() {
    return this.#begun ? this.mainFrame.url : '';
  }

  isLoading() {
    return this.#loading !== undefined;
  }

  isCrashed() {
    return this.#crashed;
  }

  isDestroyed() {
    return this.#destroyed;
  }

  /** Resolves when the page is free to run a script; one that waits for an answer of the person counts as free. */
  async responds(): Promise<void> {
    // A page that waits for a box cannot run the command below, so waiting for it here would last
    // as long as the box.
    if (!this.#begun || this.#crashed || this.#asking) return;
    // A crash ends the command too.
    await this.#command('Runtime.evaluate', { expression: '0' }).catch(() => {});
  }

  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    this.#assertAlive();
    await this.#ready;
    // Lets a load in progress finish, or fail, so that the code runs in the new document and not
    // in the one being left.
    await this.#loading?.catch(() => {});
    if (userGesture) await this.#callPreload('noteGesture');
    return runtime().devTools.evaluate(code, this.#devToolsSession, { userGesture });
  }

  setZoomFactor(factor: number) {
    // Stored at once, so getZoomFactor() gives the new value before the browser has applied it.
    this.#zoom = factor;
    void this.#ready.then(() => this.#applyZoom());
  }

  getZoomFactor() {
    return this.#zoom ?? 1;
  }

  async #applyZoom() {
    const script = `chrome.tabs.getZoom(${this.#tabId}).then((zoom) =>
      Math.abs(zoom - ${this.#zoom}) > 0.005 && chrome.tabs.setZoom(${this.#tabId}, ${this.#zoom}))`;
    await runtime()
      .inExtension(script)
      .catch(() => {});
  }

  setWindowOpenHandler(handler: OpenHandler) {
    this.#openHandler = handler;
  }

  /** A page wants another window. The program hears of it, but none is opened. */
  askToOpen(address: string) {
    const url = toProgramUrl(address);
    const details = { url, frameName: '', features: '', disposition: 'new-window' } as const;
    const request = { ...details, referrer: { url: this.getURL(), policy: 'default' } } as const;
    // Without a handler the result is undefined, which is not 'deny', so the message is printed
    // then too.
    if (this.#openHandler?.(request).action !== 'deny')
      console.error(`The stand-in opens no windows for pages: ${url}`);
  }

  /** The name of the page in the DevTools protocol. */
  get targetId() {
    return this.#targetId;
  }

  /** Runs a command of the DevTools protocol; for the parts of the stand-in itself. */
  get command() {
    return this.#command;
  }

  ownsFrame(id: string) {
    return this.#frameIds.has(id);
  }

  /** The window has gone. */
  end() {
    // Set before 'change', so that loads still waiting wake up, see it and end with ERR_ABORTED.
    // Listeners of 'destroyed' likewise find isDestroyed() true.
    this.#destroyed = true;
    this.mainFrame.detached = true;
    this.#loads.emit('change');
    this.emit('destroyed');
  }

  #assertAlive() {
    if (this.#destroyed) throw new TypeError('Object has been destroyed');
  }
}

/**
 * Offset and length matter, because the array may be a view of part of a larger buffer; without
 * them the whole buffer would be encoded.
 */
const toBase64 = ({ buffer, byteOffset, byteLength }: Uint8Array) =>
  Buffer.from(buffer, byteOffset, byteLength).toString('base64');
