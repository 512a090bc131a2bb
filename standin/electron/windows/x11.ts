import type { Rectangle } from 'electron';
import type { Client, Reply, Shape, ShapeEvent, XEvent } from 'x11';
import { poll } from '../poll';

const propertyChange = 0x400000;
const structureNotify = 0x20000;
const substructureNotify = 0x80000;
const toWindowManager = 0x180000;

/**
 * The X11 features that Chromium does not expose: hints, states, shapes, mapping, geometry and screenshots.
 */
export class X11 {
  readonly #atoms = new Map<string, Promise<number>>();
  readonly #watchers = new Map<number, (event: XEvent, property: string) => void>();
  readonly #shapes = new Map<number, readonly Rectangle[]>();
  readonly #names = new Map<number, string>();
  /** Windows that are off the screen since they were created, and whether their process has shown them. */
  readonly #concealed = new Map<number, boolean>();

  private constructor(
    private readonly client: Client,
    readonly root: number,
    private readonly shape: Shape,
  ) {
    // Requests for a window that has just closed fail; callers that await a reply get the error there.
    client.on('error', () => {});
    client.on('event', (event) => {
      if ('shaped' in event) return this.#keepShape(event);
      this.#watchers.get(event.wid)?.(event, this.#names.get(event.atom ?? 0) ?? '');
    });
  }

  static async open(): Promise<X11> {
    if (!process.env.DISPLAY) throw new Error('No X11 display: DISPLAY is not set');
    const { createClient } = await import('x11');
    const { client, screen } = await awaitReply(createClient);
    const shape = await awaitReply<Shape>((reply) => client.require('shape', reply));
    return new X11(client, screen[0].root, shape);
  }

  atom(name: string): Promise<number> {
    let atom = this.#atoms.get(name);
    if (!atom) {
      atom = awaitReply<number>((reply) => this.client.InternAtom(false, name, reply));
      this.#atoms.set(name, atom);
      void atom.then((value) => this.#names.set(value, name));
    }
    return atom;
  }

  /** Subscribes to a window's geometry and property changes. Only `properties` are reported by name. */
  async watch(
    window: number,
    properties: readonly string[],
    watcher: (event: XEvent, property: string) => void,
  ) {
    await Promise.all(properties.map((name) => this.atom(name)));
    this.#watchers.set(window, watcher);
    const eventMask =
      propertyChange | (window === this.root ? substructureNotify : structureNotify);
    this.client.ChangeWindowAttributes(window, { eventMask });
  }

  unwatch(window: number) {
    this.#shapes.delete(window);
    this.#watchers.delete(window);
  }

  async setNumbers(window: number, name: string, type: string, values: readonly number[]) {
    const data = Buffer.alloc(values.length * 4);
    values.forEach((value, at) => data.writeUInt32LE(value >>> 0, at * 4));
    this.client.ChangeProperty(0, window, await this.atom(name), await this.atom(type), 32, data);
  }

  async setText(window: number, name: string, type: string, text: string) {
    const data = Buffer.from(text);
    this.client.ChangeProperty(0, window, await this.atom(name), await this.atom(type), 8, data);
  }

  async #property(window: number, name: string): Promise<Buffer> {
    const atom = await this.atom(name);
    const found = await awaitReply<{ data: Buffer } | undefined>((reply) =>
      this.client.GetProperty(0, window, atom, 0, 0, 4096, reply),
    ).catch(() => undefined);
    return found?.data ?? Buffer.alloc(0);
  }

  async numbers(window: number, name: string): Promise<number[]> {
    const data = await this.#property(window, name);
    return Array.from({ length: data.length >> 2 }, (_, at) => data.readUInt32LE(at * 4));
  }

