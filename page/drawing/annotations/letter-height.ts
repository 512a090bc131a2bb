/** Measures the text in a part of a picture, so that a blur can be as strong as its letters are large. */
import { intersection, type Rect, type Size } from '#model/geometry';

/** Four bytes for each pixel, as a canvas returns them. */
export interface Pixels extends Size {
  readonly data: Uint8ClampedArray;
}

/** Text stands on a plain background. In a photo no colour covers as much. */
const MIN_BACKGROUND_SHARE = 0.25;
/**
 * The smallest step between neighbouring pixels that counts as an edge, and its share of the greatest one. Both are low:
 * in an enlarged picture, the edge of a pale letter is spread over several pixels.
 */
const MIN_EDGE = 6;
const MIN_EDGE_SHARE = 0.12;
/** Smaller marks are dots and noise. */
const MIN_HEIGHT = 4;
/** Higher in relation to its width, a mark is the line of a table or the edge of a field. */
const MAX_SLENDERNESS = 12;
/** A horizontal edge that is longer than this, and than half the width, belongs to no letter. */
const MIN_RULE_LENGTH = 48;

/**
 * The height in pixels of the tallest letters in a box, or undefined where it holds nothing like text. One that reaches
 * out of the box counts whole. Icons count as letters: too high a figure makes a blur stronger than it had to be, and
 * too low a one could be read.
 */
export function letterHeight(pixels: Pixels, box: Rect): number | undefined {
  if (backgroundShare(pixels, box) < MIN_BACKGROUND_SHARE) return undefined;
  const heights = marksIn(pixels)
    .filter(({ width, height }) => height >= MIN_HEIGHT && height < MAX_SLENDERNESS * width)
    .filter((mark) => intersection(mark, box))
    .map(({ height }) => height);
  return heights.length ? heights.reduce((most, height) => Math.max(most, height)) : undefined;
}

/** The share of the box's most common colour. Four bits of each channel are compared, for the noise of a JPEG. */
function backgroundShare({ data, width }: Pixels, box: Rect): number {
  const counts = new Uint32Array(1 << 12);
  let most = 0;
  for (let y = box.y; y < box.y + box.height; y++) {
    const end = 4 * (y * width + box.x + box.width);
    for (let at = end - 4 * box.width; at < end; at += 4) {
      const color =
        ((data[at] ?? 0) >> 4) | ((data[at + 1] ?? 0) & 0xf0) | (((data[at + 2] ?? 0) >> 4) << 8);
      most = Math.max(most, (counts[color] = (counts[color] ?? 0) + 1));
    }
  }
  return most / (box.width * box.height);
}

/** The places of all connected edges. Edges are the same for dark text on light and for light on dark. */
function marksIn({ data, width, height }: Pixels): Rect[] {
  const steps = new Uint8Array(width * height);
  const stepTo = (at: number, other: number) =>
    Math.max(
      Math.abs((data[at] ?? 0) - (data[other] ?? 0)),
      Math.abs((data[at + 1] ?? 0) - (data[other + 1] ?? 0)),
      Math.abs((data[at + 2] ?? 0) - (data[other + 2] ?? 0)),
    );
  let greatest = 0;
  for (let y = 0, pixel = 0; y < height; y++) {
    for (let x = 0; x < width; x++, pixel++) {
      const at = 4 * pixel;
      const right = x + 1 < width ? stepTo(at, at + 4) : 0;
      const below = y + 1 < height ? stepTo(at, at + 4 * width) : 0;
      const step = Math.max(right, below);
      steps[pixel] = step;
      if (step > greatest) greatest = step;
    }
  }
  return connect(steps, { width, height }, Math.max(MIN_EDGE, MIN_EDGE_SHARE * greatest));
}

/** Connected edges. One that has met another belongs to it from then on. */
interface Mark {
  left: number;
  right: number;
  top: number;
  bottom: number;
  joined?: Mark;
}

interface Run {
  readonly start: number;
  readonly end: number;
  readonly mark: Mark;
}

/** Connects the pixels with at least this step, row by row. Corners connect too. */
function connect(steps: Uint8Array, { width, height }: Size, threshold: number): Rect[] {
  const ruleLength = Math.max(MIN_RULE_LENGTH, width / 2);
  const marks: Mark[] = [];
  let above: Run[] = [];
  for (let y = 0; y < height; y++) {
    const row: Run[] = [];
    const isEdge = (x: number) => x < width && (steps[y * width + x] ?? 0) >= threshold;
    for (let x = 0, first = 0; x < width; x++) {
      if (!isEdge(x)) continue;
      const start = x;
      while (isEdge(x)) x++;
      if (x - start > ruleLength) continue;
      while ((above[first]?.end ?? Infinity) < start) first++;
      let mark: Mark = { left: start, right: x, top: y, bottom: y };
      let isNew = true;
      for (let at = first; ; at++) {
        const run = above[at];
        if (!run || run.start > x) break;
        mark = join(rootOf(run.mark), mark);
        isNew = false;
      }
      if (isNew) marks.push(mark);
      row.push({ start, end: x, mark });
    }
    above = row;
  }
  return marks
    .filter(({ joined }) => !joined)
    .map(({ left, right, top, bottom }) => ({
      x: left,
      y: top,
      width: right - left,
      height: bottom - top,
    }));
}

function rootOf(mark: Mark): Mark {
  let root = mark;
  while (root.joined) root = root.joined;
  return root;
}

function join(mark: Mark, other: Mark): Mark {
  if (mark === other) return mark;
  mark.left = Math.min(mark.left, other.left);
  mark.right = Math.max(mark.right, other.right);
  mark.top = Math.min(mark.top, other.top);
  mark.bottom = Math.max(mark.bottom, other.bottom);
  other.joined = mark;
  return mark;
}
