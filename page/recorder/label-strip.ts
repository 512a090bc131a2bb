/** Cuts the label strip of a click from the frames before it, in which the pointer does not cover the label. */
import { cutOf } from '#model/capture/cut';
import { stripSize } from '#model/capture/label-strip';
import type { GlobalClick, Overlay, PointerPlace, PressMoment } from '#model/capture/records';
import { clamp } from '#model/clamp';
import { intersection, type Point, type Rect } from '#model/geometry';
import { type FrameCopy, pixelBounds } from './frame-pixels';
import { rippleLingerMs } from './ripple-trace';

/** A place in a frame that strips are cut around. */
interface ClickPlace {
  /** In pixels of the frame. */
  readonly center: Point;
  /** Pixels of the frame for each logical pixel. */
  readonly scale: number;
}

/** The surroundings of a click before the pointer came. */
export interface UncoveredStrip {
  readonly place: ClickPlace;
  readonly pixels: Uint8ClampedArray<ArrayBuffer>;
  /** Where the pointer was instead, from the click. */
  readonly pointer: Rect;
}

interface Candidate {
  readonly frame: FrameCopy;
  readonly pointer: Rect;
  /** What is under the pointer at the press. */
  readonly look: Uint8ClampedArray;
}

/** What a pointer of any shape may cover, from its place. All areas are in logical pixels from the click. */
const pointerArea: Rect = { x: -10, y: -10, width: 28, height: 36 };
const strip: Rect = {
  x: -stripSize.width / 2,
  y: -stripSize.height / 2,
  width: stripSize.width,
  height: stripSize.height,
};
/** A frame shows the pointer where it was up to this long before. */
const pointerLagMs = 100;
/** Where most labels are. A ripple there would be read with them. */
const labelArea: Rect = { x: -150, y: -20, width: 300, height: 40 };
/** Frames of a still screen differ by a little. */
const noise = 8;

/**
 * Finds the newest frame in which the pointer was elsewhere. The pointer may be drawn late, so a frame is preferred
 * that looks the same at the click as an earlier one.
 * @param frames oldest first
 */
export function findUncovered(
  frames: readonly FrameCopy[],
  click: GlobalClick,
  { pressedAt, pointerPath = [], overlays }: PressMoment,
): UncoveredStrip | undefined {
  const place = placeOf(click, frames.at(-1));
  if (!place) return undefined;
  const candidates: Candidate[] = [];
  for (const frame of frames.toReversed()) {
    const pointer = pointerIn(frame, pointerPath, place.scale);
    const isUsable =
      frame.capturedAt < pressedAt &&
      !overlays.some((overlay) => showsRipple(frame, overlay, place));
    if (isUsable && pointer && !intersection(pointer, pointerArea))
      candidates.push({ frame, pointer, look: cut(frame, place, pointerArea) });
  }
  const newest =
    candidates.find(({ look }, index) => {
      const earlier = candidates[index + 1];
      return earlier && isSame(look, earlier.look);
    }) ?? candidates[0];
  if (!newest) return undefined;
  // Where the pointer was, the strip shows the press, and there the label may be highlighted.
  const { frame, pointer } =
    candidates
      .slice(candidates.indexOf(newest))
      .find(
        (other) => !intersection(other.pointer, labelArea) && isSame(other.look, newest.look),
      ) ?? newest;
  return { place, pixels: cut(frame, place, strip), pointer };
}

/** Paints over the pointer with what was there at the press, when the pointer was gone. */
export function withoutPointer(
  { pixels, pointer }: UncoveredStrip,
  atPress: Uint8ClampedArray<ArrayBuffer>,
): Uint8ClampedArray<ArrayBuffer> {
  return pixels.map((value, index) => {
    const x = (index % strip.width) + strip.x - pointer.x;
    const y = Math.floor(index / strip.width) + strip.y - pointer.y;
    const isPointer = x >= 0 && x < pointer.width && y >= 0 && y < pointer.height;
    return isPointer ? (atPress[index] ?? 0) : value;
  });
}

/** Makes the label strip. `pressed` is the frame that became the step's picture; it is closed. */
export async function makeLabelStrip(
  uncovered: UncoveredStrip,
  pressed: VideoFrame,
): Promise<Blob> {
  const atPress = await cutPressed(pressed, uncovered.place).finally(() => pressed.close());
  return new Blob([withoutPointer(uncovered, atPress), atPress]);
}