  async text(window: number, name: string): Promise<string> {
    return (await this.#property(window, name)).toString();
  }

  async title(window: number): Promise<string> {
    return (await this.text(window, '_NET_WM_NAME')) || this.text(window, 'WM_NAME');
  }

  /** Sends the window manager a client message about a window. */
  async request(window: number, type: string, values: readonly number[]) {
    const event = Buffer.alloc(32);
    event[0] = 33; // ClientMessage
    event[1] = 32;
    event.writeUInt32LE(window, 4);
    event.writeUInt32LE(await this.atom(type), 8);
    values.forEach((value, at) => event.writeUInt32LE(value >>> 0, 12 + 4 * at));
    this.client.SendEvent(this.root, 0, toWindowManager, event);
  }

  /** Changes the states of a mapped window. For a hidden one, set its `_NET_WM_STATE` property. */
  async setStates(window: number, on: boolean, ...names: [string, string?]) {
    const [first, second] = await Promise.all(names.map((name) => (name ? this.atom(name) : 0)));
    await this.request(window, '_NET_WM_STATE', [on ? 1 : 0, first ?? 0, second ?? 0, 1]);
  }

  async states(window: number): Promise<Set<string>> {
    const values = await this.numbers(window, '_NET_WM_STATE');
    return new Set(values.map((value) => this.#names.get(value) ?? ''));
  }

  /** Limits mouse input to an area; without one the whole window takes input. */
  setInputArea(window: number, area?: readonly [x: number, y: number, w: number, h: number]) {
    const kind = this.shape.Kind.Input;
    if (area) this.shape.Rectangles(0, kind, window, 0, 0, [area]);
    else this.shape.Mask(0, kind, window, 0, 0, 0);
  }

  /** Limits drawing and mouse input to these rectangles; an empty list restores the whole window. */
  setShape(window: number, parts: readonly Rectangle[]) {
    const kind = this.shape.Kind.Bounding;
    if (!this.#shapes.has(window)) this.shape.SelectInput(window, 1);
    this.#shapes.set(window, parts);
    const rectangles = parts.map(({ x, y, width, height }) => [x, y, width, height]);
    if (parts.length) this.shape.Rectangles(0, kind, window, 0, 0, rectangles);
    else this.shape.Mask(0, kind, window, 0, 0, 0);
  }

  /** Chromium clears a shape that it did not set whenever the window gains or loses focus. */
  #keepShape({ window, kind, shaped }: ShapeEvent) {
    const parts = this.#shapes.get(window);
    if (parts?.length && !shaped && kind === this.shape.Kind.Bounding) this.setShape(window, parts);
  }

  /**
   * Keeps the windows that a process opens from being seen and from taking the focus, until `release`. The window
   * manager is not told of them, as it would give them the focus for a moment.
   */
  concealNewWindows(pid: number) {
    this.client.ChangeWindowAttributes(this.root, {
      eventMask: propertyChange | substructureNotify,
    });
    this.client.on('event', (event) => {
      if (!('wid' in event)) return;
      const { name, wid } = event;
      if (name === 'CreateNotify' && !event.overrideRedirect) void this.#concealIfFrom(pid, wid);
      if (name === 'MapNotify' && this.#concealed.has(wid)) this.#concealed.set(wid, true);
      if (name === 'DestroyNotify') this.#concealed.delete(wid);
    });
  }

  async #concealIfFrom(pid: number, window: number) {
    // The process names itself just after it has created the window, and shows that much later.
    for (let attempt = 0; attempt < 30; attempt++) {
      const [owner] = await this.numbers(window, '_NET_WM_PID');
      if (owner === undefined) continue;
      if (owner !== pid) return;
      this.client.ChangeWindowAttributes(window, { overrideRedirect: 1 });
      this.shape.Rectangles(0, this.shape.Kind.Bounding, window, 0, 0, []);
      this.#concealed.set(window, false);
      return;
    }
  }

  /** Hands a concealed window over to the window manager, which shows it when it is mapped again. */
  release(window: number) {
    this.client.UnmapWindow(window);
    this.client.ChangeWindowAttributes(window, { overrideRedirect: 0 });
    this.shape.Mask(0, this.shape.Kind.Bounding, window, 0, 0, 0);
    this.#concealed.delete(window);
  }

  map(window: number) {
    this.client.MapWindow(window);
  }

  /** Unmaps a window and withdraws it from the window manager. */
  withdraw(window: number) {
    this.client.UnmapWindow(window);
    const event = Buffer.alloc(32);
    event[0] = 18; // UnmapNotify
    event.writeUInt32LE(this.root, 4);
    event.writeUInt32LE(window, 8);
    this.client.SendEvent(this.root, 0, toWindowManager, event);
  }

  place(window: number, bounds: Rectangle) {
    const { x, y, width, height } = bounds;
    this.client.ConfigureWindow(window, { x, y, width, height });
  }

  async bounds(window: number): Promise<Rectangle> {
    const [size, origin] = await Promise.all([
      awaitReply<{ width: number; height: number }>((reply) =>
        this.client.GetGeometry(window, reply),
      ),
      awaitReply<{ destX: number; destY: number }>((reply) =>
        this.client.TranslateCoordinates(window, this.root, 0, 0, reply),
      ),
    ]);
    return { x: origin.destX, y: origin.destY, width: size.width, height: size.height };
  }

  /** The windows that the window manager knows, from the oldest to the newest. */
  windows(): Promise<number[]> {
    return this.numbers(this.root, '_NET_CLIENT_LIST');
  }

  /** Those, and the ones that would be among them if they were not concealed. */
  async windowsAndConcealed(): Promise<number[]> {
    const concealed = [...this.#concealed].flatMap(([window, isShown]) =>
      isShown ? [window] : [],
    );
    return [...(await this.windows()), ...concealed];
  }

  findByTitle(title: string): Promise<number> {
    return poll(`the window "${title}"; is a window manager running?`, async () => {
      // A window that was concealed just as it was shown stays hidden: the window manager leaves it alone.
      for (const window of [...this.#concealed.keys(), ...(await this.windows())].toReversed())
        if ((await this.text(window, '_NET_WM_NAME')) === title) return window;
      return undefined;
    });
  }

  /** Returns a window's pixels as BGRX. The root window is the whole screen. */
  async pixels(window: number, { x, y, width, height }: Rectangle): Promise<Buffer> {
    const allPlanes = 0xffffffff;
    const image = await awaitReply<{ data: Buffer }>((reply) =>
      this.client.GetImage(2, window, x, y, width, height, allPlanes, reply),
    );
    return image.data;
  }
}

function awaitReply<T>(request: (reply: Reply<T>) => void): Promise<T> {
  return new Promise((resolve, reject) =>
    request((error, reply) => (error ? reject(error) : resolve(reply))),
  );
}
