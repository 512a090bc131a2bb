import type { GrayImage } from './gray-image';

/** Taken off every value, which keeps the totals small and so their rounding errors too. */
const MID_GRAY = 128;

/** Summed-area tables of an image, from which the spread of any window takes eight look-ups. */
export class RunningTotals {
  readonly #stride: number;
  readonly #sums: Float64Array;
  readonly #squares: Float64Array;

  constructor({ width, height, values }: GrayImage) {
    const stride = width + 1;
    const sums = new Float64Array(stride * (height + 1));
    const squares = new Float64Array(sums.length);
    for (let y = 0; y < height; y++) {
      let rowSum = 0;
      let rowSquares = 0;
      for (let x = 0; x < width; x++) {
        const value = (values[y * width + x] ?? 0) - MID_GRAY;
        rowSum += value;
        rowSquares += value * value;
        const above = y * stride + x + 1;
        sums[above + stride] = (sums[above] ?? 0) + rowSum;
        squares[above + stride] = (squares[above] ?? 0) + rowSquares;
      }
    }
    this.#stride = stride;
    this.#sums = sums;
    this.#squares = squares;
  }

  /** The sum of the squared differences between a window's values and their mean. */
  spread(x: number, y: number, width: number, height: number): number {
    const top = y * this.#stride + x;
    const bottom = top + height * this.#stride;
    const sum = totalOf(this.#sums, top, bottom, width);
    return totalOf(this.#squares, top, bottom, width) - (sum * sum) / (width * height);
  }
}

function totalOf(table: Float64Array, top: number, bottom: number, width: number): number {
  const inRow = (start: number) => (table[start + width] ?? 0) - (table[start] ?? 0);
  return inRow(bottom) - inRow(top);
}
