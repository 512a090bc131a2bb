/** Code blocks. The browser's commands alone would tear one apart, and never leave it. */
import { sanitizeHtml } from '#page/ui/text/sanitize';
import type { EditingArea } from '../editing-area';
import { closestAtSelection } from './formats';

const EMPTY_PARAGRAPH = '<p><br></p>';
const MAX_LIST_DEPTH = 20;

/** Makes one code block of the selected paragraphs and list items, a line each. */
export function makeCodeBlock(area: EditingArea): void {
  for (let depth = 0; depth < MAX_LIST_DEPTH && touchesList(area); depth++) area.run('outdent');
  setBlocks(area, 'pre');
}

/**
 * Gives the selected blocks a type. If one of them has it already, or the blocks lie in another, the browser would put
 * the lines into another order or change only the first, unless all of them get another type before.
 */
export function setBlocks(area: EditingArea, type: string): void {
  const range = area.selection();
  const isSelected = (element: Element) => range?.intersectsNode(element);
  const isTricky = Array.from(area.element.querySelectorAll(`${type}, div`)).some(isSelected);
  if (isTricky && range && spansBlocks(range)) area.run('formatBlock', 'h6');
  area.run('formatBlock', type);
}

/** Turns the code block at the selection into paragraphs, one for each line. `selects` leaves all of them selected. */
export function endCodeBlock(area: EditingArea, { selects = false } = {}): void {
  const code = closestAtSelection(area, 'pre');
  if (!code) return;
  const paragraphs = paragraphsOf(code);
  if (paragraphs.length < 2) return area.run('formatBlock', 'p');
  const text = lettersOf(code);
  select(area, code);
  area.run('formatBlock', 'p');
  if (lettersOf(area.closest('p')) !== text) {
    // The browser leaves a part behind where lines are empty.
    area.run('undo');
    select(area, code);
    area.run('delete');
    area.run('formatBlock', 'p');
  }
  const joined = area.closest('p');
  if (!joined) return;
  const { parentElement: parent, previousSibling: before, nextSibling: after } = joined;
  select(area, joined);
  area.insertHtml(sanitizeHtml(paragraphs.map((line) => line.outerHTML).join('')));
  if (!selects || !parent) return;
  const lines = new Range();
  if (before) lines.setStartAfter(before);
  else lines.setStart(parent, 0);
  if (after) lines.setEndBefore(after);
  else lines.setEnd(parent, parent.childNodes.length);
  area.select(lines);
}

/** On an empty last line, goes on below the block. Returns false anywhere else. */
export function leaveCodeBlock(area: EditingArea): boolean {
  const caret = area.selection();
  const code = area.closest('pre');
  if (!caret?.collapsed || !code?.textContent.trim()) return false;
  const before = caret.cloneRange();
  before.setStart(code, 0);
  const after = caret.cloneRange();
  after.setEnd(code, code.childNodes.length);
  if (!linesOf(before).endsWith('\n') || !/^\n?$/.test(linesOf(after))) return false;
  area.run('delete');
  area.run('insertHTML', EMPTY_PARAGRAPH);
  return true;
}

function touchesList(area: EditingArea): boolean {
  const range = area.selection();
  return Array.from(area.element.querySelectorAll('li')).some((item) =>
    range?.intersectsNode(item),
  );
}

function spansBlocks(range: Range): boolean {
  return range.cloneContents().querySelector('p, div, pre, blockquote, h1, h2, h3') !== null;
}

function lettersOf(element: Element | undefined): string | undefined {
  return element?.textContent.replaceAll('\n', '');
}

function select(area: EditingArea, element: Element): void {
  const range = new Range();
  range.selectNodeContents(element);
  area.select(range);
}

/** Text in which pictures count as a character. */
function linesOf(range: Range): string {
  const content = range.cloneContents();
  for (const lineBreak of content.querySelectorAll('br')) lineBreak.replaceWith('\n');
  for (const image of content.querySelectorAll('img')) image.replaceWith('\ufffc');
  return content.textContent;
}

function paragraphsOf(code: Element): Element[] {
  const rest = code.cloneNode(true) as Element;
  splitTextAtLineFeeds(rest);
  const paragraphs: Element[] = [];
  const take = (line: Range) => {
    const paragraph = document.createElement('p');
    paragraph.append(line.extractContents());
    if (!paragraph.textContent && !paragraph.querySelector('img')) {
      paragraph.replaceChildren(document.createElement('br'));
    }
    paragraphs.push(paragraph);
  };
  const line = new Range();
  for (const lineBreak of rest.querySelectorAll('br')) {
    line.setStart(rest, 0);
    line.setEndBefore(lineBreak);
    take(line);
    lineBreak.remove();
  }
  line.selectNodeContents(rest);
  if (rest.textContent || rest.querySelector('img')) take(line);
  return paragraphs;
}

function splitTextAtLineFeeds(parent: Element): void {
  for (const node of Array.from(parent.childNodes)) {
    if (node instanceof Element) splitTextAtLineFeeds(node);
    if (!(node instanceof Text) || !node.data.includes('\n')) continue;
    const parts = node.data.split('\n').flatMap((part, index) => {
      return index > 0 ? [document.createElement('br'), part] : [part];
    });
    node.replaceWith(...parts);
  }
}
