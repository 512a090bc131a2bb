/** The two views in a label strip: before the pointer came, and at the press. See `model/capture/label-strip.ts`. */
import { CLICK, type GreyImage, greyImage, STRIP } from './strip';

export interface LabelViews {
  readonly before: GreyImage;
  readonly pressed: GreyImage;
}

interface Columns {
  readonly start: number;
  readonly end: number;
}

/** What is compared around the click, without the pointer. */
const COMPARED = { halfWidth: 90, halfHeight: 12 };
const POINTER = { left: 10, right: 18, top: 10 };
/** On real programs, views of the same content were at least 0.79 alike, those of different content at most 0.68. */
const MIN_LIKENESS = 0.75;
/** In pixels. An edge as tall as this is no letter. */
const MIN_HIGHLIGHT_HEIGHT = 16;
/** A view with less structure than a few letters is empty. */
const MIN_STRUCTURE = 50_000;

/** A text cursor has a stem that reaches above the click. Of arrows and hands, only the lower right does not change. */
const STEM = { top: -7, bottom: -2, halfWidth: 2, minHeight: 4 };
const STEM_SIDES = [-9, -8, -7, -6, 6, 7, 8, 9];
const MAX_CHANGED_SIDES = 12;
const CHANGE = 40;

/** @param labelStrip in Base64 */
export function decodeLabelStrip(labelStrip: string): LabelViews {
  const pixels = Buffer.from(labelStrip, 'base64');
  const size = STRIP.width * STRIP.height;
  if (pixels.length !== 2 * size)
    throw new Error(`A label strip cannot have ${pixels.length} bytes.`);
  return { before: greyImage(pixels.subarray(0, size)), pressed: greyImage(pixels.subarray(size)) };
}

/** Whether both views show the same letters, whatever their colours: what is under the pointer is often highlighted. */
export function showSameContent(views: LabelViews): boolean {
  const all = { start: CLICK.x - COMPARED.halfWidth, end: CLICK.x + COMPARED.halfWidth };
  const whole = compare(views, all);
  if (whole.structure < MIN_STRUCTURE || whole.likeness >= MIN_LIKENESS) return true;
  const highlighted = compare(views, highlightedColumns(views));
  return highlighted.structure >= MIN_STRUCTURE && highlighted.likeness >= MIN_LIKENESS;
}

function compare({ before, pressed }: LabelViews, { start, end }: Columns) {
  let [product, first, second] = [0, 0, 0];
  for (let y = CLICK.y - COMPARED.halfHeight; y < CLICK.y + COMPARED.halfHeight; y++)
    for (let x = start; x < end; x++) {
      const isCovered =
        x > CLICK.x - POINTER.left && x < CLICK.x + POINTER.right && y > CLICK.y - POINTER.top;
      if (isCovered) continue;
      const [one, other] = [slopeAt(before, x, y), slopeAt(pressed, x, y)];
      product += one * other;
      first += one ** 2;
      second += other ** 2;
    }
  const length = Math.sqrt(first * second);
  return { structure: first + second, likeness: length && product / length };
}

/** The compared columns, up to the ends of a highlight. What is beside a menu can change as the pointer moves in it. */
function highlightedColumns({ before, pressed }: LabelViews): Columns {
  const isEnd = (x: number) => {
    let rows = 0;
    for (let y = CLICK.y - COMPARED.halfHeight; y < CLICK.y + COMPARED.halfHeight; y++)
      rows += Number(slopeAt(pressed, x, y) - slopeAt(before, x, y) > CHANGE);
    return rows >= MIN_HIGHLIGHT_HEIGHT;
  };
  let [start, end] = [CLICK.x - POINTER.left, CLICK.x + POINTER.right];
  while (start > CLICK.x - COMPARED.halfWidth && !isEnd(start - 1)) start--;
  while (end < CLICK.x + COMPARED.halfWidth && !isEnd(end)) end++;
  return { start, end };
}

function slopeAt(view: GreyImage, x: number, y: number): number {
  return Math.abs(view(x + 1, y) - view(x - 1, y));
}

/** Whether the pointer was a text cursor, as it is over a text field: the text there is no label. */
export function showsTextCursor({ before, pressed }: LabelViews): boolean {
  const changedRows = (x: number) => {
    let rows = 0;
    for (let y = CLICK.y + STEM.top; y < CLICK.y + STEM.bottom; y++)
      rows += Number(Math.abs(before(x, y) - pressed(x, y)) > CHANGE);
    return rows;
  };
  let stem = 0;
  for (let x = CLICK.x - STEM.halfWidth; x <= CLICK.x + STEM.halfWidth; x++)
    stem = Math.max(stem, changedRows(x));
  // A highlight changes the sides as well.
  const sides = STEM_SIDES.reduce((sum, x) => sum + changedRows(CLICK.x + x), 0);
  return stem >= STEM.minHeight && sides <= MAX_CHANGED_SIDES;
}
