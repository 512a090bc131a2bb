/** The frames of a drawn video, on their way from the page to the encoder. Only what changed is sent. */
import type { Rect, Size } from './geometry';

export const VIDEO_SIZE: Size = { width: 1920, height: 1080 };
export const FRAME_RATE = 30;

/** The levels of black and of no colour, with a half for rounding. */
const LUMA_OFFSET = 16.5 * 2 ** 14;
const CHROMA_OFFSET = 128.5 * 2 ** 16;

export interface FrameBatch {
  /** For each frame, the rectangles that differ from the frame before. All their numbers are even. */
  readonly frames: readonly (readonly Rect[])[];
  /** The rectangles' pixels, one after another: planar YUV 4:2:0, BT.709, limited range. */
  readonly pixels: Uint8Array;
}

export function yuvLength({ width, height }: Size): number {
  return width * height * 1.5;
}

/** Whether a rectangle lies in the frame, on the grid of the colour planes. */
export function isValidPatch({ x, y, width, height }: Rect): boolean {
  const isEven = (value: number) => Number.isInteger(value) && value >= 0 && value % 2 === 0;
  const fits = x + width <= VIDEO_SIZE.width && y + height <= VIDEO_SIZE.height;
  return [x, y, width, height].every(isEven) && fits;
}

/** The smallest valid patch that covers the visible part of a rectangle, if there is such a part. */
export function patchAround({ x, y, width, height }: Rect): Rect | undefined {
  const left = Math.max(0, 2 * Math.floor(x / 2));
  const top = Math.max(0, 2 * Math.floor(y / 2));
  const right = Math.min(VIDEO_SIZE.width, 2 * Math.ceil((x + width) / 2));
  const bottom = Math.min(VIDEO_SIZE.height, 2 * Math.ceil((y + height) / 2));
  if (right <= left || bottom <= top) return undefined;
  return { x: left, y: top, width: right - left, height: bottom - top };
}

/** Converts opaque RGBA pixels of an even size. The factors are those of BT.709, times 2^14. */
export function rgbaToYuv(rgba: Uint8ClampedArray, size: Size): Uint8Array {
  const count = size.width * size.height;
  const yuv = new Uint8Array(yuvLength(size));
  for (let pixel = 0; pixel < count; pixel++) {
    const red = rgba[4 * pixel] ?? 0;
    const green = rgba[4 * pixel + 1] ?? 0;
    const blue = rgba[4 * pixel + 2] ?? 0;
    yuv[pixel] = (2991 * red + 10064 * green + 1016 * blue + LUMA_OFFSET) >> 14;
  }
  const stride = 4 * size.width;
  let u = count;
  let v = count * 1.25;
  for (let row = 0; row < size.height; row += 2) {
    for (let at = row * stride; at < (row + 1) * stride; at += 8) {
      const red = sumOfBlock(rgba, at, stride);
      const green = sumOfBlock(rgba, at + 1, stride);
      const blue = sumOfBlock(rgba, at + 2, stride);
      yuv[u++] = (7196 * blue - 1649 * red - 5547 * green + CHROMA_OFFSET) >> 16;
      yuv[v++] = (7196 * red - 6536 * green - 660 * blue + CHROMA_OFFSET) >> 16;
    }
  }
  return yuv;
}

/** One channel of two by two pixels. */
function sumOfBlock(rgba: Uint8ClampedArray, at: number, stride: number): number {
  const upper = (rgba[at] ?? 0) + (rgba[at + 4] ?? 0);
  return upper + (rgba[at + stride] ?? 0) + (rgba[at + stride + 4] ?? 0);
}

/** Copies the pixels of a valid patch into a whole frame. */
export function applyPatch(frame: Uint8Array, patch: Rect, pixels: Uint8Array): void {
  const lumaLength = VIDEO_SIZE.width * VIDEO_SIZE.height;
  const planes = [
    { start: 0, scale: 1 },
    { start: lumaLength, scale: 0.5 },
    { start: lumaLength * 1.25, scale: 0.5 },
  ];
  let source = 0;
  for (const { start, scale } of planes) {
    const rowLength = patch.width * scale;
    for (let row = patch.y * scale; row < (patch.y + patch.height) * scale; row++) {
      const target = start + (row * VIDEO_SIZE.width + patch.x) * scale;
      frame.set(pixels.subarray(source, source + rowLength), target);
      source += rowLength;
    }
  }
}
