import { blocksToLines } from '#page/ui/text/code-lines';
import { sanitizeHtml, type SafeHtml } from '#page/ui/text/sanitize';
import { toHexColor } from '../to-hex-color';
import { clearBackgrounds } from './backgrounds';
import { rewriteMarks } from './marks';
import { restoreWordLists } from './word-lists';

const BLOCKS =
  'body, p, div, h1, h2, h3, h4, h5, h6, blockquote, pre, ul, ol, li, table, colgroup, col, thead, tbody, tr, th, td, br, hr';
/** A browser's copy spells out `white-space` wherever it keeps line breaks. */
const PREFORMATTED =
  'pre, [style*="white-space: pre"], [style*="white-space:pre"], [style*=": preserve"], [style*="break-spaces"]';

/** Sanitizes the body of a pasted document, and takes off what suits only its source. */
export function cleanPastedHtml(html: string): SafeHtml {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  restoreWordLists(body);
  removeSourceLineBreaks(body);
  rewriteMarks(body);
  clearBackgrounds(body);
  // In the middle of a list item, it would break the line before and after.
  const paragraph = body.querySelector<HTMLElement>('p:only-child:not([style*="text-align"])');
  if (paragraph?.parentElement === body && paragraph.textContent === body.textContent) {
    const line = document.createElement('span');
    line.style.cssText = paragraph.style.cssText;
    line.append(...paragraph.childNodes);
    paragraph.replaceWith(line);
  }
  return sanitizeHtml(body.innerHTML);
}

/**
 * HTML for insertion into a code block. A block, a line break element or further code would end that, and the browser
 * drops the colours of spans there.
 */
export function asCode(html: SafeHtml): SafeHtml {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  blocksToLines(body);
  for (const lineBreak of body.querySelectorAll('br')) lineBreak.replaceWith('\n');
  for (const element of body.querySelectorAll<HTMLElement>('code, span')) {
    const font = document.createElement('font');
    const color = toHexColor(element.style.color);
    if (color) font.color = color;
    font.append(...element.childNodes);
    element.replaceWith(...(color ? [font] : font.childNodes));
  }
  return sanitizeHtml(body.innerHTML);
}

/**
 * Word processors wrap and indent their HTML source. Inserting it would turn a line break at the edge of a
 * block into a no-break space, and one between blocks into an empty paragraph.
 */
function removeSourceLineBreaks(parent: Element): void {
  if (parent.matches(PREFORMATTED)) return;
  const isBlockEdge = (sibling: Node | null) =>
    sibling ? sibling instanceof Element && sibling.matches(BLOCKS) : parent.matches(BLOCKS);
  for (const node of parent.childNodes) {
    if (node instanceof Element) removeSourceLineBreaks(node);
    if (!(node instanceof Text)) continue;
    node.data = node.data.replace(/[ \t\n]+/g, (blanks, offset: number, text: string) => {
      if (!blanks.includes('\n')) return blanks;
      const startsBlock = offset === 0 && isBlockEdge(node.previousSibling);
      const endsBlock = offset + blanks.length === text.length && isBlockEdge(node.nextSibling);
      return startsBlock || endsBlock ? '' : ' ';
    });
  }
}
