/** What begins a line of its own, and cannot stand in a paragraph. */
export const BLOCKS =
  'address, article, aside, blockquote, center, dd, div, dl, dt, figure, footer, h1, h2, h3, h4, h5, h6, header, li, main, nav, ol, p, pre, section, table, tr, ul';
const CELL_PARTS = 'thead, tbody, tfoot, td, th';

/** Makes text with line breaks of every code block. Older guides have blocks in some. */
export function flattenCode(content: Element): void {
  for (const code of content.querySelectorAll('pre')) {
    if (code.querySelector(BLOCKS)) blocksToLines(code);
  }
}

/** Turns the blocks inside an element into lines that a break ends. Formatting, links and pictures stay. */
export function blocksToLines(code: Element): void {
  let hasContent = false;
  let isAtEdge = false;
  const visit = (parent: Element) => {
    for (const node of Array.from(parent.childNodes)) {
      if (node instanceof Element && node.matches(BLOCKS)) {
        isAtEdge = true;
        visit(node);
        isAtEdge = true;
        node.replaceWith(...node.childNodes);
      } else if (node instanceof Element && node.matches(CELL_PARTS)) {
        if (node.matches(':is(td, th):has(+ :is(td, th))')) node.after('\t');
        visit(node);
        node.replaceWith(...node.childNodes);
      } else if (node.hasChildNodes()) {
        visit(node as Element);
      } else if (node instanceof Text ? node.data : /^(BR|IMG)$/.test(node.nodeName)) {
        if (isAtEdge && hasContent) node.before(document.createElement('br'));
        isAtEdge = false;
        const endsLine = node instanceof Text ? node.data.endsWith('\n') : node.nodeName === 'BR';
        hasContent = !endsLine;
      }
    }
  };
  visit(code);
}
