import { BLOCKS } from '#page/ui/text/code-lines';
import { wrapAsIn } from '#page/ui/text/range-html';
import { sanitizeHtml } from '#page/ui/text/sanitize';
import { piecesOf, placesOf, type Places } from '../caret-places';
import type { EditingArea } from '../editing-area';
import type { BlockType } from './formats';
import { selectContent, selectPlaces } from './keep-selection';

/** What becomes normal text. */
const STYLED = 'h1, h2, h3, h4, h5, h6, blockquote, pre, div:not(:has(p))';
/** A heading or a quotation around whole lists, as the browser makes it of their items. */
const STYLED_LISTS =
  ':is(h1, h2, h3, h4, h5, h6, blockquote):has(> :is(ul, ol)):not(:has(> :not(ul, ol)))';

/** Lines that get their type together. */
interface Part extends Places {
  /** The list item or table cell that they are in, or else the area itself. */
  readonly holder: Element;
  /** The block of the only line, if that belongs to a list item. */
  readonly itemLine: Element | undefined;
}

/**
 * Gives the selected blocks a type. The browser would repeat a table among them, and take a list apart. So a table stays
 * as it is, and the lines of a list get their type inside of its items.
 */
export function setBlocks(area: EditingArea, type: BlockType): void {
  const range = area.selection();
  const places = range && placesOf(area.element, range);
  if (!places) return setLines(area, type);
  const isInTable = area.closest('table', range.commonAncestorContainer) !== undefined;
  const lists = Array.from(area.element.querySelectorAll(STYLED_LISTS)).filter(
    (around) => type !== 'pre' && !around.matches(type) && range.intersectsNode(around),
  );
  for (const around of lists.toReversed()) freeLists(area, around);
  for (const part of partsOf(area, places, isInTable).toReversed()) {
    if (part.itemLine && type !== 'pre') {
      setItemLine(area, part, part.itemLine, type);
    } else {
      selectPlaces(area, part);
      setLines(area, type);
    }
  }
}

function partsOf(area: EditingArea, { start, end }: Places, isInTable: boolean): Part[] {
  const parts: Part[] = [];
  for (const { node, ...piece } of piecesOf(area.element)) {
    const holder = area.closest('li, td, th', node) ?? area.element;
    const itemLine = holder.localName === 'li' ? area.closest(BLOCKS, node) : undefined;
    const last = parts.at(-1);
    if (last?.holder === holder && last.itemLine === itemLine) {
      parts[parts.length - 1] = { ...last, end: piece.end };
    } else parts.push({ ...piece, holder, itemLine });
  }
  return parts.flatMap((part) => {
    const isSelected = part.end >= start && (start === end ? part.start <= end : part.start < end);
    if (!isSelected || (!isInTable && area.closest('td, th', part.holder))) return [];
    if (part.itemLine) return [part];
    return [{ ...part, start: Math.max(part.start, start), end: Math.min(part.end, end) }];
  });
}

/**
 * If one of the blocks has the type already, or they lie in another, the browser would put the lines into another order
 * or change only the first, unless all of them get another type before.
 */
function setLines(area: EditingArea, type: BlockType): void {
  const range = area.selection();
  const isSelected = (element: Element) => range?.intersectsNode(element);
  // The browser would join paragraphs.
  if (type === 'p' && !Array.from(area.element.querySelectorAll(STYLED)).some(isSelected)) return;
  const isOneBlock = !range || !spansBlocks(range);
  // The browser would add a step to the undo history that changes nothing.
  if (isOneBlock && area.closest(BLOCKS)?.localName === type) return;
  const isTricky = Array.from(area.element.querySelectorAll(`${type}, div`)).some(isSelected);
  if (isTricky && !isOneBlock) area.run('formatBlock', 'h6');
  area.run('formatBlock', type);
}

function spansBlocks(range: Range): boolean {
  return range.cloneContents().querySelector('p, div, pre, blockquote, h1, h2, h3') !== null;
}

function setItemLine(area: EditingArea, places: Places, line: Element, type: BlockType): void {
  if (line.localName === type || (type === 'p' && !line.matches(STYLED))) return;
  selectPlaces(area, places);
  const range = area.selection();
  if (type === 'p' || !range) return area.run('formatBlock', type);
  const block = document.createElement(type);
  const content = range.cloneContents();
  block.append(wrapAsIn(area.element, range, content, (parent) => !parent.matches(BLOCKS)));
  // An empty block would not be inserted.
  if (range.collapsed) block.append(document.createElement('br'));
  area.insertHtml(sanitizeHtml(block.outerHTML));
}

/** Takes off what is around whole lists. Only a block without a list can get another type. */
function freeLists(area: EditingArea, around: Element): void {
  const lists = sanitizeHtml(around.innerHTML);
  selectContent(area, around);
  area.insertText('-');
  area.run('outdent');
  area.run('formatBlock', 'section');
  const line = area.closest('section');
  if (line) selectContent(area, line);
  area.insertHtml(lists);
}
