/*
 * Implements Electron's window class with a Chromium tab, driven over DevTools, and the X11 window
 * that belongs to it. A window can be used synchronously before either exists: changes are queued
 * on a promise chain whose first link opens the tab. What the window manager or the user does
 * comes back as X events, which refresh the stored bounds and states and emit the matching
 * Electron events. The set of live windows and the id of the active X11 window are shared by all
 * instances. Destruction marks the object dead at once, while the tab is closed in the background.
 */
import { EventEmitter } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import type { BrowserWindowConstructorOptions, LoadURLOptions, Rectangle } from 'electron';
import type { XEvent } from 'x11';
import { type BrowserTab, openTab } from '../chromium/browser-tabs';
import type { Host } from '../chromium/page-services';
import { poll } from '../poll';
import { runtime } from '../runtime';
import { shellEvent } from '../shell-event';
import { applyBackdrop } from './backdrop';
import { screen } from './screen';
import { WebContents } from './web-contents';

/** Forwards each window's "closed" event to the app, which quits after the last one. */
export const windowEvents = new EventEmitter();

const above = '_NET_WM_STATE_ABOVE';
const maximized = ['_NET_WM_STATE_MAXIMIZED_HORZ', '_NET_WM_STATE_MAXIMIZED_VERT'] as const;
const minimized = '_NET_WM_STATE_HIDDEN';
const fullScreen = '_NET_WM_STATE_FULLSCREEN';
const modal = '_NET_WM_STATE_MODAL';

/** How long a page may block before it is reported as unresponsive. */
const hangTimeoutMs = 10_000;

/**
 * Windows join in the constructor and leave in #gone, so the static lookups don't find destroyed
 * ones.
 */
const windows = new Set<BrowserWindow>();
/**
 * The active X11 window as last read from the root window. It may belong to another program, and 0
 * means none.
 */
let focused = 0;
let lastId = 0;

export class BrowserWindow extends EventEmitter implements Host {
  static getAllWindows() {
    return [...windows];
  }

  static fromWebContents(contents: unknown) {
    return [...windows].find((window) => window.#contents === contents) ?? null;
  }

  static fromId(id: number) {
    return [...windows].find((window) => window.id === id) ?? null;
  }

  static getFocusedWindow() {
    return [...windows].find((window) => window.isFocused()) ?? null;
  }

  readonly id = ++lastId;

  readonly #contents: WebContents;
  readonly #options: BrowserWindowConstructorOptions;
  readonly #parent: BrowserWindow | undefined;
  /**
   * Before the window is mapped, this holds the states to apply when it is shown. Afterwards it
   * mirrors what the window manager reports.
   */
  readonly #states = new Set<string>();
  #xid = 0;
  #browserWindowId = 0;
  #targetId = '';
  /**
   * The tail of the chain of changes. It starts with #open, so queued changes can count on the X11
   * id being settled.
   */
  #queue: Promise<void>;
  #bounds: Rectangle;
  /**
   * The bounds last read from X11. They are kept apart from #bounds because setBounds overwrites
   * that immediately, and a comparison with it would then miss the resize or move.
   */
  #reported: Rectangle;
  #minimum: readonly [number, number];
  #resizable: boolean;
  /** Whether the app requested the window to be visible, and whether X11 has mapped it yet. */
  #visible = false;
  #mapped = false;
  #destroyed = false;
  /** Whether Chromium has closed it, which happens shortly after `destroy`. */
  #removed = false;
  #painted = false;
  /**
   * Whether this window currently holds its parent's input, so that blocking and unblocking happen
   * once per change.
   */
  #blocksParent = false;
  /** Zero means no limit. */
  #maximum: readonly [number, number];

  constructor(options: BrowserWindowConstructorOptions = {}, open = openTab) {
    super();
    this.#options = options;
    this.#parent = options.parent as unknown as BrowserWindow | undefined;
    this.#minimum = [options.minWidth ?? 0, options.minHeight ?? 0];
    this.#maximum = [options.maxWidth ?? 0, options.maxHeight ?? 0];
    this.#resizable = options.resizable ?? true;
    if (options.alwaysOnTop) this.#states.add(above);
    if (options.fullscreen) this.#states.add(fullScreen);
    if (options.modal) this.#states.add(modal);
    this.#bounds = initialBounds(options);
    this.#reported = this.#bounds;
    this.#contents = new WebContents(this, options.webPreferences);
    this.#contents.on('page-title-updated', (...values) =>
      this.emit('page-title-updated', ...values),
    );
    windows.add(this);
    // The queue must exist before show() is called below, which appends to it.
    this.#queue = this.#open(open);
    this.#queue.catch((error: unknown) => console.error('A window could not be opened:', error));
    if (options.show !== false) this.show();
  }

