/** The sum of products of a kernel and a window of an image, computed directly or by FFT. */
import FFT from 'fft.js';
import type { Size } from '../geometry';
import type { GrayImage } from './gray-image';

export interface Kernel extends Size {
  readonly values: Float64Array;
}

/** Takes the window's top left corner. The window must lie within the image. */
export type Correlation = (x: number, y: number) => number;

export function directCorrelation(image: GrayImage, kernel: Kernel): Correlation {
  const { width, height, values } = kernel;
  return (x, y) => {
    let sum = 0;
    for (let row = 0; row < height; row++) {
      const start = (y + row) * image.width + x;
      for (let column = 0; column < width; column++)
        sum += (values[row * width + column] ?? 0) * (image.values[start + column] ?? 0);
    }
    return sum;
  };
}

/**
 * Correlates by transforming rows only: all windows with the same top cost one inverse transform, and rows that a
 * search skips cost nothing. The image is transformed once for any number of kernels.
 */
export class RowSpectra {
  readonly #fft: FFT;
  readonly #rows: readonly Float64Array[];

  constructor(image: GrayImage) {
    // No padding is needed: a window within the image never wraps around.
    this.#fft = new FFT(2 ** Math.ceil(Math.log2(image.width)));
    this.#rows = this.#transformRows(image);
  }

  /** Fast as long as it is asked row by row. */
  correlationWith(kernel: Kernel): Correlation {
    const fft = this.#fft;
    const kernelRows = this.#transformRows(kernel);
    const spectrum = new Float64Array(2 * fft.size);
    const sums = new Float64Array(2 * fft.size);
    let cachedY: number | undefined;
    return (x, y) => {
      if (y !== cachedY) {
        spectrum.fill(0);
        for (const [offset, kernelRow] of kernelRows.entries()) {
          const imageRow = this.#rows[y + offset];
          if (imageRow) addConjugateProduct(spectrum, imageRow, kernelRow);
        }
        fft.completeSpectrum(spectrum);
        fft.inverseTransform(sums, spectrum);
        cachedY = y;
      }
      return sums[2 * x] ?? 0;
    };
  }

  /** Real and imaginary parts alternate. The upper half of a real row's spectrum mirrors the lower, and is left out. */
  #transformRows({ width, height, values }: GrayImage | Kernel): Float64Array[] {
    const { size } = this.#fft;
    const padded = new Float64Array(size);
    const spectrum = new Float64Array(2 * size);
    return Array.from({ length: height }, (_, row) => {
      padded.set(values.subarray(row * width, (row + 1) * width));
      this.#fft.realTransform(spectrum, padded);
      return spectrum.slice(0, size + 2);
    });
  }
}

function addConjugateProduct(sum: Float64Array, a: Float64Array, b: Float64Array): void {
  for (let at = 0; at < a.length; at += 2) {
    const aReal = a[at] ?? 0;
    const aImaginary = a[at + 1] ?? 0;
    const bReal = b[at] ?? 0;
    const bImaginary = b[at + 1] ?? 0;
    sum[at] = (sum[at] ?? 0) + aReal * bReal + aImaginary * bImaginary;
    sum[at + 1] = (sum[at + 1] ?? 0) + aImaginary * bReal - aReal * bImaginary;
  }
}
