/** Removes what is no letter, but would be read as one or change one. */
import type { Rect } from '#model/geometry';
import type { GreyImage } from './strip';

/** Differences in brightness: at the side of a stroke, from the background, and along a drawn line. */
const STROKE_CONTRAST = 40;
const INK_CONTRAST = 20;
const NOISE = 6;
/** Of the strokes in the fullest row. Below the letters, only a few reach further down. */
const MIN_STROKES = 0.4;
/** In pixels. The narrowest letter with a line under it is an "i". */
const MIN_LINE_LENGTH = 3;
const MAX_THICKNESS = 2;
/** How far below the letters the line can be, as a share of their height. */
const MAX_LINE_OFFSET = 0.4;
/** As a share of the box's height. */
const MAX_BAR_HEIGHT = 0.25;
/** As a share of its row. The parts of letters above and below the others have less, a solid line has more. */
const DOTTED_LINE = { minInk: 0.4, maxInk: 0.9 };

/**
 * Removes the line under a menu entry's key, which turns "O" into "Q", and the rest of an icon that the box cuts off.
 * @param box around one line of text
 */
export function lettersOnly(at: GreyImage, box: Rect): GreyImage {
  const [left, top] = [Math.floor(box.x), Math.floor(box.y)];
  const columns = Array.from({ length: box.width }, (_, index) => left + index);
  const rows = Array.from({ length: box.height + 1 }, (_, index) => top + index);
  const brightness = rows.flatMap((y) => columns.map((x) => at(x, y))).toSorted((a, b) => a - b);
  const background = brightness[brightness.length >> 1] ?? 0;
  const removed = new Set<string>();
  const isInk = (x: number, y: number) =>
    !removed.has(`${x} ${y}`) && Math.abs(at(x, y) - background) > INK_CONTRAST;

  const strokes = rows.map(
    (y) => columns.filter((x) => Math.abs(at(x + 1, y) - at(x, y)) > STROKE_CONTRAST).length,
  );
  const hasLetters = (count: number) => count >= Math.max(...strokes) * MIN_STROKES;
  const last = strokes.findLastIndex(hasLetters);
  const baseline = top + last;
  const reach = Math.ceil((last + 1 - strokes.findIndex(hasLetters)) * MAX_LINE_OFFSET);

  /** The stem of a "p" is longer than a line is thick, the hook of a "g" hangs on it, and an underscore is on its own. */
  const isUnderLetter = (line: readonly number[], y: number) =>
    line.some((x) => isInk(x, baseline)) &&
    !line.some((x) => isInk(x, y + MAX_THICKNESS)) &&
    line
      .flatMap((x) => [x - 1, x, x + 1])
      .every((x) => rows.every((row) => row <= baseline || row >= y || !isInk(x, row)));
  for (let y = baseline + 1; y <= baseline + reach; y++) {
    let line: number[] = [];
    for (const x of [...columns, Infinity]) {
      const isContinued = isInk(x, y) && Math.abs(at(x, y) - at(line[0] ?? x, y)) <= NOISE;
      if (isContinued) {
        line.push(x);
        continue;
      }
      if (line.length >= MIN_LINE_LENGTH && isUnderLetter(line, y))
        for (const column of line) removed.add(`${column} ${y}`);
      line = isInk(x, y) ? [x] : [];
    }
  }

  const isDottedLine = (y: number) => {
    const share = columns.filter((x) => isInk(x, y)).length / columns.length;
    return share >= DOTTED_LINE.minInk && share < DOTTED_LINE.maxInk;
  };
  const margin = Math.floor(rows.length / 4);
  // In a high row, the box holds only the dots of the frame's edge.
  const changesAtEdge = rows.filter((y) => isInk(left, y) !== isInk(left, y + 1)).length;
  const hasDottedFrame =
    changesAtEdge > rows.length / 2 ||
    [...rows.slice(0, margin), ...rows.slice(-margin)].some(isDottedLine);
  // The box leaves a margin beside letters. Only the bar of a "T" can reach into it, and the edge of a dotted frame,
  // which is thinner than an icon.
  const margins = hasDottedFrame ? [left - 1, left] : [left];
  const isInMargin = (y: number) => margins.every((x) => isInk(x, y));
  const isCutOff = rows.filter(isInMargin).length > rows.length * MAX_BAR_HEIGHT;
  const iconEnd = (isCutOff && columns.find((x) => !rows.some((y) => isInk(x, y)))) || left;
  return (x, y) => (x < iconEnd || removed.has(`${x} ${y}`) ? background : at(x, y));
}
