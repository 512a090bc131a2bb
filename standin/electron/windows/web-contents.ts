/*
 * Drives one browser tab over DevTools and presents it as Electron's `WebContents`. `attach`
 * connects the tab and resolves `#ready`, on which calls made earlier wait. After that, DevTools
 * events update the state and are passed on as Electron events, while `receive` routes page
 * messages to `ipcMain` or the page services and returns their answers. A load by the app sets
 * `#programNavigates`, which lets it pass without `will-navigate`, and `#loads` wakes the code
 * that waits for its document. Closing takes two steps, `end` for the window and `forget` for the
 * page.
 */
import { EventEmitter } from 'node:events';
import { readFileSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import type {
  HandlerDetails,
  IpcMainInvokeEvent,
  LoadURLOptions,
  Size,
  WebPreferences,
  WindowOpenHandlerResponse,
} from 'electron';
import type { BrowserTab } from '../chromium/browser-tabs';
import type { Target } from '../chromium/devtools';
import { interceptFileInputs } from '../chromium/file-chooser';
import { type Message, PageLink } from '../chromium/page-link';
import { type Host, servicesFor } from '../chromium/page-services';
import { pack, unpack } from '../chromium/wire';
import { ipcMain } from '../ipc-main';
import { errorNumber } from '../network/net-errors';
import { accessCookie } from '../network/scheme-access';
import { toBrowserUrl, toProgramUrl } from '../network/schemes';
import { defaultSession } from '../network/session';
import type { Services } from '../page/protocol';
import { poll } from '../poll';
import { programName } from '../program';
import { runtime } from '../runtime';
import { shellEvent } from '../shell-event';
import { dialog } from '../system/dialog';
import { PageFrame } from './page-frame';

type OpenHandler = (details: HandlerDetails) => WindowOpenHandlerResponse;

/** The browser tab behind a window. */
interface Tab {
  readonly id: number;
  readonly target: Target;
  readonly link: PageLink;
}

let lastId = 0;

export class WebContents extends EventEmitter {
  readonly id = ++lastId;
  readonly session = defaultSession;
  mainFrame = new PageFrame('about:blank');

  readonly #host: Host;
  readonly #preload: string;
  readonly #showsDialogs: boolean;
  readonly #services: Services;
  /**
   * Keyed by the document key in page messages, so a late message from a replaced document still
   * gets its own, detached frame as `senderFrame`.
   */
  readonly #frames = new Map<string, PageFrame>();
  readonly #frameIds = new Set<string>();
  /**
   * Each pending load adds a listener, so the limit that triggers Node's leak warning is lifted.
   */
  readonly #loads = new EventEmitter().setMaxListeners(0);

  #tab: Tab | undefined;
  /**
   * Must be declared before `#ready`: fields are initialised in order, and this placeholder would
   * otherwise overwrite the resolver.
   */
  #attached: (tab: Tab) => void = () => {};
  /** Resolves once the tab is attached; earlier calls wait for it. */
  readonly #ready = new Promise<Tab>((resolve) => {
    this.#attached = resolve;
  });
  #zoom: number | undefined;
  /** False until the app loads a URL; before that the window shows its initial blank page. */
  #hasNavigated = false;
  #loading: Promise<void> | undefined;
  /** The loader ids of the current document and of the last fully loaded one. */
  #document = '';
  #loadedDocument = '';
  /**
   * True from the start of a load or reload by the app until the main frame navigates or the load
   * settles. Meanwhile neither `will-navigate` nor the host's `mayClose` is consulted, except that
   * redirects still ask.
   */
  #programNavigates = false;
  /** The navigation target that the app allowed during unload. */
  #allowedUrl = '';
  /**
   * Set by the page's `leave` call and consumed by `#answerUnload`. A null destination means that
   * the page named no address it is leaving for.
   */
  #leaving: { readonly destination: string | null } | undefined;
  /** Whether the page is blocked on an `alert` or `confirm`. */
  #dialogOpen = false;
  #crashed = false;
  #destroyed = false;
  #title = '';
  #openHandler: OpenHandler | undefined;
  /** URLs of the windows that the page is currently opening. */
  readonly #opened: string[] = [];

  constructor(host: Host, { preload, zoomFactor, disableDialogs }: WebPreferences = {}) {
    super();
    this.#host = host;
    this.#preload = preload ? readFileSync(preload, 'utf8') : '';
    this.#zoom = zoomFactor;
    this.#showsDialogs = !disableDialogs;
    this.#services = {
      ...servicesFor(this, host),
      // `receive` does the work, because it knows the document key. This entry only lets the
      // page's call be answered.
      begin: () => {},
      leave: (destination) => {
        this.#leaving = { destination };
      },
      title: (title) => {
        this.#title = title;
        this.emit('page-title-updated', shellEvent({}), title, true);
      },
      openWindow: (url) => {
        if (this.callOpenHandler(url).action === 'allow')
          console.error(`The stand-in opens no windows for the program's own pages: ${url}`);
      },
      filePaths: async (held, count) => (await this.#ready).link.pathsOf(held, count),
    };
  }

  // Browser events

  async attach({ targetId, id, hasNavigated, xid }: BrowserTab, viewport?: Size) {
    const target = await runtime().devTools.attach(targetId);
    const link = new PageLink(target, this);
    this.#tab = { id, target, link };
    this.#hasNavigated = hasNavigated;
    // The main frame has the same id as its target, which is also how the listeners below tell it
    // from subframes.
    this.#frameIds.add(targetId);
    // Listening starts before the domains are enabled, so that no event sent in response to
    // enabling them is lost.
    this.#listen(target);
    // A window that was never shown has no reliable size of its own.
    if (viewport) {
      const metrics = { ...viewport, deviceScaleFactor: 1, mobile: false };
      await target.send('Emulation.setDeviceMetricsOverride', metrics);
    }
    // `#ready` resolves only after all of these, so a waiting `loadURL` cannot navigate before the
    // preload script is installed and requests are intercepted.
    await Promise.all([
      target.send('Page.enable'),
      target.send('Runtime.enable'),
      target.send('Page.setLifecycleEventsEnabled', { enabled: true }),
      target.send('Fetch.enable', { patterns: [{ resourceType: 'Document' }] }),
      interceptFileInputs(target, link, this.#host),
      link.install(this.#preload, this.getZoomFactor(), hasNavigated),
      // The window is found by the title of its empty page, which the first page replaces.
      xid,
    ]);
    this.#attached(this.#tab);
  }

  #listen(target: Target) {
    target.on('Runtime.consoleAPICalled', ({ type, args }) => {
      // Primitives arrive with a value, objects only with a description, such as `Object`.
      const message = args.map((value) => value.value ?? value.description).join(' ');
      const level = type === 'error' || type === 'warning' || type === 'debug' ? type : 'info';
      this.emit('console-message', shellEvent({ message, level }));
    });
    target.on('Runtime.exceptionThrown', ({ exceptionDetails: { exception, text } }) => {
      const message = exception?.description ?? text;
      this.emit('console-message', shellEvent({ message, level: 'error' }));
    });

    target.on('Page.frameAttached', ({ frameId }) => this.#frameIds.add(frameId));
    target.on('Page.frameDetached', ({ frameId }) => this.#frameIds.delete(frameId));
    target.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId) return;
      // Recorded for the initial blank page too, as `#navigate` needs to know which document it
      // replaces. The app gets no events for that page.
      this.#document = frame.loaderId;
      this.#loads.emit('change');
      if (!this.#hasNavigated) return;
      this.#programNavigates = false;
      this.#allowedUrl = '';
      this.#crashed = false;
      // DevTools reports the fragment apart from the URL, so the two are joined again.
      this.mainFrame.url = toProgramUrl(frame.url + (frame.urlFragment ?? ''));
      // Set when Chromium shows its error page; the address that failed is then here and not in
      // `frame.url`.
      if (frame.unreachableUrl) this.#failed('ERR_FAILED', frame.unreachableUrl);
      else this.emit('did-navigate', shellEvent({}), this.getURL(), 200, 'OK');
    });
    target.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId !== target.id) return;
      this.mainFrame.url = toProgramUrl(url);
      this.emit('did-navigate-in-page', shellEvent({}), this.getURL(), true);
    });
    target.on('Page.lifecycleEvent', ({ name, frameId, loaderId }) => {
      if (frameId !== target.id || !this.#hasNavigated) return;
      if (name === 'firstPaint' || name === 'firstContentfulPaint') this.#host.painted();
      if (name === 'DOMContentLoaded') this.emit('dom-ready', shellEvent({}));
      if (name === 'load') void this.#loaded(loaderId);
    });

    target.on('Page.windowOpen', ({ url }) => this.#opened.push(url));
    // A paused request hangs until it is answered. Subframe requests always continue; only those
    // of the main frame are put to the app.
    target.on('Fetch.requestPaused', ({ requestId, frameId, request, redirectedRequestId }) => {
      const allowed = frameId !== target.id || this.#mayRequest(request.url, !!redirectedRequestId);
      const answer = allowed
        ? target.send('Fetch.continueRequest', { requestId })
        : target.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      answer.catch(() => {});
    });

    target.on('Page.javascriptDialogOpening', ({ type }) => {
      if (type === 'beforeunload') void this.#answerUnload();
      // Only subframes get here, and prompt(), which Electron does not support.
      else void this.#closeBrowserDialog(false);
    });
    target.on('Inspector.targetCrashed', () => {
      this.#crashed = true;
      const details = { reason: 'crashed', exitCode: 139 };
      this.emit('render-process-gone', shellEvent({}), details);
    });
  }

  async #loaded(loaderId: string) {
    // Comes before the load is recorded, so that `loadURL` and `did-finish-load` report the page
    // only after its zoom has been applied.
    if (this.#zoom !== undefined) await this.#applyZoom();
    this.#loadedDocument = loaderId;
    this.#loads.emit('change');
    this.emit('did-finish-load', shellEvent({}));
    this.emit('did-stop-loading', shellEvent({}));
  }

  #failed(error: string, url: string) {
    // Turns `net::ERR_FAILED` into `ERR_FAILED`, the form that `errorNumber` gets everywhere here.
    const code = error.replace('net::', '');
    const address = toProgramUrl(url);
    this.emit('did-fail-load', shellEvent({}), errorNumber(code), code, address, true);
  }

  /** Chromium blocks the unload until this dialog is answered. */
  async #answerUnload() {
    // The dialog event can arrive before the page's `leave` call, so the reason is waited for.
    const { destination } = await poll('the reason for leaving a page', () => this.#leaving);
    // Cleared so that the next unload waits for its own reason instead of reusing this one.
    this.#leaving = undefined;
    // A destroyed window always lets its page go. Otherwise a null destination asks the host
    // unless the app is navigating, and an address asks the app through `will-navigate`.
    const allowed =
      this.#destroyed ||
      (destination === null
        ? this.#programNavigates || this.#host.mayClose()
        : this.#mayNavigate(toProgramUrl(destination)));
    await this.#closeBrowserDialog(allowed);
  }

  async #closeBrowserDialog(accept: boolean) {
    await this.#tab?.target.send('Page.handleJavaScriptDialog', { accept }).catch(() => {});
  }

  /** Checks every navigation, including those for which Chromium skipped beforeunload. */
  #mayRequest(address: string, isRedirect: boolean): boolean {
    const url = toProgramUrl(address);
    if (isRedirect) return this.#ask('will-redirect', url);
    // A navigation allowed during beforeunload comes by again as a request. Comparing it with
    // `#allowedUrl` keeps the app from getting `will-navigate` twice for it.
    return this.#programNavigates || url === this.#allowedUrl || this.#mayNavigate(url);
  }

  #mayNavigate(url: string): boolean {
    const allowed = this.#ask('will-navigate', url);
    // Request URLs carry no fragment, so `page#two` is remembered as `page` to match later. A
    // refusal clears the earlier permission.
    this.#allowedUrl = allowed ? url.replace(/#.*/, '') : '';
    return allowed;
  }

  #ask(name: 'will-navigate' | 'will-redirect', url: string): boolean {
    const event = shellEvent({ url, isMainFrame: true, isSameDocument: false });
    // Listeners run synchronously, so `preventDefault` counts only if it is called before they
    // return, not after an `await`.
    this.emit(name, event, url, false, true);
    return !event.defaultPrevented;
  }

  // Messages from the page

  receive({ document, kind, channel, call, content }: Message) {
    const values = unpack(content) as unknown[];
    // Registers the frame that later messages with this document key find as their `senderFrame`;
    // a key without an entry gives null.
    if (kind === 'ask' && channel === 'begin') this.#begin(document, values[0] as string);
    const event = {
      type: 'frame',
      sender: this,
      senderFrame: this.#frames.get(document) ?? null,
      processId: 1,
      frameId: 1,
      reply: (to: string, ...answer: unknown[]) => this.send(to, ...answer),
    } as unknown as IpcMainInvokeEvent;
    if (kind === 'send') ipcMain.emit(channel, event, ...values);
    else if (kind === 'invoke')
      void this.#answer(
        call,
        () => ipcMain.invoke(channel, event, values),
        (error) => `Error invoking remote method '${channel}': ${error}`,
      );
    else {
      const serve = this.#services[channel as keyof Services] as (...v: unknown[]) => unknown;
      // The async wrapper turns a synchronous throw, also the one for an unknown channel, into a
      // rejection that `#answer` reports to the page.
      void this.#answer(call, async () => serve(...values), String);
    }
  }

  async #answer(
    call: number,
    answer: () => Promise<unknown>,
    messageOf: (error: unknown) => string,
  ) {
    const { link } = await this.#ready;
    try {
      // Packing is inside the `try`, so a result that cannot be packed reaches the page as an
      // error instead of leaving its call pending.
      await link.send({ kind: 'answer', call }, pack([await answer()]));
    } catch (error) {
      await link.send({ kind: 'answer', call, error: messageOf(error) });
    }
  }

  #begin(document: string, url: string) {
    // Code that kept the old frame sees `isDestroyed()` turn true. The frame object is replaced,
    // not reused.
    this.mainFrame.detached = true;
    this.mainFrame = new PageFrame(toProgramUrl(url));
    this.#frames.set(document, this.mainFrame);
    // Chromium shows the beforeunload prompt only after user activation.
    void this.#tab?.target.evaluate('0', { userGesture: true }).catch(() => {});
  }

  async showBox(kind: string, message: string): Promise<string> {
    if (!this.#showsDialogs) return String(false);
    const buttons = kind === 'confirm' ? ['OK', 'Cancel'] : ['OK'];
    this.#dialogOpen = true;
    // Closing a `confirm` box gives response 1 and so `false`; an `alert` has only button 0, so
    // closing it counts as OK.
    const box = { title: programName, message, buttons, cancelId: buttons.length - 1 };
    const { response } = await dialog.showMessageBox(this.#host, box);
    this.#dialogOpen = false;
    return String(response === 0);
  }

  /** Returns the URL of the page's next popup. Chromium creates the window before it reports the URL. */
  nextPopupUrl(): Promise<string> {
    // Addresses are taken oldest first, so popups get them in the order in which the page opened
    // them.
    return poll('the address of a window', () => this.#opened.shift());
  }

  /** Calls the app's window-open handler. */
  callOpenHandler(address: string): WindowOpenHandlerResponse {
    const url = toProgramUrl(address);
    const details = { url, frameName: '', features: '', disposition: 'new-window' } as const;
    const referrer = { url: this.getURL(), policy: 'default' } as const;
    return this.#openHandler?.({ ...details, referrer }) ?? { action: 'allow' };
  }

  // Public API

  send(channel: string, ...values: unknown[]) {
    this.#assertAlive();
    // Packed before waiting, so the page gets the values as they were at the call, and a value
    // that cannot be packed throws to the caller.
    const content = pack(values);
    void this.#ready.then(({ link }) => link.send({ kind: 'event', channel }, content));
  }

  async loadURL(url: string, { userAgent }: LoadURLOptions = {}) {
    this.#assertAlive();
    const { target } = await this.#ready;
    if (userAgent) await target.send('Emulation.setUserAgentOverride', { userAgent });
    // Both flags must be set before `Page.navigate` is sent, because the request and frame events
    // of the load arrive while it is in progress.
    this.#hasNavigated = true;
    this.#programNavigates = true;
    const loading = this.#navigate(target, url).finally(() => {
      this.#programNavigates = false;
      // A newer `loadURL` may have stored its own promise meanwhile, which must stay.
      if (this.#loading === loading) this.#loading = undefined;
    });
    this.#loading = loading;
    return loading;
  }

  async #navigate(target: Target, url: string) {
    const before = this.#document;
    const address = toBrowserUrl(url);
    // An address that `toBrowserUrl` changed needs its access cookie in place before the first
    // request goes out.
    if (address !== url) await target.send('Network.setCookie', accessCookie(address));
    const { errorText, loaderId } = await target.send('Page.navigate', { url: address });
    if (errorText) this.#failed(errorText, url);
    // An immediate error skips the wait, as no document will come. Either way the returned promise
    // rejects with the code, its number and the URL.
    const failure = errorText ?? (await this.#loadOf(loaderId ?? '', before));
    if (!failure) return;
    const code = failure.replace('net::', '');
    const errno = errorNumber(code);
    throw Object.assign(new Error(`${code} (${errno}) loading '${url}'`), { code, errno, url });
  }

  /** Waits for a document to load. Returns an error code if it never will. */
  async #loadOf(document: string, before: string): Promise<string | undefined> {
    if (this.#loadedDocument === document) return undefined;
    // Going from document A to B, the wait goes on while A or B is current. Once C is current, B
    // was replaced and will never load.
    if (this.#destroyed || ![document, before].includes(this.#document)) return 'ERR_ABORTED';
    // Woken by a new document, a finished load or `end`; the checks then start over.
    await new Promise((resolve) => this.#loads.once('change', resolve));
    return this.#loadOf(document, before);
  }

  loadFile(path: string) {
    return this.loadURL(pathToFileURL(path).href);
  }

  reload() {
    this.#assertAlive();
    // Set before the command, so the page's beforeunload prompt is accepted without asking. The
    // main frame's next navigation clears it.
    this.#programNavigates = true;
    void this.#ready.then(({ target }) => target.send('Page.reload')).catch(() => {});
  }

  /** Also works on a hung page. */
  forcefullyCrashRenderer() {
    void this.#ready.then(({ target }) => target.send('Page.crash')).catch(() => {});
  }

  getURL() {
    return this.#hasNavigated ? this.mainFrame.url : '';
  }

  getTitle() {
    return this.#title;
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

  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    this.#assertAlive();
    const { target, link } = await this.#ready;
    // A script called during a load runs in the new page. If the load fails, it still runs, in
    // whatever page is there.
    await this.#loading?.catch(() => {});
    if (userGesture) await link.grantGesture();
    return target.evaluate(code, { userGesture });
  }

  setZoomFactor(factor: number) {
    this.#zoom = factor;
    void this.#applyZoom();
  }

  getZoomFactor() {
    return this.#zoom ?? 1;
  }

  async #applyZoom() {
    const { id } = await this.#ready;
    // Small rounding differences are ignored: for a factor of 1.25, a zoom of 1.249 stays, while
    // 1.1 is changed.
    const script = `chrome.tabs.getZoom(${id}).then((zoom) =>
      Math.abs(zoom - ${this.#zoom}) > 0.005 && chrome.tabs.setZoom(${id}, ${this.#zoom}))`;
    await runtime()
      .inExtension(script)
      .catch(() => {});
  }

  setAudioMuted(muted: boolean) {
    void this.#ready
      .then(({ id }) => runtime().inExtension(`chrome.tabs.update(${id}, { muted: ${muted} })`))
      .catch(() => {});
  }

  setWindowOpenHandler(handler: OpenHandler) {
    this.#openHandler = handler;
  }

  // Internal API for the rest of the stand-in

  /** The page's DevTools target, once the window is open. */
  get target(): Target | undefined {
    return this.#tab?.target;
  }

  ownsFrame(id: string) {
    return this.#frameIds.has(id);
  }

  /** Resolves when the page can run a script. A page blocked on a dialog counts as responsive. */
  async responds(): Promise<void> {
    // A page that cannot or need not answer counts as responsive, so the caller does not wait on
    // it.
    if (!this.#hasNavigated || this.#crashed || this.#dialogOpen) return;
    // A crash ends the command too.
    await this.#tab?.target.evaluate('0').catch(() => {});
  }

  /** Called when the window is destroyed. Chromium may still send events for its page. */
  end() {
    // Set before `change` is emitted, so that a pending load wakes up, sees it and rejects with
    // `ERR_ABORTED` instead of waiting on.
    this.#destroyed = true;
    this.mainFrame.detached = true;
    this.#loads.emit('change');
    this.emit('destroyed');
  }

  /** Called when Chromium has closed the page. */
  forget() {
    // Not part of `end`, because the page may still ask to unload after its window is destroyed,
    // and the answer needs the target.
    this.#tab?.link.end();
    this.#tab?.target.end();
  }

  #assertAlive() {
    if (this.#destroyed) throw new TypeError('Object has been destroyed');
  }
}
