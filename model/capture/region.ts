/** The rectangle that the user marks on a picture of a display, and its place in that picture. */
import { intersection, type Rect, type Size } from '../geometry';

/** What an overlay reports. `rect` is in logical pixels from the display's corner. */
export type RegionResult =
  | { readonly rect: Rect; readonly displayId: number }
  | { readonly cancelled: true }
  | { readonly failure: string };

/** What an overlay shows: its display, as it was before it was covered. */
export interface RegionPicture {
  readonly jpeg: Uint8Array<ArrayBuffer>;
  /** In logical pixels. */
  readonly display: Rect;
}

/** Returns the marked part of a display's picture in pixels of that picture, or undefined if none of it lies there. */
export function regionInPicture(rect: Rect, display: Size, picture: Size): Rect | undefined {
  const scaleX = picture.width / display.width;
  const scaleY = picture.height / display.height;
  const scaled = {
    x: Math.round(rect.x * scaleX),
    y: Math.round(rect.y * scaleY),
    width: Math.round(rect.width * scaleX),
    height: Math.round(rect.height * scaleY),
  };
  return intersection(scaled, { x: 0, y: 0, ...picture });
}

interface Source {
  readonly display_id: string;
  /** Of its picture. */
  readonly size: Size;
}

interface Display {
  readonly id: number;
  readonly size: Size;
}

/**
 * Finds the source that shows a display. Outside macOS sources may lack its id, but keep the displays' order. Where
 * the user chose a single source in the system's dialog, as on Wayland, it shows the first display of its shape.
 */
export function sourceOfDisplay<S extends Source>(
  sources: readonly S[],
  display: Display,
  displays: readonly Display[],
  platform: string,
): S | undefined {
  if (platform === 'darwin')
    return sources.find((source) => Number.parseInt(source.display_id, 10) === display.id);
  const named = sources.find((source) => source.display_id === String(display.id));
  if (named) return named;
  const [only, ...others] = sources;
  if (!only || others.length || displays.length === 1) return sources[displays.indexOf(display)];
  if (displays.some(({ id }) => only.display_id === String(id))) return undefined;
  const shown = displays.find(({ size }) => isSameShape(size, only.size)) ?? displays[0];
  return shown === display ? only : undefined;
}

function isSameShape(one: Size, other: Size): boolean {
  return Math.abs(one.width / one.height - other.width / other.height) < 0.01;
}
