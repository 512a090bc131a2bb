/** Reads description HTML on the page, since workers have no parser. */
import { blocksToLines } from '#page/ui/text/code-lines';
import { marksOf } from '#page/ui/text/marks';
import type { Block, ListItem, Paragraph, Run, RunStyle } from './blocks';
import { isPlainTable, readTable } from './read-table';
import { sanitizeDescription } from './sanitize-description';

/** What an element passes down to its content. */
interface Context {
  readonly style: RunStyle;
  readonly paragraph: Omit<Paragraph, 'kind' | 'runs'>;
}

const LINE_ELEMENTS =
  'address, article, aside, blockquote, caption, center, dd, details, div, dl, dt, figcaption, figure, footer, h1, h2, h3, h4, h5, h6, header, li, main, nav, ol, p, section, summary, table, tr, ul';
const HEADING_LEVELS: Partial<Record<string, 1 | 2 | 3>> = { h1: 1, h2: 2, h3: 3 };
/**
 * Sanitizes a description and flattens it. Every block and list item begins a paragraph, at any depth. So does every
 * row of a table that holds pictures or lies in a list or quotation; its cells are parted by a blank. Paragraphs of
 * nothing but white space are dropped. With `showsEmptyLinks`, a link without content gets its address as its text.
 */
export function readBlocks(html: string, { showsEmptyLinks = false } = {}): Block[] {
  if (!html) return [];
  const { body } = new DOMParser().parseFromString(sanitizeDescription(html), 'text/html');
  if (showsEmptyLinks) {
    for (const link of body.querySelectorAll('a[href]:empty')) {
      link.textContent = link.getAttribute('href');
    }
  }
  const reader = new BlockReader();
  reader.readBlock(body, { style: {}, paragraph: {} });
  return reader.blocks;
}

class BlockReader {
  readonly blocks: Block[] = [];
  #runs: Run[] = [];
  readonly #markedItems = new Set<ListItem>();

  readBlock(element: Element, context: Context): void {
    this.#readChildren(element, context);
    this.#endParagraph(context);
  }

  #readChildren(parent: Element, context: Context): void {
    for (const node of parent.childNodes) {
      if (isBlankBetweenCells(node, parent)) continue;
      if (node instanceof Text)
        this.#runs.push({ ...context.style, kind: 'text', text: node.data });
      else if (node instanceof HTMLElement) this.#readElement(node, context);
    }
  }

  #readElement(element: HTMLElement, outer: Context): void {
    const tag = element.localName;
    const context = contextInside(element, outer);
    if (tag === 'br') {
      this.#runs.push({ kind: 'break' });
    } else if (tag === 'img') {
      const src = element.getAttribute('src');
      if (src) this.#runs.push({ kind: 'image', src });
    } else if (tag === 'hr' || tag === 'pre') {
      this.#endParagraph(outer);
      this.blocks.push(...(tag === 'hr' ? [{ kind: 'rule' } as const] : preformatted(element)));
    } else if (isPlainTable(element) && !outer.paragraph.listItem && !outer.paragraph.isQuote) {
      this.#endParagraph(outer);
      this.#readTable(element, context);
    } else if (tag === 'td' || tag === 'th') {
      if (element.previousElementSibling) this.#runs.push({ kind: 'text', text: ' ' });
      this.#readChildren(element, context);
    } else if (element.matches(LINE_ELEMENTS) && !isOnlyBlockOfCell(element)) {
      this.#endParagraph(outer);
      this.readBlock(element, context);
    } else {
      this.#readChildren(element, context);
    }
  }

  #readTable(element: HTMLTableElement, context: Context): void {
    if (element.caption) this.readBlock(element.caption, context);
    const table = readTable(element, (cell) => {
      const reader = new BlockReader();
      reader.readBlock(cell, contextInside(cell, context));
      return reader.blocks;
    });
    if (table.rows.some((row) => row.some((cell) => cell.runs.length > 0))) this.blocks.push(table);
  }

  #endParagraph({ paragraph }: Context): void {
    const runs = this.#runs;
    this.#runs = [];
    if (runs.every((run) => run.kind === 'text' && !run.text.trim())) return;
    const { listItem } = paragraph;
    const isContinuation = listItem && this.#markedItems.has(listItem);
    if (listItem) this.#markedItems.add(listItem);
    this.blocks.push({
      ...paragraph,
      ...(isContinuation && { listItem: { ...listItem, isContinuation } }),
      kind: 'paragraph',
      runs,
    });
  }
}

/** Word processors wrap the text of every cell in a paragraph, which must not tear the row apart. */
function isOnlyBlockOfCell(element: Element): boolean {
  return element.matches(':is(td, th) > :is(p, div):only-child');
}

/** The line feeds that indent a table's markup. */
function isBlankBetweenCells(node: Node, parent: Element): boolean {
  if (!(node instanceof Text) || node.data.trim()) return false;
  return parent.localName === 'tr' || [...parent.children].some(isOnlyBlockOfCell);
}

/** The pictures in code follow it. */
function preformatted(element: HTMLElement): Block[] {
  blocksToLines(element);
  for (const lineBreak of element.querySelectorAll('br')) lineBreak.replaceWith('\n');
  const text = element.textContent.replace(/\n$/, '');
  const runs = Array.from(element.querySelectorAll('img[src]'), (image): Run => ({
    kind: 'image',
    src: image.getAttribute('src') ?? '',
  }));
  return [
    ...(text.trim() ? [{ kind: 'preformatted', text } as const] : []),
    ...(runs.length ? [{ kind: 'paragraph', runs } as const] : []),
  ];
}

function contextInside(element: HTMLElement, outer: Context): Context {
  return {
    style: { ...outer.style, ...styleOf(element) },
    paragraph: { ...outer.paragraph, ...paragraphOf(element, outer.paragraph.listItem) },
  };
}

function styleOf(element: HTMLElement): RunStyle {
  const tag = element.localName;
  const link = tag === 'a' && element.getAttribute('href');
  const color =
    (tag === 'font' && element.getAttribute('color')) || (tag === 'span' && element.style.color);
  return {
    ...marksOf(element),
    ...(link && { link: link.trim() }),
    ...(color && { color }),
    ...(tag === 'code' && { isCode: true }),
  };
}

function paragraphOf(element: HTMLElement, outerItem: ListItem | undefined): Context['paragraph'] {
  const tag = element.localName;
  if (tag === 'blockquote') return { isQuote: true };
  if (tag === 'li') return { listItem: listItemOf(element) };
  const headingLevel = HEADING_LEVELS[tag];
  return headingLevel && !outerItem ? { headingLevel } : {};
}

function listItemOf(item: HTMLElement): ListItem {
  const list = item.parentElement;
  let level = 0;
  for (let outer = list?.parentElement; outer; outer = outer.parentElement) {
    if (outer.matches('ul, ol')) level++;
  }
  // Chromium nests a list beside its item, not inside it; that list takes no number.
  const siblings = [...(list?.children ?? [])].filter((child) => !child.matches('ul, ol'));
  return {
    type: list?.localName === 'ol' ? 'ol' : 'ul',
    level,
    counter: siblings.indexOf(item) + (list instanceof HTMLOListElement ? list.start : 1),
  };
}
