/** Finds the run of text nearest to a click by its upright strokes. The constants were tuned on real programs. */
import type { Rect } from '#model/geometry';
import { CLICK, STRIP, type Strip } from './strip';

/** Differences in brightness between a pixel's left and right neighbours. */
const STROKE_CONTRAST = 40;
const EDGE_CONTRAST = 12;
/** An edge that is taller than any letter is a border. */
const MAX_STROKE_HEIGHT = 28;
/** Relative to the line's height. */
const BORDER = { minHeight: 14, ratio: 2 };
/** A border counts if it passes the click by this much, above and below. */
const BORDER_OVERLAP = 3;

/** Where to look for the text line, tried in turn: pixels to the left and to the right of the click. */
const LINE_SEARCHES = [
  [25, 40],
  [70, 45],
  [130, 45],
] as const;
const LINE = {
  minStrokes: 6,
  peakRadius: 7,
  minShareOfPeak: 0.35,
  minHeight: 5,
  maxHeight: 24,
  maxOffset: 11,
};

/** A label starts just right of the click (a check box), or ends some way left of it (a menu item, a row). */
const LABEL_REACH = { right: 35, left: 110 };
/** A run that lies within these offsets from the click is the pointer itself. */
const POINTER_RUN = { left: 9, right: 15 };
/** Widths and gaps relative to the line's height. */
const RUN = { minWidth: 1.5, maxGap: 0.9 };
const MIN_RUN_GAP = 7;
/** Text that comes this close to the strip's end may be cut off. */
const END_MARGIN = 10;
/** A mnemonic underlines a single letter. */
const UNDERLINE = { minWidth: 18, minShare: 0.75, minReach: 5 };
const BOX = { padding: 2, minHalfHeight: 8, halfHeightRatio: 0.9 };

/** Rows or columns from `start` up to, but without, `end`. */
interface Span {
  start: number;
  end: number;
}

/** Neighbouring rows of a column that get brighter, or darker, from left to right. */
interface Edge extends Span {
  readonly x: number;
}

interface Strokes {
  readonly count: (columns: Span, rows: Span) => number;
  readonly edges: readonly Edge[];
  readonly at: Strip['at'];
  readonly isUnderPointer: Strip['isUnderPointer'];
}

export function locateText(strip: Strip): Rect | undefined {
  const strokes = findStrokes(strip);
  const line = LINE_SEARCHES.map(([left, right]) => findLine(strokes, left, right)).find(Boolean);
  const run = line && findRun(strokes, line);
  if (!line || !run) return undefined;
  const halfHeight = Math.round(Math.max(BOX.minHalfHeight, lengthOf(line) * BOX.halfHeightRatio));
  return {
    x: run.start - BOX.padding,
    y: middleOf(line) - halfHeight,
    width: lengthOf(run) + 2 * BOX.padding,
    height: 2 * halfHeight,
  };
}

function findStrokes({ at, isUnderPointer }: Strip): Strokes {
  const mask = new Uint8Array(STRIP.width * STRIP.height);
  const edges: Edge[] = [];
  for (let x = 1; x < STRIP.width - 1; x++) {
    const rise = (y: number) => at(x + 1, y) - at(x - 1, y);
    // A border keeps its direction; the facing edges of two letters, such as "Up", do not.
    for (const sign of [1, -1])
      for (const edge of rowSpans((y) => sign * rise(y) > EDGE_CONTRAST)) {
        edges.push({ x, ...edge });
        if (lengthOf(edge) >= MAX_STROKE_HEIGHT && !isUnderPointer(x)) continue;
        for (let y = edge.start; y < edge.end; y++)
          mask[y * STRIP.width + x] = Number(Math.abs(rise(y)) > STROKE_CONTRAST);
      }
  }
  const count = (columns: Span, rows: Span) => {
    let sum = 0;
    for (let y = rows.start; y < rows.end; y++)
      for (let x = columns.start; x < columns.end; x++) sum += mask[y * STRIP.width + x] ?? 0;
    return sum;
  };
  return { count, edges, at, isUnderPointer };
}

/** The columns between the nearest borders. No label lies beyond a border. */
function boundsOf({ edges, isUnderPointer }: Strokes, minBorderHeight: number): Span {
  const bounds = { start: 1, end: STRIP.width - 1 };
  for (const edge of edges) {
    const passesClick =
      edge.start < CLICK.y - BORDER_OVERLAP && edge.end > CLICK.y + BORDER_OVERLAP;
    if (lengthOf(edge) < minBorderHeight || !passesClick || isUnderPointer(edge.x)) continue;
    if (edge.x < CLICK.x) bounds.start = Math.max(bounds.start, edge.x + 3);
    else bounds.end = Math.min(bounds.end, edge.x - 2);
  }
  return bounds;
}

