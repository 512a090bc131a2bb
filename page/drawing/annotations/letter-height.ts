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
export function letterHeight({ data, width, height }: Pixels, box: Rect): number | undefined {
  const colors = new Int32Array(data.buffer, data.byteOffset, width * height);
  if (backgroundShare(colors, width, box) < MIN_BACKGROUND_SHARE) return undefined;
  const heights = marksIn(colors, { width, height })
    .filter((mark) => mark.height >= MIN_HEIGHT && mark.height < MAX_SLENDERNESS * mark.width)
    .filter((mark) => intersection(mark, box))
    .map((mark) => mark.height);
  return heights.length ? heights.reduce((most, one) => Math.max(most, one)) : undefined;
}

/** The share of the box's most common colour. Four bits of each channel are compared, for the noise of a JPEG. */
function backgroundShare(colors: Int32Array, width: number, box: Rect): number {
  const counts = new Uint32Array(1 << 12);
  for (let y = box.y; y < box.y + box.height; y++) {
    const start = y * width + box.x;
    countColors(colors.subarray(start, start + box.width), counts);
  }
  return Math.max(...counts) / (box.width * box.height);
}

function countColors(row: Int32Array, counts: Uint32Array): void {
  for (let x = 0; x < row.length; x++) {
    const color = row[x] ?? 0;
    const shade = ((color >> 4) & 0xf) | ((color >> 8) & 0xf0) | ((color >> 12) & 0xf00);
    counts[shade] = (counts[shade] ?? 0) + 1;
  }
}

/** The places of all connected edges. Edges are the same for dark text on light and for light on dark. */
function marksIn(colors: Int32Array, { width, height }: Size): Rect[] {
  const steps = new Uint8Array(width * height);
  let greatest = 0;
  for (let y = 0; y < height; y++) {
    const start = y * width;
    const row = colors.subarray(start, start + width);
    const below = y + 1 < height ? colors.subarray(start + width, start + 2 * width) : row;
    greatest = Math.max(greatest, measureSteps(row, below, steps.subarray(start, start + width)));
  }
  const threshold = Math.ceil(Math.max(MIN_EDGE, MIN_EDGE_SHARE * greatest));
  return connect(steps, { width, height }, threshold);
}

/** Writes how much each pixel of a row differs from the next or the one below, and returns the most. */
function measureSteps(row: Int32Array, below: Int32Array, steps: Uint8Array): number {
  let greatest = 0;
  for (let x = 0; x < row.length; x++) {
    const color = row[x] ?? 0;
    const next = row[x + 1] ?? color;
    const lower = below[x] ?? 0;
    // Most of a screenshot is plain.
    if (color === next && color === lower) continue;
    const step = Math.max(difference(color, next), difference(color, lower));
    steps[x] = step;
    if (step > greatest) greatest = step;
  }
  return greatest;
}

/** The difference in the channel where it is greatest. */
function difference(one: number, other: number): number {
  return Math.max(
    Math.abs((one & 0xff) - (other & 0xff)),
    Math.abs(((one >> 8) & 0xff) - ((other >> 8) & 0xff)),
    Math.abs(((one >> 16) & 0xff) - ((other >> 16) & 0xff)),
  );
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
    const bounds = boundsIn(steps.subarray(y * width, (y + 1) * width), threshold);
    const row: Run[] = [];
    let first = 0;
    for (let index = 0; index < bounds.length; index += 2) {
      const start = bounds[index] ?? 0;
      const end = bounds[index + 1] ?? width;
      if (end - start > ruleLength) continue;
      while ((above[first]?.end ?? Infinity) < start) first++;
      let mark = markAt(above, first, end);
      if (!mark) marks.push((mark = { left: start, right: end, top: y, bottom: y }));
      mark.left = Math.min(mark.left, start);
      mark.right = Math.max(mark.right, end);
      mark.bottom = y;
      row.push({ start, end, mark });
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

/** Joins the marks of the runs from the first one to this column. */
function markAt(above: readonly Run[], first: number, end: number): Mark | undefined {
  let mark: Mark | undefined;
  for (let at = first; at < above.length; at++) {
    const run = above[at];
    if (!run || run.start > end) break;
    const root = rootOf(run.mark);
    mark = mark ? join(mark, root) : root;
  }
  return mark;
}

/** Where runs of edges begin and end in a row, in turn. */
function boundsIn(row: Uint8Array, threshold: number): number[] {
  const bounds: number[] = [];
  let isEdge = false;
  for (let x = 0; x < row.length; x++) {
    if ((row[x] ?? 0) >= threshold === isEdge) continue;
    isEdge = !isEdge;
    bounds.push(x);
  }
  return bounds;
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