  get webContents(): WebContents {
    if (this.#destroyed) throw destroyedError();
    return this.#contents;
  }

  /**
   * Order matters here. The listener for the tab's end is registered before attaching, so a tab
   * that closes during opening is noticed. The window is then withdrawn and its hints are written
   * before it is first shown, since window managers read them when a window is mapped.
   */
  async #open(open: () => Promise<BrowserTab>) {
    const { x11, devTools } = runtime();
    void watchFocus();
    const tab = await open();
    this.#browserWindowId = tab.windowId;
    this.#targetId = tab.targetId;
    const unsubscribe = devTools.on('Target.targetDestroyed', (target) => {
      if (target.targetId !== tab.targetId) return;
      unsubscribe();
      // This ends the waiting loop in destroy. The call to #gone covers a tab that closed without
      // destroy; after destroy it returns at once.
      this.#removed = true;
      this.#contents.forget();
      this.#gone();
    });
    const { width, height } = this.#bounds;
    const viewport = this.#options.webPreferences?.offscreen ? { width, height } : undefined;
    // The id is stored only when the page is attached too, so a nonzero #xid implies both.
    [this.#xid] = await Promise.all([tab.xid, this.#contents.attach(tab, viewport)]);
    x11.release(this.#xid);
    await this.#withdraw();
    const { frame, transparent, focusable, modal: isModal } = this.#options;
    if (frame === false || transparent) {
      // The 2 says that the decorations field is valid, and the zero in that field asks for no
      // frame.
      const decorations = [2, 0, 0, 0, 0];
      await x11.setNumbers(this.#xid, '_MOTIF_WM_HINTS', '_MOTIF_WM_HINTS', decorations);
    }
    if (this.#options.type) {
      // A type of "toolbar" becomes _NET_WM_WINDOW_TYPE_TOOLBAR.
      const type = await x11.atom(`_NET_WM_WINDOW_TYPE_${this.#options.type.toUpperCase()}`);
      await x11.setNumbers(this.#xid, '_NET_WM_WINDOW_TYPE', 'ATOM', [type]);
    }
    // The flags value 3 marks the next two fields as valid: whether the window takes keyboard
    // input, and its initial state, where 1 is normal.
    const input = [3, focusable === false ? 0 : 1, 1, 0, 0, 0, 0, 0, 0];
    await x11.setNumbers(this.#xid, 'WM_HINTS', 'WM_HINTS', input);
    if (this.#parent)
      await x11.setNumbers(this.#xid, 'WM_TRANSIENT_FOR', 'WINDOW', [this.#parent.#xid]);
    // It may have been destroyed by now, and would block its parent for good.
    if (this.#parent && isModal && !this.#destroyed) await this.#blockParent(true);
    await x11.watch(
      this.#xid,
      ['_NET_WM_STATE', above, minimized, fullScreen, ...maximized],
      (event, property) => this.#changed(event, property),
    );
    await this.#place();
    // Not awaited: it runs until the window is destroyed and would hold up the queue.
    void this.#watchForHangs();
  }

  /** A modal window takes the input of its parent. */
  async #blockParent(ignore: boolean) {
    // The check for a destroyed parent must come first, because its webContents getter would
    // throw.
    if (ignore === this.#blocksParent || !this.#parent || this.#parent.isDestroyed()) return;
    // Set before sending, so that a second call made meanwhile does not send the same thing again.
    this.#blocksParent = ignore;
    await this.#parent.webContents.target
      ?.send('Input.setIgnoreInputEvents', { ignore })
      .catch(() => {});
  }

  /**
   * One probe runs at a time. If it takes over ten seconds, the window is reported as
   * unresponsive, and the same probe is then awaited before "responsive" is emitted. With the
   * five-second pause between probes, a hang shows up after about fifteen seconds at the latest.
   * The timers are unreferenced, so they don't keep the process running.
   */
  async #watchForHangs() {
    while (!this.#destroyed) {
      const responds = this.#contents.responds().then(() => true);
      const hangs = sleep(hangTimeoutMs, false, { ref: false });
      if (!(await Promise.race([responds, hangs])) && !this.#destroyed) {
        this.emit('unresponsive');
        await responds;
        this.emit('responsive');
      }
      await sleep(hangTimeoutMs / 2, undefined, { ref: false });
    }
  }

  /** Queues a window change, so that changes apply in call order. */
  #enqueue(change: () => void | Promise<unknown>) {
    // Thrown synchronously, so the caller of a public method sees it rather than the log.
    if (this.#destroyed) throw destroyedError();
    const before = this.#queue;
    // Errors are caught within the link, so a failed change does not stop the ones after it.
    // Changes still waiting when the window is destroyed are skipped.
    this.#queue = (async () => {
      await before;
      if (!this.#destroyed) await change();
    })().catch((error: unknown) => {
      if (!this.#destroyed) console.error('A window could not be changed:', error);
    });
  }

  // Changes made by the window manager or the user

  #changed({ name }: XEvent, property: string) {
    if (this.#destroyed) return;
    if (name === 'ConfigureNotify') void this.#readBounds();
    // While the window is unmapped, #states holds wishes for the next show, which a report from
    // the window manager must not overwrite.
    if (property === '_NET_WM_STATE' && this.#mapped) void this.#readStates();
  }

  async #readBounds() {
    // A failed read falls back to the known bounds, which then counts as no change.
    const now = await runtime()
      .x11.bounds(this.#xid)
      .catch(() => this.#reported);
    // Read after the await, so that overlapping reads compare with the latest stored value and
    // don't emit the same change twice.
    const before = this.#reported;
    if (this.#destroyed || !this.#mapped) return;
    this.#reported = now;
    this.#bounds = now;
    const isResized = now.width !== before.width || now.height !== before.height;
    const isMoved = now.x !== before.x || now.y !== before.y;
    if (isResized || isMoved) this.#forgetToIgnoreMouse();
    if (isResized) this.emit('resize');
    if (isMoved) this.emit('move');
  }

  async #readStates() {
    const now = await runtime().x11.states(this.#xid);
    if (this.#destroyed || !this.#mapped) return;
    // Maximized means both directions. Going from horizontal only to both emits "maximize";
    // gaining just one direction emits nothing.
    const before = { maximized: this.isMaximized(), minimized: this.isMinimized() };
    this.#states.clear();
    for (const state of now) this.#states.add(state);
    if (this.isMaximized() !== before.maximized)
      this.emit(before.maximized ? 'unmaximize' : 'maximize');
    if (this.isMinimized() !== before.minimized)
      this.emit(before.minimized ? 'restore' : 'minimize');
  }

  // Callbacks for the page

  painted() {
    if (this.#painted) return;
    this.#painted = true;
    this.emit('ready-to-show');
  }

  /**
   * Lets listeners of "close" cancel. If none does, the parent gets its input back already here,
   * before the window is gone.
   */
  mayClose() {
    const event = shellEvent({});
    this.emit('close', event);
    if (!event.defaultPrevented) void this.#blockParent(false);
    return !event.defaultPrevented;
  }

  // Visibility

  show() {
    this.#show(true);
  }

  showInactive() {
    this.#show(false);
  }

  #show(activate: boolean) {
    const wasVisible = this.#visible;
    const active = activate && this.#options.focusable !== false;
    // Set outside the queue, so that a hide() called before the queued part runs is noticed there.
    this.#visible = true;
    this.#enqueue(async () => {
      const { x11 } = runtime();
      if (!wasVisible) {
        // Must happen before mapping, or the window itself would be in the picture.
        if (this.#options.transparent) await applyBackdrop(this.#contents, this.#bounds);
        // It may have been hidden again by now.
        if (!this.#visible) return;
        // States are written as a property here because the window manager reads it on mapping;
        // later changes go through requests instead. The minimized state is left out so that the
        // window doesn't come back hidden.
        const states = [...this.#states].filter((state) => state !== minimized);
        const atoms = await Promise.all(states.map((state) => x11.atom(state)));
        await x11.setNumbers(this.#xid, '_NET_WM_STATE', 'ATOM', atoms);
        if (this.#destroyed) return;
        // A user time of 0 asks the window manager not to focus the window when it is mapped.
        if (!active) await x11.setNumbers(this.#xid, '_NET_WM_USER_TIME', 'CARDINAL', [0]);
        x11.map(this.#xid);
        await this.#place();
        await this.#untilState('the window manager to show a window', (state) => !!state);
        if (this.#destroyed) return;
        // Must precede #readBounds, which ignores windows that are not mapped.
        this.#mapped = true;
        await this.#readBounds();
      }
      if (active) await this.#activate();
      // For a window that was already visible, show() only activates it and emits no event.
      if (wasVisible) return;
      this.#forgetToIgnoreMouse();
      this.emit('show');
    });
  }

  hide() {
    // Taken at call time, so a second hide() in a row neither withdraws again nor emits "hide".
    const wasVisible = this.#visible;
    this.#visible = false;
    this.#enqueue(async () => {
      if (!wasVisible) return;
      if (this.#mapped) await this.#withdraw();
      this.emit('hide');
    });
  }

  /**
   * Resolves once the window manager has released the window: until then it clears any states that are set.
   */
  async #withdraw() {
    const { x11 } = runtime();
    // Cleared before the request, so that the states the window manager removes on withdrawal are
    // not read back. They stay in #states for the next show.
    this.#mapped = false;
    x11.withdraw(this.#xid);
    await this.#untilState('the window manager to let go of a window', (state) => !state);
  }

  /** Waits for what the window manager says of a window. A destroyed one is no longer waited for. */
  async #untilState(what: string, isReached: (state: number | undefined) => boolean) {
    await poll(what, async () => {
      const [state] = await runtime().x11.numbers(this.#xid, 'WM_STATE');
      return this.#destroyed || isReached(state) ? true : undefined;
    });
  }

  isVisible() {
    return this.#visible && !this.isMinimized();
  }

  focus() {
    if (this.#options.focusable !== false) this.#enqueue(() => this.#activate());
  }

  moveTop() {
    // In these requests 2 names a pager as the source, acting for the user. Window managers may
    // turn down the same request from an ordinary application. The zeros ask for the top of the
    // stack, relative to no particular window.
    const asPager = 2;
    this.#enqueue(() => runtime().x11.request(this.#xid, '_NET_RESTACK_WINDOW', [asPager, 0, 0]));
  }

  async #activate() {
    // A hidden window is not activated later on account of this call; show() does its own
    // activation after mapping.
    if (!this.#mapped) return;
    const { x11, inExtension } = runtime();
    const asPager = 2;
    await x11.request(this.#xid, '_NET_ACTIVE_WINDOW', [asPager, 0, 0]);
    // Chromium must focus it too: until then, a window that it opened minimised drops key events.
    await inExtension(`chrome.windows.update(${this.#browserWindowId}, { focused: true })`);
  }

  isFocused() {
    // Without the check for 0, windows that are not open yet would count as focused whenever no
    // window is active.
    return this.#xid !== 0 && focused === this.#xid;
  }

  // States

  #setStates(on: boolean, ...names: [string, string?]) {
    this.#enqueue(async () => {
      // Decided when the change runs, not when it is called. For a mapped window #states is left
      // alone until the window manager reports back, so isMaximized() can still be false right
      // after maximize().
      if (this.#mapped) return runtime().x11.setStates(this.#xid, on, ...names);
      for (const name of names) if (name) this.#states[on ? 'add' : 'delete'](name);
    });
  }

  maximize() {
    this.#setStates(true, ...maximized);
    // Queued after the state change, so the window already appears maximized.
    if (!this.#visible) this.show();
  }

  unmaximize() {
    this.#setStates(false, ...maximized);
  }

  isMaximized() {
    return maximized.every((state) => this.#states.has(state));
  }

  minimize() {
    const iconic = 3;
    this.#enqueue(() => runtime().x11.request(this.#xid, 'WM_CHANGE_STATE', [iconic]));
  }

  restore() {
    this.#enqueue(async () => {
      const { x11 } = runtime();
      // Minimized goes first: a window that is both comes back maximized, and a second restore()
      // then unmaximizes it.
      if (this.isMinimized())
        await poll('the window manager to restore a window', async () => {
          if (this.#destroyed || !(await x11.states(this.#xid)).has(minimized)) return true;
          // X11 ignores this while the window manager, which announces a state first, has yet to hide the window.
          x11.map(this.#xid);
          return undefined;
        });
      else if (this.isMaximized()) await x11.setStates(this.#xid, false, ...maximized);
    });
  }

  isMinimized() {
    return this.#states.has(minimized);
  }

  setFullScreen(on: boolean) {
    this.#setStates(on, fullScreen);
    if (on && !this.#visible) this.show();
  }

  isFullScreen() {
    return this.#states.has(fullScreen);
  }

  setAlwaysOnTop(on: boolean) {
    this.#setStates(on, above);
  }

  isAlwaysOnTop() {
    return this.#states.has(above);
  }

  // Position and size

  getBounds(): Rectangle {
    return { ...this.#bounds };
  }

  setBounds(bounds: Partial<Rectangle>) {
    // Merged at once, so getBounds() answers with the new values and the queued #place uses the
    // latest ones. After setPosition(10, 20) and setSize(400, 300) in a row, both placements ask
    // for 400 by 300 at 10, 20.
    this.#bounds = { ...this.#bounds, ...bounds };
    this.#enqueue(() => this.#place());
  }

  getPosition() {
    return [this.#bounds.x, this.#bounds.y];
  }

  setPosition(x: number, y: number) {
    this.setBounds({ x, y });
  }

  getSize() {
    return [this.#bounds.width, this.#bounds.height];
  }

  setSize(width: number, height: number) {
    this.setBounds({ width, height });
  }

  center() {
    this.setBounds(centred(this.#bounds));
  }

  setMinimumSize(width: number, height: number) {
    this.#minimum = [width, height];
    this.#enqueue(() => this.#place());
  }

  setMaximumSize(width: number, height: number) {
    this.#maximum = [width, height];
    this.#enqueue(() => this.#place());
  }

  setResizable(resizable: boolean) {
    this.#resizable = resizable;
    this.#enqueue(() => this.#place());
  }

  isResizable() {
    return this.#resizable;
  }

  /**
   * Writes the size hints before moving the window, so that the window manager judges the new size
   * by the new limits. A window that is not resizable gets its current size as both minimum and
   * maximum. At 800 by 600 that gives the flags 15 + 16 + 32 = 63, while a resizable window
   * without a maximum gets 31.
   */
  async #place() {
    const { x11 } = runtime();
    const { x, y, width, height } = this.#bounds;
    const givenByProgram = 1 | 2 | 4 | 8;
    const hasMinimum = 16;
    const hasMaximum = 32;
    const [minWidth, minHeight] = this.#resizable ? this.#minimum : [width, height];
    const [maxWidth, maxHeight] = this.#resizable ? this.#maximum : [width, height];
    const flags = givenByProgram | hasMinimum | (maxWidth && maxHeight ? hasMaximum : 0);
    const sizes = [x, y, width, height, minWidth, minHeight, maxWidth, maxHeight];
    // WM_SIZE_HINTS has 18 fields. The last nine, for increments, aspect ratios, base size and
    // gravity, are unused as their flags are not set.
    const hints = [flags, ...sizes, ...Array<number>(9).fill(0)];
    await x11.setNumbers(this.#xid, 'WM_NORMAL_HINTS', 'WM_SIZE_HINTS', hints);
    x11.place(this.#xid, this.#bounds);
  }

  // Appearance

  /** Does nothing on Linux, as in Electron. */
  setOpacity(_opacity: number) {}

  getOpacity() {
    return 1;
  }

  /** Keeps a one-pixel input area: with an empty one the window manager's frame would swallow the clicks. */
  setIgnoreMouseEvents(ignore: boolean) {
    this.#enqueue(() => runtime().x11.setInputArea(this.#xid, ignore ? [0, 0, 1, 1] : undefined));
  }

  /** As Electron does when a window has been shown or moved (electron/electron#52456). */
  #forgetToIgnoreMouse() {
    // Callers get here after awaiting, when the window may already be gone.
    if (!this.#destroyed) runtime().x11.setInputArea(this.#xid);
  }

  setShape(parts: Rectangle[]) {
    this.#enqueue(() => runtime().x11.setShape(this.#xid, parts));
  }

  // Miscellaneous

  loadURL(url: string, options?: LoadURLOptions) {
    return this.#contents.loadURL(url, options);
  }

  loadFile(path: string) {
    return this.#contents.loadFile(path);
  }

  reload() {
    this.#contents.reload();
  }

  getTitle() {
    return this.#contents.getTitle();
  }

  getParentWindow() {
    return this.#parent ?? null;
  }

  getChildWindows() {
    return [...windows].filter((window) => window.#parent === this);
  }

  isModal() {
    return this.#options.modal === true;
  }

  /** Contains the X11 window id, which is 0 until the window is open. */
  getMediaSourceId() {
    return `window:${this.#xid}:0`;
  }

  getNativeWindowHandle() {
    // The id fills the low four bytes; the others stay zero.
    const handle = Buffer.alloc(8);
    handle.writeUInt32LE(this.#requireXid());
    return handle;
  }

  /** The X11 window id; 0 until the window is open. */
  get xid() {
    return this.#xid;
  }

  #requireXid() {
    if (!this.#xid) throw new Error('This window is not open yet: await loadURL first');
    return this.#xid;
  }

  // Closing

  close() {
    // Unlike destroy(), this asks the listeners of "close" first.
    if (!this.#destroyed && this.mayClose()) this.destroy();
  }

  destroy() {
    if (this.#destroyed) return;
    // Runs after the queue, because the target id is unknown while the tab is still opening.
    const close = async () => {
      // Closing the window instead would open the beforeunload prompt, which blocks the input of all windows.
      const { devTools } = runtime();
      devTools.send('Target.closeTarget', { targetId: this.#targetId }).catch(() => {});
      await sleep(200, undefined, { ref: false });
      // A script stuck in a loop keeps the page, and so the window, alive.
      while (this.#browserWindowId && !this.#removed) {
        this.#contents.target?.send('Runtime.terminateExecution').catch(() => {});
        await sleep(100, undefined, { ref: false });
      }
    };
    void this.#queue.then(close, () => {});
    const hide = () => {
      if (this.#xid) runtime().x11.withdraw(this.#xid);
    };
    // Hide it immediately, as Electron does: closing the page takes longer. The parent of a modal window gets the
    // focus then, and would lose what is typed while it is blocked.
    if (this.#blocksParent) void this.#blockParent(false).then(hide);
    else hide();
    // Comes after the check of #blocksParent, which #gone would otherwise have cleared by then.
    this.#gone();
  }

  isDestroyed() {
    return this.#destroyed;
  }

  #gone() {
    if (this.#destroyed) return;
    // Set first, as the steps below can lead back here and queued work checks it.
    this.#destroyed = true;
    this.#contents.end();
    windows.delete(this);
    runtime().x11.unwatch(this.#xid);
    void this.#blockParent(false);
    // Must come before the methods are replaced, since getChildWindows is one of them and would
    // throw.
    for (const child of this.getChildWindows()) child.destroy();
    // The replacements are own properties of this instance, so other windows keep the methods of
    // the prototype. Private methods are unaffected, and so is the inherited emit, which "closed"
    // still needs.
    for (const name of endingMethods())
      Object.defineProperty(this, name, {
        value: () => {
          throw destroyedError();
        },
      });
    // Deferred until the calling code has finished, so listeners find the cleanup complete.
    queueMicrotask(() => {
      this.emit('closed');
      windowEvents.emit('closed');
    });
  }

  /** Called whenever the active X11 window changes. */
  static activeChanged(xid: number) {
    const before = BrowserWindow.getFocusedWindow();
    focused = xid;
    const now = BrowserWindow.getFocusedWindow();
    // Compares windows rather than ids: a switch between two windows of other programs emits
    // nothing. Between two of these windows, "blur" comes before "focus".
    if (before === now) return;
    before?.emit('blur');
    now?.emit('focus');
  }
}

const destroyedError = () => new TypeError('Object has been destroyed');

/** The methods that throw once a window is destroyed. */
function endingMethods(): string[] {
  const lasting = new Set(['constructor', 'isDestroyed', 'mayClose', 'painted']);
  // Getters have no value in their descriptor and are left out. Of those, webContents does its own
  // check, and xid stays readable.
  return Object.entries(Object.getOwnPropertyDescriptors(BrowserWindow.prototype))
    .filter(([name, { value }]) => typeof value === 'function' && !lasting.has(name))
    .map(([name]) => name);
}

let watchesFocus = false;
async function watchFocus() {
  if (watchesFocus) return;
  // Set before the first await, so that windows opened together share one watch.
  watchesFocus = true;
  const { x11 } = runtime();
  const read = async () => {
    const [active = 0] = await x11.numbers(x11.root, '_NET_ACTIVE_WINDOW');
    BrowserWindow.activeChanged(active);
  };
  await x11.watch(x11.root, ['_NET_ACTIVE_WINDOW'], (_event, property) => {
    if (property) void read();
  });
  // The watch only tells of changes, so the current value is read once here.
  await read();
}

function initialBounds({ x, y, width = 800, height = 600 }: BrowserWindowConstructorOptions) {
  const middle = centred({ x: 0, y: 0, width, height });
  // Each coordinate falls back on its own, and 0 counts as given: x = 0 without y puts the window
  // at the left edge, vertically centred.
  return { ...middle, x: x ?? middle.x, y: y ?? middle.y };
}

/**
 * Keeps the size and ignores the old position. In a work area of 1920 by 1040 starting at 0, 40, a
 * window of 800 by 600 goes to 560, 260. One larger than the work area starts left of or above it.
 */
function centred({ width, height }: Rectangle): Rectangle {
  const { workArea } = screen.getPrimaryDisplay();
  return {
    x: workArea.x + Math.round((workArea.width - width) / 2),
    y: workArea.y + Math.round((workArea.height - height) / 2),
    width,
    height,
  };
}
