import { shallow } from 'zustand/shallow';
import { BLOCKS } from '#page/ui/text/code-lines';
import type { EditingArea } from '../editing-area';

/**
 * The ends of a range as numbers of caret places before them: one before each letter and picture, and one at the end of
 * each line, whether a block or a line break ends it. They stay the same when lines get another kind of block.
 */
export interface Places {
  readonly start: number;
  readonly end: number;
}

/** A text, a picture or a line break, with the first and the last caret place at it. */
interface Piece extends Places {
  readonly node: ChildNode;
}

/**
 * Changes the blocks at the selection, which stays between the same letters. The browser's commands alone would leave a
 * bare caret at the start of its line, or a letter off in a table.
 */
export function keepSelection(area: EditingArea, changeBlocks: () => void): void {
  const selection = area.selection();
  const places = selection && placesOf(area, selection);
  area.runTogether(changeBlocks, () => places && selectPlaces(area, places));
  if (places) selectPlaces(area, places);
}

/** Returns undefined for an end where there is nothing, as in a cell without content. */
export function placesOf(area: EditingArea, range: Range): Places | undefined {
  const pieces = piecesOf(area.element);
  const placeOf = (container: Node, offset: number) => {
    const inside = pieces.filter(({ node }) => container.contains(node));
    if (container instanceof Text) return inside[0] && inside[0].start + offset;
    const child = container.childNodes[offset];
    const isAhead = ({ node }: Piece) =>
      child !== undefined &&
      (child.contains(node) ||
        (child.compareDocumentPosition(node) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0);
    return inside.find(isAhead)?.start ?? inside.at(-1)?.end;
  };
  const start = placeOf(range.startContainer, range.startOffset);
  const end = range.collapsed ? start : placeOf(range.endContainer, range.endOffset);
  return start === undefined || end === undefined ? undefined : { start, end };
}

export function selectPlaces(area: EditingArea, { start, end }: Places): void {
  const selected = area.selection();
  // Selecting the same again would forget a text style that waits for the next letter.
  if (selected && shallow(placesOf(area, selected), { start, end })) return;
  const pieces = piecesOf(area.element);
  const range = new Range();
  const first = pieces.find((piece) => piece.start <= start && start <= piece.end);
  const last = pieces.find((piece) => piece.start <= end && end <= piece.end);
  if (!first || !last) return;
  range.setStart(...positionIn(first, start));
  range.setEnd(...positionIn(last, end));
  area.select(range);
}

export function selectContent(area: EditingArea, element: Element): void {
  const range = new Range();
  range.selectNodeContents(element);
  area.select(range);
}

function positionIn({ node, start }: Piece, place: number): [Node, number] {
  if (node instanceof Text || !node.parentNode) return [node, place - start];
  return [node.parentNode, Array.from(node.parentNode.childNodes).indexOf(node) + place - start];
}

export function piecesOf(root: Element): Piece[] {
  const pieces: Piece[] = [];
  let place = 0;
  let isInLine = false;
  let lastBlock: Element | null = null;
  const visit = (node: ChildNode) => {
    const isText = node instanceof Text;
    if (!isText && !/^(BR|IMG)$/.test(node.nodeName)) return node.childNodes.forEach(visit);
    const isCode = Boolean(node.parentElement?.closest('pre'));
    if (isText && !isCode && /^\s*\n\s*$/.test(node.data)) return; // between two blocks
    const block = node.parentElement?.closest(`${BLOCKS}, td, th`) ?? null;
    if (isInLine && block !== lastBlock) place++;
    lastBlock = block;
    const start = place;
    place += isText ? node.length : 1;
    isInLine = isText ? !(isCode && node.data.endsWith('\n')) : node.nodeName === 'IMG';
    // The place after a line break belongs to the next line.
    pieces.push({ node, start, end: isInLine ? place : place - 1 });
  };
  root.childNodes.forEach(visit);
  return pieces;
}