/** The rows of the text line nearest to the click, judged by the columns beside the pointer. */
function findLine(strokes: Strokes, left: number, right: number): Span | undefined {
  const { count, isUnderPointer } = strokes;
  const bounds = boundsOf(strokes, MAX_STROKE_HEIGHT);
  const end = Math.min(bounds.end, CLICK.x + right);
  const strokesPerRow = Array.from({ length: STRIP.height }, (_, y) => {
    let sum = 0;
    for (let x = Math.max(bounds.start, CLICK.x - left); x < end; x++)
      if (!isUnderPointer(x)) sum += count(single(x), single(y));
    return sum;
  });
  const nearClick = strokesPerRow.slice(CLICK.y - LINE.peakRadius, CLICK.y + LINE.peakRadius + 1);
  const peak = Math.max(...nearClick);
  if (peak < LINE.minStrokes) return undefined;
  const offset = (line: Span) => Math.abs(middleOf(line) - CLICK.y);
  return rowSpans((y) => (strokesPerRow[y] ?? 0) >= peak * LINE.minShareOfPeak)
    .filter((line) => lengthOf(line) >= LINE.minHeight && lengthOf(line) <= LINE.maxHeight)
    .filter((line) => offset(line) < LINE.maxOffset)
    .toSorted((a, b) => offset(a) - offset(b))[0];
}

/** The columns of the words in a line that are nearest to the click. A wide gap ends them. */
function findRun(strokes: Strokes, line: Span): Span | undefined {
  const { count, isUnderPointer } = strokes;
  const minBorder = Math.max(BORDER.minHeight, lengthOf(line) * BORDER.ratio);
  const bounds = boundsOf(strokes, minBorder);
  const maxGap = Math.max(MIN_RUN_GAP, lengthOf(line) * RUN.maxGap);
  const runs: Span[] = [];
  for (let x = bounds.start; x < bounds.end; x++) {
    if (count(single(x), line) === 0) continue;
    const last = runs.at(-1);
    if (last && x - last.end < maxGap) last.end = x + 1;
    else runs.push(single(x));
  }
  /** 1 is the limit of a label's reach. */
  const distance = ({ start, end }: Span) =>
    Math.max((start - CLICK.x) / LABEL_REACH.right, (CLICK.x - end) / LABEL_REACH.left, 0);
  const [nearest] = runs
    .filter(
      ({ start, end }) =>
        !isUnderPointer(CLICK.x) ||
        start < CLICK.x - POINTER_RUN.left ||
        end > CLICK.x + POINTER_RUN.right,
    )
    .filter((run) => lengthOf(run) > lengthOf(line) * RUN.minWidth && distance(run) <= 1)
    .toSorted((a, b) => distance(a) - distance(b));
  if (!nearest) return undefined;
  const underlined = isUnderPointer(CLICK.x) ? undefined : findUnderlined(strokes, line, nearest);
  const label = underlined ?? nearest;
  const isWhole = label.start >= END_MARGIN && label.end <= STRIP.width - END_MARGIN;
  return isWhole ? label : undefined;
}

/** The part of a run that is underlined at the click, as a link in running text is. */
function findUnderlined({ at }: Strokes, line: Span, run: Span): Span | undefined {
  const height = lengthOf(line);
  const rows = { start: line.end, end: line.end + Math.max(UNDERLINE.minReach, height / 2) };
  const samples: number[] = [];
  for (let x = run.start; x < run.end; x++)
    for (let y = line.start; y < rows.end; y++) samples.push(at(x, y));
  const background = samples.toSorted((a, b) => a - b)[samples.length >> 1] ?? 0;
  for (let y = rows.start; y < rows.end; y++) {
    const isInk = (x: number) => Math.abs(at(x, y) - background) > STROKE_CONTRAST;
    /** The line is interrupted by letters that reach below it. */
    const endOf = (step: number) => {
      let last = CLICK.x;
      for (let x = last; Math.abs(x - last) <= height && x >= run.start && x < run.end; x += step)
        if (isInk(x)) last = x;
      return last;
    };
    const [start, end] = [endOf(-1), endOf(1) + 1];
    const ink = Array.from({ length: end - start }, (_, index) => isInk(start + index));
    const share = ink.filter(Boolean).length / ink.length;
    if (end - start >= UNDERLINE.minWidth && share >= UNDERLINE.minShare) return { start, end };
  }
  return undefined;
}

/** The stretches of consecutive rows that pass a test. */
function rowSpans(test: (y: number) => boolean): Span[] {
  const spans: Span[] = [];
  for (let y = 0; y < STRIP.height; y++) {
    if (!test(y)) continue;
    const last = spans.at(-1);
    if (last?.end === y) last.end++;
    else spans.push(single(y));
  }
  return spans;
}

function single(start: number): Span {
  return { start, end: start + 1 };
}

function lengthOf({ start, end }: Span): number {
  return end - start;
}

function middleOf({ start, end }: Span): number {
  return (start + end - 1) / 2;
}