function placeOf(click: GlobalClick, frame: FrameCopy | undefined): ClickPlace | undefined {
  if (!frame) return undefined;
  const { codedWidth: width, codedHeight: height } = frame.init;
  const cutting = cutOf(click, { width, height });
  if (!cutting?.clickPoint) return undefined;
  const { crop, clickPoint } = cutting;
  const center = { x: crop.x + clickPoint.x, y: crop.y + clickPoint.y };
  return { center, scale: click.scaleFactor };
}

/** Reads only the surroundings, since copying a whole frame takes long. */
async function cutPressed(frame: VideoFrame, { center, scale }: ClickPlace) {
  const { format, codedWidth, codedHeight, timestamp } = frame;
  if (!format) throw new Error('The frame has no format.');
  // Chroma planes have half the size.
  const even = (value: number, max: number) => 2 * Math.round(clamp(value, 0, max) / 2);
  const x = even(center.x + strip.x * scale - 2, codedWidth - 2);
  const y = even(center.y + strip.y * scale - 2, codedHeight - 2);
  const width = even(strip.width * scale + 4, codedWidth - x);
  const height = even(strip.height * scale + 4, codedHeight - y);
  const rect = { x, y, width, height };
  const data = new Uint8Array(frame.allocationSize({ rect }));
  const layout = await frame.copyTo(data, { rect });
  const init = { format, codedWidth: width, codedHeight: height, timestamp, layout };
  const part = { data, init, capturedAt: 0 };
  return cut(part, { center: { x: center.x - x, y: center.y - y }, scale }, strip);
}

/** Returns the brightness of an area in logical pixels. The frame's edges repeat outside it. */
function cut({ data, init }: FrameCopy, { center, scale }: ClickPlace, area: Rect) {
  const stride = init.layout[0]?.stride ?? 0;
  const isRgb = init.layout.length === 1;
  const [pixelSize, channel] = isRgb ? [4, 1] : [1, 0];
  const valueAt = (x: number, y: number) =>
    data[
      clamp(y, 0, init.codedHeight - 1) * stride +
        clamp(x, 0, init.codedWidth - 1) * pixelSize +
        channel
    ] ?? 0;
  const samples = Math.max(1, Math.round(scale));
  const pixels = new Uint8ClampedArray(area.width * area.height);
  for (let index = 0; index < pixels.length; index++) {
    const left = Math.floor(center.x + ((index % area.width) + area.x) * scale);
    const top = Math.floor(center.y + (Math.floor(index / area.width) + area.y) * scale);
    let sum = 0;
    for (let dy = 0; dy < samples; dy++)
      for (let dx = 0; dx < samples; dx++) sum += valueAt(left + dx, top + dy);
    const mean = sum / samples ** 2;
    // YUV frames of a screen use only the range from 16 to 235.
    pixels[index] = isRgb ? mean : ((mean - 16) * 255) / 219;
  }
  return pixels;
}

/** Returns the area that the pointer may have covered in a frame; undefined if its way is not known. */
function pointerIn(
  { capturedAt }: FrameCopy,
  path: readonly PointerPlace[],
  scale: number,
): Rect | undefined {
  const start = Math.max(
    0,
    path.findLastIndex(({ at }) => at <= capturedAt - pointerLagMs),
  );
  const places = path.filter(
    ({ at }, index) => index === start || (index > start && at <= capturedAt),
  );
  if (places.length === 0) return undefined;
  const [xs, ys] = [places.map(({ x }) => x / scale), places.map(({ y }) => y / scale)];
  const [left, top] = [Math.floor(Math.min(...xs)), Math.floor(Math.min(...ys))];
  return {
    x: left + pointerArea.x,
    y: top + pointerArea.y,
    width: Math.ceil(Math.max(...xs)) - left + pointerArea.width,
    height: Math.ceil(Math.max(...ys)) - top + pointerArea.height,
  };
}

function showsRipple(frame: FrameCopy, overlay: Overlay, { center, scale }: ClickPlace): boolean {
  const { kind, area, shownAt, goneAt } = overlay;
  const isShown = frame.capturedAt >= shownAt && frame.capturedAt < goneAt + rippleLingerMs;
  if (kind !== 'ripple' || !isShown) return false;
  const { left, top, right, bottom } = pixelBounds(frame, area);
  const [x, y] = [(left - center.x) / scale, (top - center.y) / scale];
  const ripple = { x, y, width: (right - left) / scale, height: (bottom - top) / scale };
  return intersection(ripple, labelArea) !== undefined;
}

function isSame(pixels: Uint8ClampedArray, others: Uint8ClampedArray): boolean {
  return pixels.every((value, index) => Math.abs(value - (others[index] ?? 0)) <= noise);
}
