import { sanitizeHtml, type SafeHtml } from '#page/ui/text/sanitize';

const BLOCKS =
  'body, p, div, h1, h2, h3, h4, h5, h6, blockquote, pre, ul, ol, li, table, colgroup, col, thead, tbody, tr, th, td, br, hr';
/** A browser's copy spells out `white-space` wherever it keeps line breaks. */
const PREFORMATTED =
  'pre, [style*="white-space: pre"], [style*="white-space:pre"], [style*=": preserve"], [style*="break-spaces"]';

/** Sanitizes the body of a pasted document and clears its backgrounds, which suit only its source. */
export function cleanPastedHtml(html: string): SafeHtml {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  for (const element of body.querySelectorAll<HTMLElement>('[style], [bgcolor]')) {
    element.removeAttribute('bgcolor');
    element.style.removeProperty('background');
    if (element.style.length === 0) element.removeAttribute('style');
  }
  removeSourceLineBreaks(body);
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
