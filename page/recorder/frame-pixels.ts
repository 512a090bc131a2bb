import type { Rect } from '#model/geometry';

/** The pixels of one video frame, with its planes tightly packed. */
export interface FrameCopy {
  readonly data: Uint8Array<ArrayBuffer>;
  readonly init: VideoFrameBufferInit & { readonly layout: PlaneLayout[] };
  /** As `performance.now()` tells it. */
  readonly capturedAt: number;
}

/** An area, in fractions of the frame, and the frame to take it from. */
export interface Patch {
  readonly area: Rect;
  readonly source: FrameCopy;
}

/** Frames of a still screen differ by this much brightness. */
const noise = 2;
/** Pixels between two samples. */
const sampleStep = 4;
/** How far an edge may be from its computed position, in pixels: scaled displays round window bounds. */
const edgeTolerance = 3;
/** An area has an outline when this share of its perimeter is an edge. */
const outlineShare = 0.7;
/** How far from an area its surroundings are sampled, in pixels. */
const closeDistance = 5;
const minShadedBrightness = 30;
/** A window has a shadow when this share of its surroundings is darker. */
const shadowShare = 0.7;
/** The side of the squares in which details are looked for, in pixels. */
const detailSize = 16;
const detailContrast = 20;
/** Patches are cut at multiples of this many bytes, so that no pixel or chroma pair is split. */
const alignment = 4;

/** Returns brightness samples of an area. */
export function sampleArea(frame: FrameCopy, area: Rect): number[] {
  const { left, top, right, bottom } = pixelBounds(frame, area);
  const samples: number[] = [];
  for (let y = top + edgeTolerance; y < bottom - edgeTolerance; y += sampleStep)
    for (let x = left + edgeTolerance; x < right - edgeTolerance; x += sampleStep)
      samples.push(brightnessAt(frame, x, y));
  return samples;
}

/** Returns brightness samples of the outermost pixels of an area, or of those at a distance around it. */
export function sampleBorder(frame: FrameCopy, area: Rect, distance = 0): number[] {
  const { left, top, right, bottom } = pixelBounds(frame, area);
  const { codedWidth, codedHeight } = frame.init;
  const samples: number[] = [];
  const sample = (x: number, y: number) => {
    if (x >= 0 && y >= 0 && x < codedWidth && y < codedHeight)
      samples.push(brightnessAt(frame, x, y));
  };
  for (let x = left; x < right; x += sampleStep)
    for (const y of [top - distance, bottom - 1 + distance]) sample(x, y);
  for (let y = top; y < bottom; y += sampleStep)
    for (const x of [left - distance, right - 1 + distance]) sample(x, y);
  return samples;
}

/** Returns brightness samples of what is close around an area. */
export const sampleSurroundings = (frame: FrameCopy, area: Rect) =>
  sampleBorder(frame, area, closeDistance);

/** Returns the share of samples, 0 to 1, that are equal in both lists. */
export function similarity(samples: readonly number[], others: readonly number[]): number {
  return shareOf(samples, (value, index) => isNear(value, others[index]));
}

/** Returns the share of samples, 0 to 1, that have the median brightness. */
export function uniformity(samples: readonly number[]): number {
  const median = Uint8Array.from(samples).toSorted()[samples.length >> 1];
  return shareOf(samples, (value) => isNear(value, median));
}

/**
 * Whether some detail of an area, such as a letter or a corner, is still where it was in an earlier frame. A mere line
 * is none: there can be another one in the same place.
 */
export function keepsDetail(frame: FrameCopy, earlier: FrameCopy, area: Rect): boolean {
  const { left, top, right, bottom } = pixelBounds(frame, area);
  for (let y = top + edgeTolerance; y + detailSize < bottom; y += detailSize)
    for (let x = left + edgeTolerance; x + detailSize < right; x += detailSize)
      if (isSameDetail(frame, earlier, x, y)) return true;
  return false;
}

function isSameDetail(frame: FrameCopy, earlier: FrameCopy, left: number, top: number): boolean {
  let [across, down] = [0, 0];
  for (let y = top; y < top + detailSize; y++)
    for (let x = left; x < left + detailSize; x++) {
      const value = brightnessAt(frame, x, y);
      if (!isNear(value, brightnessAt(earlier, x, y))) return false;
      across = Math.max(across, Math.abs(value - brightnessAt(frame, x + 1, y)));
      down = Math.max(down, Math.abs(value - brightnessAt(frame, x, y + 1)));
    }
  return Math.min(across, down) >= detailContrast;
}

