import type { Client } from 'x11';
import type { SourceKind } from '#model/capture/records';
import type { Rect } from '#model/geometry';

/** What the window manager told at a time. */
export interface Sighting {
  /** As `performance.now()` tells it. */
  readonly at: number;
  /** 0 if there is none. */
  readonly active: number;
  readonly open: readonly number[];
}

/** A window's bounds by what is recorded: a window's own stream lacks its frame, a screen shows it. */
type WindowBounds = Readonly<Record<SourceKind, Rect>>;

interface Connection {
  readonly client: Client;
  readonly root: number;
  readonly atoms: Map<string, Promise<number>>;
  /** Oldest first. */
  readonly sightings: Sighting[];
  /** The bounds of each window when it was last seen active. */
  readonly lastBounds: Map<number, WindowBounds>;
}

const propertyChange = 1 << 22;
const structureNotify = 1 << 17;
/** The state of a window that is mapped, as are all that contain it. */
const viewable = 2;
/** More than there are while a press is being handled. */
const keptSightings = 50;

let connection: Promise<Connection> | undefined;

/**
 * Returns the window manager's active window, or with `pressedAt` the one that a press went to. Existing libraries
 * return the leader of the window's group instead, fail for windows without a process id, and leave out the window
 * frame.
 */
export async function activeX11Window(
  kind: SourceKind,
  pressedAt = Infinity,
): Promise<{ readonly id: number; readonly bounds: Rect } | undefined> {
  connection ??= connect();
  const x11 = await connection;
  // The active window may have closed in the meantime.
  await look(x11).catch(() => {});
  const id = pressedWindow(x11.sightings, pressedAt);
  if (!id) return undefined;
  const bounds = await readBounds(x11, id).catch(() => x11.lastBounds.get(id));
  return bounds && { id, bounds: bounds[kind] };
}

/**
 * Returns the window that a press went to. That is the one that is active now, as the press may have moved the focus,
 * unless the press has opened it or closed the one before.
 */
export function pressedWindow(
  sightings: readonly Sighting[],
  pressedAt: number,
): number | undefined {
  const before = sightings.findLastIndex(({ at }) => at < pressedAt);
  const since = sightings.slice(Math.max(before, 0));
  const [first, last] = [since[0], since.at(-1)];
  if (!first || !last) return undefined;
  if (first.active && !last.open.includes(first.active)) return first.active;
  return since.findLast(({ active }) => first.open.includes(active))?.active;
}

async function look(x11: Connection): Promise<void> {
  const { root, sightings } = x11;
  const [[active = 0], open] = await Promise.all([
    readProperty(x11, root, '_NET_ACTIVE_WINDOW'),
    readProperty(x11, root, '_NET_CLIENT_LIST'),
  ]);
  sightings.push({ at: performance.now(), active, open });
  if (sightings.length > keptSightings) sightings.shift();
  if (!active) return;
  // The user can move or resize it before the press that closes it.
  x11.client.ChangeWindowAttributes(active, { eventMask: structureNotify });
  await rememberBounds(x11, active);
}

async function rememberBounds(x11: Connection, id: number): Promise<void> {
  x11.lastBounds.set(id, await readBounds(x11, id));
}

/** Fails for a window that is closing: its frame may already be gone. */
async function readBounds(x11: Connection, id: number): Promise<WindowBounds> {
  const [size, corner, frame, shadow] = await Promise.all([
    promised<{ width: number; height: number }>((reply) => x11.client.GetGeometry(id, reply)),
    promised<{ destX: number; destY: number }>((reply) =>
      x11.client.TranslateCoordinates(id, x11.root, 0, 0, reply),
    ),
    readProperty(x11, id, '_NET_FRAME_EXTENTS'),
    readProperty(x11, id, '_GTK_FRAME_EXTENTS'),
  ]);
  // Asked last, since a window is unmapped before it loses its frame.
  const { mapState } = await promised<{ mapState: number }>((reply) =>
    x11.client.GetWindowAttributes(id, reply),
  );
  if (mapState !== viewable) throw new Error('The window is closing.');
  const window = { x: corner.destX, y: corner.destY, width: size.width, height: size.height };
  return { window, screen: visibleBounds(window, frame, shadow) };
}

/**
 * Returns the bounds that the user sees: with the window manager's frame, and without the shadow that some
 * programs draw inside their window. Both extents are lists of left, right, top and bottom.
 */
export function visibleBounds(
  bounds: Rect,
  [frameLeft = 0, frameRight = 0, frameTop = 0, frameBottom = 0]: readonly number[],
  [shadowLeft = 0, shadowRight = 0, shadowTop = 0, shadowBottom = 0]: readonly number[],
): Rect {
  const left = frameLeft - shadowLeft;
  const top = frameTop - shadowTop;
  return {
    x: bounds.x - left,
    y: bounds.y - top,
    width: bounds.width + left + frameRight - shadowRight,
    height: bounds.height + top + frameBottom - shadowBottom,
  };
}

async function connect(): Promise<Connection> {
  const { createClient } = await import('x11');
  const { client, screen } = await promised(createClient);
  // Requests for a window that has just closed fail. The caller gets that error through its callback.
  client.on('error', () => {});
  client.on('end', () => {
    connection = undefined;
  });
  const [{ root }] = screen;
  const x11 = { client, root, atoms: new Map(), sightings: [], lastBounds: new Map() };
  client.ChangeWindowAttributes(root, { eventMask: propertyChange });
  client.on('event', (event) => {
    if (event.name === 'PropertyNotify') void look(x11).catch(() => {});
    if (event.name === 'ConfigureNotify') void rememberBounds(x11, event.wid).catch(() => {});
  });
  return x11;
}

async function readProperty(x11: Connection, window: number, name: string): Promise<number[]> {
  let atom = x11.atoms.get(name);
  if (!atom) {
    atom = promised<number>((reply) => x11.client.InternAtom(false, name, reply));
    x11.atoms.set(name, atom);
  }
  const property = await atom;
  const { data } = await promised<{ data: Buffer }>((reply) =>
    x11.client.GetProperty(0, window, property, 0, 0, 1000, reply),
  );
  return Array.from({ length: data.length >> 2 }, (_, at) => data.readUInt32LE(at * 4));
}

function promised<T>(
  request: (reply: (error: Error | null, value: T) => void) => void,
): Promise<T> {
  return new Promise((resolve, reject) => {
    request((error, value) => (error ? reject(error) : resolve(value)));
  });
}
