/** Code blocks. The browser's commands alone would tear one apart, and never leave it. */
import { sanitizeHtml } from '#page/ui/text/sanitize';
import { placesOf } from '../caret-places';
import { EMPTY_LINE, type EditingArea } from '../editing-area';
import { selectContent, selectPlaces } from './keep-selection';
import { setBlocks } from './set-blocks';

const MAX_LIST_DEPTH = 20;

/** Makes one code block of the selected paragraphs and list items, a line each. */
export function makeCodeBlock(area: EditingArea): void {
  for (let depth = 0; depth < MAX_LIST_DEPTH && touchesList(area); depth++) area.run('outdent');
  setBlocks(area, 'pre');
}

/**
 * Makes paragraphs of the selected code blocks, which hold only text, and selects their lines if there are several. On
 * an empty last line, goes on below the block instead.
 */
export function endCodeBlocks(area: EditingArea): void {
  if (leaveCodeBlock(area)) return;
  const range = area.selection();
  const blocks = Array.from(area.element.querySelectorAll('pre')).filter((code) =>
    range?.intersectsNode(code),
  );
  if (!range || !blocks.length) return;
  for (const code of blocks) {
    if (code.contains(range.startContainer)) range.setStart(code, 0);
    if (code.contains(range.endContainer)) range.setEnd(code, code.childNodes.length);
  }
  const lines = placesOf(area.element, range);
  for (const code of blocks) endCodeBlock(area, code);
  if (lines) selectPlaces(area, lines);
}

function endCodeBlock(area: EditingArea, code: Element): void {
  const paragraphs = paragraphsOf(code);
  selectContent(area, code);
  // The browser would leave a part behind where lines are empty. A letter keeps the caret in the block.
  area.insertText('-');
  area.run('formatBlock', 'p');
  const joined = area.closest('p');
  if (!joined) return;
  selectContent(area, joined);
  area.insertHtml(sanitizeHtml(paragraphs.map((line) => line.outerHTML).join('')));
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
  area.run('insertHTML', EMPTY_LINE);
  return true;
}

function touchesList(area: EditingArea): boolean {
  const range = area.selection();
  return Array.from(area.element.querySelectorAll('li')).some((item) =>
    range?.intersectsNode(item),
  );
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
