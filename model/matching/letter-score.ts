import type { Point } from '../geometry';
import { getRegionStats, type GrayImage } from './gray-image';
import { matchTemplate, type Match } from './match-template';

/** The lines above and below may reach into the picture of a text, but not into this share of its height. */
const TEXT_BAND = 0.4;
/** About a letter. */
const PART_WIDTH = 8;
/** With less, the letters are others. */
const MIN_LETTER_SCORE = 0.75;
/** Of 256 levels. The same text differs by up to 5 in pictures that were stored as JPEG. */
const MAX_NOISE = 8;

/**
 * Compares the middle of a text with a window of an image, a letter at a time, and returns the lowest score: one other
 * digit changes the score of the whole by little. Each score is a correlation, but with the mean and deviation of the
 * whole, since a part can be flat.
 */
export function leastLetterScore(
  text: GrayImage,
  image: GrayImage,
  at: Point,
  band = bandOf(text),
): number {
  const { width, height } = text;
  const stats = getRegionStats(text, { x: 0, y: 0, width, height });
  const otherStats = getRegionStats(image, { x: at.x, y: at.y, width, height });
  const partWidth = Math.min(PART_WIDTH, width);
  const { top, rows } = band;
  let least = 1;
  for (let left = 0; left + partWidth <= width; left += PART_WIDTH / 2) {
    let squares = 0;
    for (let y = top; y < top + rows; y++) {
      for (let x = left; x < left + partWidth; x++) {
        const value = text.values[y * width + x] ?? 0;
        const other = image.values[(at.y + y) * image.width + at.x + x] ?? 0;
        const difference =
          (value - stats.mean) / stats.deviation - (other - otherStats.mean) / otherStats.deviation;
        squares += difference ** 2;
      }
    }
    least = Math.min(least, 1 - squares / (2 * partWidth * rows));
  }
  return least;
}

function bandOf({ height }: GrayImage) {
  const rows = Math.ceil(height * TEXT_BAND);
  return { top: Math.floor((height - rows) / 2), rows };
}

/** Whether a window shows the text, and the same around it. */
export function isSameRegion({ width, values }: GrayImage, image: GrayImage, at: Point): boolean {
  const start = at.y * image.width + at.x;
  return values.every((value, index) => {
    const other = image.values[start + Math.floor(index / width) * image.width + (index % width)];
    return Math.abs(value - (other ?? 0)) <= MAX_NOISE;
  });
}

/**
 * Returns a search for the letters in the middle of a text, whatever frame, underline or background they have in an
 * image. The score is that of the letter that differs most, or -1 if it is another.
 */
export function letterMatcher(text: GrayImage): (image: GrayImage) => Match {
  const { width, height } = text;
  const { top, rows } = bandOf(text);
  const partWidth = Math.min(PART_WIDTH, width);
  const column = new Float32Array(height);
  /** Leaves out what is the same all the way down: the side of a frame, and the background. */
  const columnSquares = (x: number, image?: GrayImage, at: Point = { x: 0, y: 0 }): number => {
    for (let y = 0; y < height; y++) {
      const other = image?.values[(at.y + y) * image.width + at.x + x] ?? 0;
      column[y] = (text.values[y * width + x] ?? 0) - other;
    }
    const median = column.toSorted()[height >> 1] ?? 0;
    let squares = 0;
    for (let y = top; y < top + rows; y++) squares += ((column[y] ?? 0) - median) ** 2;
    return squares;
  };
  let ink = 0;
  for (let x = 0; x < width; x++) ink += columnSquares(x) / width;

  return (image) => {
    const around = rowsOf(image, top, image.height - height + rows);
    const at = matchTemplate(rowsOf(text, top, rows), around, { scales: [1] });
    const squares: number[] = [];
    let score = at.score < 0 || !ink ? -1 : 1;
    for (let x = 0; x < width && score >= MIN_LETTER_SCORE; x++) {
      squares.push(columnSquares(x, image, at));
      if (squares.length < partWidth) continue;
      const difference = squares.slice(-partWidth).reduce((sum, value) => sum + value, 0);
      score = Math.min(score, 1 - difference / (2 * partWidth * ink));
    }
    return { ...at, score: score >= MIN_LETTER_SCORE ? score : -1 };
  };
}

function rowsOf({ width, values }: GrayImage, top: number, height: number): GrayImage {
  return { width, height, values: values.subarray(top * width, (top + height) * width) };
}
