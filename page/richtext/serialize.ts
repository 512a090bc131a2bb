import { BLOCKS, flattenCode } from '#page/ui/text/code-lines';

const ESCAPED_IN_ATTRIBUTES = ['&', '"', '<', '>', '\u00a0'];
/** The toolbar makes a section of the paragraph that gets a list. Others may style or direct the blocks inside. */
const LINES = `p:has(> :is(${BLOCKS})), section:not(:is([style], [dir]):has(${BLOCKS}))`;
/** What the browser writes into a line that moves into another block. */
const MOVED = '[style*=": inherit"], [style*="display: inline"]';
const PLACEHOLDER = crypto.randomUUID();

/** Images that are copied here do not load. */
const inertDocument = document.implementation.createHTMLDocument();

/** Returns `element.innerHTML` with every line in a paragraph or another block, and no blocks inside paragraphs and code. */
export function serializeContent(element: Element): string {
  const copy = inertDocument.importNode(element, true);
  for (const lines of copy.querySelectorAll(LINES)) splitAroundBlocks(lines);
  flattenCode(copy);
  wrapLines(copy);
  for (const moved of copy.querySelectorAll<HTMLElement>(MOVED)) {
    for (const name of Array.from(moved.style)) {
      const isLeft = name === 'display' || moved.style.getPropertyValue(name) === 'inherit';
      if (isLeft) moved.style.removeProperty(name);
    }
    if (!moved.style.length) moved.removeAttribute('style');
  }
  return toHtml(copy);
}

/** Returns `element.innerHTML`. */
export function htmlOf(element: Element): string {
  return toHtml(inertDocument.importNode(element, true));
}

/**
 * Fast enough for every key press. The browser takes 10 ms for each megabyte of an embedded image, so these are left out
 * and spliced in afterwards.
 */
function toHtml(copy: Element): string {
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
function splitAroundBlocks(lines: Element): void {
  const paragraph = inertDocument.createElement('p');
  for (const { name, value } of lines.attributes) paragraph.setAttribute(name, value);
  let part: Node | undefined;
  for (let child = lines.firstChild; child; child = lines.firstChild) {
    const isBlank = child instanceof Text && /^[ \t\n]*$/.test(child.data);
    if (isBlock(child)) part = undefined;
    else if (!part && !isBlank) lines.before((part = paragraph.cloneNode()));
    if (part) part.appendChild(child);
    else lines.before(child);
  }
  lines.remove();
}

/** The browser leaves a line outside of any paragraph where everything has been deleted, or a list was taken off. */
function wrapLines(content: Element): void {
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

/** Also true for a link or a style around blocks, as web pages have it. */
function isBlock(node: Node): boolean {
  return (
    node instanceof Element &&
    (node.matches(`${BLOCKS}, hr`) || node.querySelector(BLOCKS) !== null)
  );
}
