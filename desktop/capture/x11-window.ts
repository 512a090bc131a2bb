import type { Client } from 'x11';
import type { SourceKind } from '#model/capture/records';
import type { Rect } from '#model/geometry';

interface Connection {
  readonly client: Client;
  readonly root: number;
  readonly atoms: Map<string, Promise<number>>;
}

let connection: Promise<Connection> | undefined;

/**
 * Returns the window manager's active window. Existing libraries return the leader of the window's group instead,
 * fail for windows without a process id, and leave out the window frame.
 */
export async function activeX11Window(
  kind: SourceKind,
): Promise<{ readonly id: number; readonly bounds: Rect } | undefined> {
  connection ??= connect();
  const x11 = await connection;
  const [id] = await readProperty(x11, x11.root, '_NET_ACTIVE_WINDOW');
  if (!id) return undefined;
  const [size, corner, frame, shadow] = await Promise.all([
    promised<{ width: number; height: number }>((reply) => x11.client.GetGeometry(id, reply)),
    promised<{ destX: number; destY: number }>((reply) =>
      x11.client.TranslateCoordinates(id, x11.root, 0, 0, reply),
    ),
    readProperty(x11, id, '_NET_FRAME_EXTENTS'),
    readProperty(x11, id, '_GTK_FRAME_EXTENTS'),
  ]);
  const bounds = { x: corner.destX, y: corner.destY, width: size.width, height: size.height };
  return { id, bounds: kind === 'window' ? bounds : visibleBounds(bounds, frame, shadow) };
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
  return { client, root: screen[0].root, atoms: new Map() };
}

async function readProperty(x11: Connection, window: number, name: string): Promise<number[]> {
  let atom = x11.atoms.get(name);
  if (!atom) {
    atom = promised<number>((reply) => x11.client.InternAtom(false, name, reply));
    x11.atoms.set(name, atom);
  }
  const property = await atom;
  const { data } = await promised<{ data: Buffer }>((reply) =>
    x11.client.GetProperty(0, window, property, 0, 0, 8, reply),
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
