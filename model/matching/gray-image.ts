/*
 * Turns RGBA pixels into a brightness array, resizes such an image, and measures the mean and
 * spread of a rectangle in it. The functions share no state, and each image they return has a
 * newly allocated array. They all find a pixel at `row * width + column`, so `values` must match
 * the stated size.
 */
import type { Rect, Size } from '../geometry';

/** One brightness for each pixel, row by row. */
export interface GrayImage extends Size {
  readonly values: Float32Array;
}

export interface RegionStats {
  readonly mean: number;
  /** Of the population. NaN if rounding has made the variance negative. */
  readonly deviation: number;
}

const RGBA_BYTES = 4;
/** The luma weights of ITU-R BT.601. */
const LUMA = { red: 0.299, green: 0.587, blue: 0.114 };

/** Alpha is ignored. */
export function toGrayscale(pixels: Size & { readonly data: Uint8ClampedArray }): GrayImage {
  const { width, height, data } = pixels;
  const values = new Float32Array(width * height);
  for (let pixel = 0; pixel < values.length; pixel++) {
    const at = pixel * RGBA_BYTES;
    values[pixel] =
      LUMA.red * (data[at] ?? 0) +
      LUMA.green * (data[at + 1] ?? 0) +
      LUMA.blue * (data[at + 2] ?? 0);
  }
  return { width, height, values };
}

export function resizeGrayscaleBilinear(source: GrayImage, { width, height }: Size): GrayImage {
  const values = new Float32Array(width * height);
  // From 5 columns to 4 the step is 4 / 4 = 1, which samples columns 0 to 3.
  const stepX = (source.width - 1) / width;
  const stepY = (source.height - 1) / height;
  for (let row = 0; row < height; row++) {
    for (let column = 0; column < width; column++)
      values[row * width + column] = interpolate(source, column * stepX, row * stepY);
  }
  return { width, height, values };
}

function interpolate({ width, height, values }: GrayImage, x: number, y: number): number {
  const valueAt = (column: number, row: number) => values[row * width + column] ?? 0;
  const left = Math.floor(x);
  const top = Math.floor(y);
  // Without this, `left + 1` in the last column would read the first pixel of the next row. A
  // source one pixel wide or high also ends here, unmixed.
  if (left >= width - 1 || top >= height - 1) return valueAt(left, top);
  const inRow = (row: number) => mix(valueAt(left, row), valueAt(left + 1, row), x - left);
  return mix(inRow(top), inRow(top + 1), y - top);
}

function mix(from: number, to: number, fraction: number): number {
  return from + (to - from) * fraction;
}

/**
 * The rectangle needs whole coordinates within the image: a column past the right edge would count
 * pixels of the next row.
 */
export function getRegionStats(image: GrayImage, { x, y, width, height }: Rect): RegionStats {
  const count = width * height;
  if (!count) return { mean: 0, deviation: 0 };
  let sum = 0;
  let squares = 0;
  for (let row = y; row < y + height; row++) {
    const start = row * image.width + x;
    for (let at = start; at < start + width; at++) {
      const value = image.values[at] ?? 0;
      sum += value;
      squares += value * value;
    }
  }
  const mean = sum / count;
  // The mean of the squares less the square of the mean: 2 and 4 give 10 - 9 = 1.
  return { mean, deviation: Math.sqrt(squares / count - mean * mean) };
}
