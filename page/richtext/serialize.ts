import { BLOCKS, flattenCode } from '#page/ui/text/code-lines';

const ESCAPED_IN_ATTRIBUTES = ['&', '"', '<', '>', '\u00a0'];
const PLACEHOLDER = crypto.randomUUID();

/** Images that are copied here do not load. */
const inertDocument = document.implementation.createHTMLDocument();

/**
 * Returns `element.innerHTML` with every line in a paragraph or another block, and no blocks inside paragraphs and code,
 * fast enough for every key press. The browser takes 10 ms for each megabyte of an embedded image, so these are left out
 * and spliced in afterwards.
 */
export function serializeContent(element: Element): string {
  const copy = inertDocument.importNode(element, true);
  for (const paragraph of copy.querySelectorAll(`p:has(> :is(${BLOCKS}))`))
    splitAroundBlocks(paragraph);
  flattenCode(copy);
  wrapLines(copy);
  for (const moved of copy.querySelectorAll<HTMLElement>('[style*=": inherit"]')) {
    // What is left of the theme's styles when a line moves into another block.
    for (const name of Array.from(moved.style)) {
      if (moved.style.getPropertyValue(name) === 'inherit') moved.style.removeProperty(name);
    }
    if (!moved.style.length) moved.removeAttribute('style');
  }
  const sources: string[] = [];
  for (const image of copy.querySelectorAll('img')) {
    const source = image.getAttribute('src');
    if (!source || ESCAPED_IN_ATTRIBUTES.some((character) => source.includes(character))) continue;
    sources.push(source);
    image.setAttribute('src', PLACEHOLDER);
  }
  // Concatenation, unlike `join`, does not copy the strings.
  return copy.innerHTML
    .split(PLACEHOLDER)
    .reduce((html, part, index) => html + part + (sources[index] ?? ''), '');
}

/**
 * The browser's commands leave a new list, or a quotation after a line break, inside its paragraph. HTML cannot
 * express that: when it is parsed, an empty paragraph appears before or after the block.
 */
function splitAroundBlocks(paragraph: Element): void {
  let part: Node | undefined;
  for (let child = paragraph.firstChild; child; child = paragraph.firstChild) {
    if (child instanceof Element && child.matches(BLOCKS)) {
      paragraph.before(child);
      part = undefined;
    } else {
      if (!part) paragraph.before((part = paragraph.cloneNode()));
      part.appendChild(child);
    }
  }
  paragraph.remove();
}

/** The browser leaves a line outside of any paragraph where everything has been deleted, or a list was taken off. */
function wrapLines(content: Element): void {
  const isBlock = (node: Node) =>
    node instanceof Element && (node.matches(`${BLOCKS}, hr`) || node.querySelector(BLOCKS));
  let line: Node[] = [];
  const endLine = (next: Node | null) => {
    if (line.some((node) => node.textContent?.trim())) {
      const paragraph = inertDocument.createElement('p');
      content.insertBefore(paragraph, next);
      paragraph.append(...line);
    }
    line = [];
  };
  for (const node of Array.from(content.childNodes)) {
    if (isBlock(node)) endLine(node);
    else line.push(node);
  }
  endLine(null);
}
