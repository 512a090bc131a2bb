import { BLOCKS } from '#page/ui/text/code-lines';

/**
 * The ends of a range as numbers of caret places before them: one before each letter and picture, and one at the end of
 * each line, whether a block or a line break ends it. They stay the same when lines get another kind of block.
 */
export interface Places {
  readonly start: number;
  readonly end: number;
}

const BLOCK_NAMES = new Set(`${BLOCKS}, td, th`.toUpperCase().split(', '));

/** A text, a picture or a line break, with the first and the last caret place at it. */
interface Piece extends Places {
  readonly node: ChildNode;
}

/** Returns undefined for an end where there is nothing, as in a cell without content. */
export function placesOf(
  root: Element,
  range: AbstractRange,
  pieces = piecesOf(root),
): Places | undefined {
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

export function rangeAt(root: Element, { start, end }: Places): Range | undefined {
  const pieces = piecesOf(root);
  const first = pieces.find((piece) => piece.start <= start && start <= piece.end);
  const last = pieces.find((piece) => piece.start <= end && end <= piece.end);
  if (!first || !last) return undefined;
  const range = new Range();
  range.setStart(...positionIn(first, start));
  range.setEnd(...positionIn(last, end));
  return range;
}

/** The text as one string, with a character for each caret place. White space is the same, since browsers rewrite it. */
export function textOf(root: Element, pieces = piecesOf(root)): string {
  const text = pieces.reduce((before, { node, start }) => {
    const other = node.nodeName === 'IMG' ? '\uFFFC' : '\n';
    return before.padEnd(start, '\n') + (node instanceof Text ? node.data : other);
  }, '');
  // The last line ends too, with or without a break.
  return text.replace(/[^\S\n]/g, ' ').padEnd((pieces.at(-1)?.end ?? 0) + 1, '\n');
}

/** Whether the line at a caret place shows nothing, as in an empty cell. */
export function isBlankLine(root: Element, place: number): boolean {
  const text = textOf(root);
  return /(^|\n) *$/.test(text.slice(0, place)) && /^ *\n/.test(text.slice(place));
}

function positionIn({ node, start }: Piece, place: number): [Node, number] {
  if (node instanceof Text || !node.parentNode) return [node, place - start];
  return [node.parentNode, Array.from(node.parentNode.childNodes).indexOf(node) + place - start];
}

export function piecesOf(root: Element): Piece[] {
  const pieces: Piece[] = [];
  let place = 0;
  let isInLine = false;
  let lastBlock: Node | undefined;
  // Runs at each key while something late is awaited. `childNodes` and `closest` would take ten times as long.
  const visit = (node: ChildNode, block: Node, isCode: boolean) => {
    const isText = node instanceof Text;
    const { nodeName } = node;
    if (!isText && nodeName !== 'BR' && nodeName !== 'IMG') {
      const inner = BLOCK_NAMES.has(nodeName) ? node : block;
      for (let child = node.firstChild; child; child = child.nextSibling)
        visit(child, inner, isCode || nodeName === 'PRE');
      return;
    }
    if (isText && !isCode && /^\s*\n\s*$/.test(node.data)) return; // between two blocks
    if (isInLine && block !== lastBlock) place++;
    lastBlock = block;
    const start = place;
    place += isText ? node.length : 1;
    isInLine = isText ? !(isCode && node.data.endsWith('\n')) : nodeName === 'IMG';
    // The place after a line break belongs to the next line.
    pieces.push({ node, start, end: isInLine ? place : place - 1 });
  };
  visit(root, root, root.closest('pre') !== null);
  return pieces;
}
