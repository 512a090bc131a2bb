/*
 * Answers Electron's `screen` queries from the text output of xrandr and xdotool. `readDisplays`
 * fills a module-level cache, and the synchronous lookups for the primary, nearest and matching
 * display all read it through `displays`. One `readDisplays` must therefore have finished before
 * the first lookup, which throws otherwise.
 */
import { execFile, execFileSync } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { promisify } from 'node:util';
import type { Display, Point, Rectangle } from 'electron';

function outputOf(command: string, ...values: string[]): string {
  // Blocks until the command exits and throws if it fails; its error output is discarded.
  return execFileSync(command, values, { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] });
}

type KnownDisplay = Pick<
  Display,
  'id' | 'label' | 'bounds' | 'workArea' | 'size' | 'workAreaSize' | 'scaleFactor' | 'rotation'
>;

/**
 * Replaced as a whole by each successful read. A failed background refresh leaves the previous
 * list in use.
 */
let known: KnownDisplay[] | undefined;
let refresh: NodeJS.Immediate | undefined;

/**
 * Returns the cached displays in X server order, which is also Chromium's. xrandr runs in the background
 * because callers are time-critical, e.g. on a click. The first result after a display change may be stale.
 */
export function displays(): KnownDisplay[] {
  if (!known) throw new Error('The displays are not known before the app is ready');
  // Lookups made before the immediate runs share one xrandr call. The handle is cleared first, so
  // that later lookups can schedule another.
  refresh ??= setImmediate(() => {
    refresh = undefined;
    readDisplays().catch(() => {});
  });
  return known;
}

/** Reads the current displays and updates the cache. */
export async function readDisplays(): Promise<KnownDisplay[]> {
  const { stdout } = await promisify(execFile)('xrandr', ['--listmonitors']);
  known = displaysIn(stdout);
  return known;
}

function displaysIn(monitors: string): KnownDisplay[] {
  // For example, ` 0: +*DP-1 1920/520x1080/290+0+0` gives id 1, label `DP-1`, size 1920x1080 and
  // origin 0,0. The numbers after the slashes are skipped.
  const lines = monitors.matchAll(/^ *(\d+): [+*]*(\S+) (\d+)\/\d+x(\d+)\/\d+\+(-?\d+)\+(-?\d+)/gm);
  return Array.from(lines, ([, index, label = '', width, height, x, y]) => {
    const size = { width: Number(width), height: Number(height) };
    const bounds = { x: Number(x), y: Number(y), ...size };
    return {
      id: Number(index) + 1,
      label,
      bounds,
      workArea: bounds,
      size,
      workAreaSize: size,
      scaleFactor: 1,
      rotation: 0,
    };
  });
}

function distance({ x, y, width, height }: Rectangle, point: Point): number {
  // Zero when the point lies within the horizontal span. With x 0 and width 1920, a point at 2000
  // gives max(-2000, 0, 80) = 80.
  const beside = Math.max(x - point.x, 0, point.x - x - width);
  return Math.hypot(beside, Math.max(y - point.y, 0, point.y - y - height));
}

const nearest = (point: Point) =>
  displays().reduce((best, display) =>
    distance(display.bounds, point) < distance(best.bounds, point) ? display : best,
  );

function primary(): KnownDisplay {
  const [first] = displays();
  if (!first) throw new Error('The X server has no display');
  return first;
}

/** The scale factor is always 1, so DIPs equal screen pixels. */
export const screen = Object.assign(new EventEmitter(), {
  getAllDisplays: displays,
  getPrimaryDisplay: primary,
  getDisplayNearestPoint: nearest,
  // The centre of the rectangle decides, not the size of the overlap.
  getDisplayMatching: ({ x, y, width, height }: Rectangle) =>
    nearest({ x: x + width / 2, y: y + height / 2 }),
  getCursorScreenPoint(): Point {
    const [, x, y] = /x:(\d+) y:(\d+)/.exec(outputOf('xdotool', 'getmouselocation')) ?? [];
    return { x: Number(x), y: Number(y) };
  },
  dipToScreenPoint: (point: Point) => point,
  screenToDipPoint: (point: Point) => point,
  dipToScreenRect: (_window: unknown, area: Rectangle) => area,
  screenToDipRect: (_window: unknown, area: Rectangle) => area,
});
