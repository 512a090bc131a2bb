/** The rectangle that the user marks on a display, and its place in a capture of that display. */
import { intersection, type Rect, type Size } from '../geometry';

/** What an overlay reports. `rect` is in logical pixels from the corner of its page. */
export type RegionResult =
  { readonly rect: Rect; readonly displayId: number } | { readonly cancelled: true };

interface RegionGeometry {
  /** The bounds of the overlay and of its display, in logical pixels. */
  readonly overlay: Rect;
  readonly display: Rect;
  /** The real size of the capture, which need not be the one that was asked for. */
  readonly capture: Size;
}

/** Returns the marked part of the capture, or undefined if none of it lies there. */
export function regionInCapture(
  rect: Rect,
  { overlay, display, capture }: RegionGeometry,
): Rect | undefined {
  const scaleX = capture.width / display.width;
  const scaleY = capture.height / display.height;
  const scaled = {
    x: Math.round((rect.x + overlay.x - display.x) * scaleX),
    y: Math.round((rect.y + overlay.y - display.y) * scaleY),
    width: Math.round(rect.width * scaleX),
    height: Math.round(rect.height * scaleY),
  };
  return intersection(scaled, { x: 0, y: 0, ...capture });
}

/** Finds the source that shows a display. Outside macOS sources may lack its id, but keep the displays' order. */
export function sourceOfDisplay<Source extends { readonly display_id: string }>(
  sources: readonly Source[],
  display: { readonly id: number; readonly index: number },
  platform: string,
): Source | undefined {
  if (platform === 'darwin') {
    return sources.find((source) => Number.parseInt(source.display_id, 10) === display.id);
  }
  return (
    sources.find((source) => source.display_id === String(display.id)) ?? sources[display.index]
  );
}
