import type { Point } from '../geometry';
import { getRegionStats, type GrayImage } from './gray-image';

/** The lines above and below may reach into the picture of a text, but not into this share of its height. */
const TEXT_BAND = 0.4;
/** About a letter. */
const PART_WIDTH = 8;

/**
 * Compares the middle of a text with a window of an image, a letter at a time, and returns the lowest score: one other
 * digit changes the score of the whole by little. Each score is a correlation, but with the mean and deviation of the
 * whole, since a part can be flat.
 */
export function leastLetterScore(text: GrayImage, image: GrayImage, at: Point): number {
  const { width, height } = text;
  const stats = getRegionStats(text, { x: 0, y: 0, width, height });
  const otherStats = getRegionStats(image, { x: at.x, y: at.y, width, height });
  const partWidth = Math.min(PART_WIDTH, width);
  const rows = Math.ceil(height * TEXT_BAND);
  const top = Math.floor((height - rows) / 2);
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
