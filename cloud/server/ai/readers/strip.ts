/** The grey strip around a click, in which its label is looked for. Coordinates are pixels of that strip. */
import { decode } from 'jpeg-js';
import { stripSize } from '#model/capture/label-strip';
import { clamp } from '#model/clamp';
import type { Point, Rect } from '#model/geometry';

export interface Click {
  /** A JPEG in Base64. */
  readonly image: string;
  /** In pixels of the capture, which may be larger than the JPEG. */
  readonly point: Point;
  readonly capturedWidth: number;
  /** In Base64. */
  readonly labelStrip?: string;
}

/** Returns the brightness of a pixel, from 0 to 255. The edges repeat outside the picture. */
export type GreyImage = (x: number, y: number) => number;

export interface Strip {
  readonly at: GreyImage;
  /** Whether the pointer may cover a column. */
  readonly isUnderPointer: (x: number) => boolean;
}

export const STRIP = stripSize;
export const CLICK = { x: STRIP.width / 2, y: STRIP.height / 2 };

/** The recognizer needs a white margin. */
const MARGIN = 10;
/** A wider capture is taken to come from a scaled display. */
const UNSCALED_WIDTH = 1920;
/** How far the mouse pointer reaches to either side of its tip. */
const POINTER = { left: 6, right: 13 };
/** Pixels that differ more than this from the background are ink. */
const INK_CONTRAST = 30;
const WHITE = 255;

function isUnderPointer(x: number): boolean {
  return x >= CLICK.x - POINTER.left && x <= CLICK.x + POINTER.right;
}

/** Returns undefined if the click is outside the picture. Throws if that is no JPEG. */
export function cutStrip({ image, point, capturedWidth }: Click): Strip | undefined {
  const { data, width, height } = decode(Buffer.from(image, 'base64'), { useTArray: true });
  const scale = width / capturedWidth;
  const center = { x: point.x * scale, y: point.y * scale };
  const isInside = center.x >= 0 && center.x <= width && center.y >= 0 && center.y <= height;
  if (!isInside) return undefined;

  const screenshot: GreyImage = (x, y) => {
    const at = 4 * (clamp(y, 0, height - 1) * width + clamp(x, 0, width - 1));
    return 0.299 * (data[at] ?? 0) + 0.587 * (data[at + 1] ?? 0) + 0.114 * (data[at + 2] ?? 0);
  };
  const step = width / Math.min(capturedWidth, UNSCALED_WIDTH);
  const pixels = new Float32Array(STRIP.width * STRIP.height).map((_, index) => {
    const x = center.x + ((index % STRIP.width) - CLICK.x) * step;
    const y = center.y + (Math.floor(index / STRIP.width) - CLICK.y) * step;
    return sampleBicubic(screenshot, x, y);
  });
  return { at: greyImage(pixels), isUnderPointer };
}

export function greyImage(pixels: ArrayLike<number>): GreyImage {
  return (x, y) =>
    pixels[clamp(y, 0, STRIP.height - 1) * STRIP.width + clamp(x, 0, STRIP.width - 1)] ?? 0;
}

export interface TextLineImage {
  /** A PGM file, black on white. */
  readonly file: Buffer;
  readonly clickX: number;
  /** Without the margin. */
  readonly lineHeight: number;
  /** The first row with ink in some columns. */
  readonly topOf: (columns: Columns) => number;
  /** The columns without ink. */
  readonly gaps: readonly Columns[];
  /** Whether the pointer may cover some of the columns. */
  readonly isUnderPointer: (columns: Columns) => boolean;
}

interface Columns {
  readonly x0: number;
  readonly x1: number;
}

export interface Rendering {
  readonly zoom: number;
  readonly erasePointer?: boolean;
}

/** Renders a box of the strip for the recognizer, whatever the colours of its text. */
export function renderTextLine(
  strip: Strip,
  box: Rect,
  { zoom, erasePointer = false }: Rendering,
): TextLineImage {
  const width = box.width * zoom;
  const height = box.height * zoom;
  const xOf = (index: number) => box.x + (index % width) / zoom;
  const yOf = (index: number) => box.y + Math.floor(index / width) / zoom;
  const centerOffset = (zoom - 1) / (2 * zoom);
  const pixels = new Float32Array(width * height).map((_, index) =>
    sampleBicubic(strip.at, xOf(index) - centerOffset, yOf(index) - centerOffset),
  );
  const besidePointer = pixels.filter((_, index) => !strip.isUnderPointer(xOf(index)));
  const { background, contrast } = measureInk(pixels, besidePointer);

  const stride = width + 2 * MARGIN;
  const rows = height + 2 * MARGIN;
  const page = Buffer.alloc(stride * rows, WHITE);
  pixels.forEach((value, index) => {
    if (erasePointer && isInArrow(xOf(index) - CLICK.x, yOf(index) - CLICK.y)) return;
    const at = (Math.floor(index / width) + MARGIN) * stride + (index % width) + MARGIN;
    page[at] = WHITE * (1 - clamp((value - background) / contrast, 0, 1));
  });
  const topOf = ({ x0, x1 }: Columns) => {
    const row = Array.from({ length: rows }, (_, y) => y).find((y) =>
      page.subarray(y * stride + x0, y * stride + x1).some((value) => value < WHITE / 2),
    );
    return row ?? rows;
  };
  const gaps: Columns[] = [];
  let start = 0;
  for (let x = 0; x <= stride; x++) {
    const isBlank = x < stride && topOf({ x0: x, x1: x + 1 }) === rows;
    if (isBlank) continue;
    if (x > start) gaps.push({ x0: start, x1: x });
    start = x + 1;
  }
  return {
    file: Buffer.concat([Buffer.from(`P5\n${stride} ${rows}\n${WHITE}\n`), page]),
    clickX: (CLICK.x - box.x) * zoom + MARGIN,
    lineHeight: height,
    isUnderPointer({ x0, x1 }) {
      const columns = Array.from({ length: x1 - x0 }, (_, offset) => x0 + offset - MARGIN);
      return columns.some((column) => strip.isUnderPointer(box.x + column / zoom));
    },
    topOf,
    gaps,
  };
}

/** `contrast` is negative for dark text. The pointer has both colours, so it must not decide which is the ink. */
function measureInk(pixels: Float32Array, besidePointer: Float32Array) {
  const sorted = pixels.toSorted();
  const quantile = (share: number) => sorted[Math.floor(share * sorted.length)] ?? 0;
  const background = quantile(0.5);
  const lighter = besidePointer.filter((value) => value > background + INK_CONTRAST).length;
  const darker = besidePointer.filter((value) => value < background - INK_CONTRAST).length;
  const ink = quantile(lighter > darker ? 0.98 : 0.02);
  return { background, contrast: ink - background || 1 };
}

/** Whether an offset from the pointer's tip lies in the usual arrow. */
function isInArrow(dx: number, dy: number): boolean {
  return dy >= 0 && dx >= -1 && dx <= dy + 1 && dx < POINTER.right;
}

function sampleBicubic(image: GreyImage, x: number, y: number): number {
  const left = Math.floor(x) - 1;
  const top = Math.floor(y) - 1;
  let sum = 0;
  for (let row = top; row < top + 4; row++)
    for (let column = left; column < left + 4; column++)
      sum += catmullRom(x - column) * catmullRom(y - row) * image(column, row);
  return clamp(sum, 0, WHITE);
}

function catmullRom(offset: number): number {
  const t = Math.abs(offset);
  return t < 1 ? (1.5 * t - 2.5) * t * t + 1 : ((2.5 - t / 2) * t - 4) * t + 2;
}