/** Whether an area stands out from its surroundings as a rectangle. */
export function hasOutline(frame: FrameCopy, area: Rect): boolean {
  const { left, top, right, bottom } = pixelBounds(frame, area);
  const { codedWidth, codedHeight } = frame.init;
  const isInside = (position: number, size: number) =>
    position >= edgeTolerance && position < size - edgeTolerance;
  const edges: boolean[] = [];
  for (const y of [top, bottom].filter((row) => isInside(row, codedHeight)))
    for (let x = left; x < right; x += sampleStep)
      edges.push(isEdge((offset) => brightnessAt(frame, x, y + offset)));
  for (const x of [left, right].filter((column) => isInside(column, codedWidth)))
    for (let y = top; y < bottom; y += sampleStep)
      edges.push(isEdge((offset) => brightnessAt(frame, x + offset, y)));
  return shareOf(edges, Boolean) >= outlineShare;
}

/** Whether a frame is darker around an area than the later frame, in which the area's window has gone. */
export function hasShadow(frame: FrameCopy, later: FrameCopy, area: Rect): boolean {
  const before = sampleSurroundings(frame, area);
  const isShaded = sampleSurroundings(later, area)
    .map((brightness, index) => ({ brightness, loss: brightness - (before[index] ?? 0) }))
    // On black, a shadow cannot be seen.
    .filter(({ brightness }) => brightness >= minShadedBrightness)
    .map(({ loss }) => loss > noise);
  return isShaded.length > 0 && shareOf(isShaded, Boolean) >= shadowShare;
}

/** Fills `data` with a frame and applies the patches in order. Their sources must have the same layout. */
export function applyPatches(frame: FrameCopy, patches: readonly Patch[], data: Uint8Array): void {
  data.set(frame.data);
  const { layout } = frame.init;
  for (const [index, { offset, stride }] of layout.entries()) {
    const rows = ((layout[index + 1]?.offset ?? data.length) - offset) / stride;
    for (const { area, source } of patches) {
      const [left, right] = span(area.x, area.width, stride, alignment);
      const [top, bottom] = span(area.y, area.height, rows, 1);
      for (let row = top; row < bottom; row++) {
        const start = offset + row * stride;
        data.set(source.data.subarray(start + left, start + right), start + left);
      }
    }
  }
}

export function haveSameLayout({ init }: FrameCopy, { init: other }: FrameCopy): boolean {
  return (
    init.format === other.format &&
    init.codedWidth === other.codedWidth &&
    init.codedHeight === other.codedHeight
  );
}

/** Whether two frames have the same pixels. It takes less than a millisecond at 1920x1080. */
export function haveSamePixels(frame: FrameCopy, other: FrameCopy): boolean {
  if (!haveSameLayout(frame, other) || frame.data.length !== other.data.length) return false;
  // Up to three bytes are left over, which are part of one pixel.
  const words = ({ data }: FrameCopy) => new Int32Array(data.buffer, 0, data.length >> 2);
  const [pixels, others] = [words(frame), words(other)];
  // A callback for each word would take ten times as long.
  for (let index = 0; index < pixels.length; index++)
    if (pixels[index] !== others[index]) return false;
  return true;
}

/** Scales a range of fractions to `size` and widens it to the next multiples of `unit`. */
function span(start: number, length: number, size: number, unit: number): [number, number] {
  const first = Math.floor((start * size - 1) / unit) * unit;
  const last = Math.ceil(((start + length) * size + 1) / unit) * unit;
  return [Math.max(0, first), Math.min(size, last)];
}

export function pixelBounds({ init }: FrameCopy, { x, y, width, height }: Rect) {
  return {
    left: Math.round(x * init.codedWidth),
    top: Math.round(y * init.codedHeight),
    right: Math.round((x + width) * init.codedWidth),
    bottom: Math.round((y + height) * init.codedHeight),
  };
}

/** Reads the luma plane of a YUV frame, or the green channel of an RGB frame. */
function brightnessAt({ data, init }: FrameCopy, x: number, y: number): number {
  const stride = init.layout[0]?.stride ?? 0;
  const isRgb = init.layout.length === 1;
  return data[y * stride + (isRgb ? x * 4 + 1 : x)] ?? 0;
}

function isEdge(brightnessAcross: (offset: number) => number): boolean {
  const first = brightnessAcross(-edgeTolerance);
  for (let offset = 1 - edgeTolerance; offset <= edgeTolerance; offset++)
    if (!isNear(first, brightnessAcross(offset))) return true;
  return false;
}

const isNear = (value: number, other = 0) => Math.abs(value - other) <= noise;

function shareOf<T>(values: readonly T[], matches: (value: T, index: number) => boolean): number {
  return values.length ? values.filter(matches).length / values.length : 1;
}
