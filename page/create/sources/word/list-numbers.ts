import { elementsOf, HIDDEN } from './unread-properties';
import type { WordElement } from './word-element';

/** Numbers, each at the index of its level. */
type Levels = (number | undefined)[];

interface List {
  /** The last ones. Lists of one definition share them: each goes on counting where another stopped. */
  readonly numbers: Levels;
  readonly starts: Levels;
  /** Where this list starts anew instead. */
  readonly restarts: Levels;
}

/**
 * Begins each item of a numbered list with a bookmark that is named after its number, for `withListStarts`.
 * @param definitions the XML that defines the document's lists
 */
export function withListNumbers(document: WordElement, definitions: string): WordElement {
  const lists = readLists(definitions);
  const visit = (element: WordElement): WordElement => {
    const { type, numbering, alignment, styleId, children } = element;
    if (!children) return element;
    if (type !== 'paragraph') return { ...element, children: children.map(visit) };
    const list = lists.get(`num ${alignment}`) ?? lists.get(`pStyle ${styleId}`);
    if (!numbering || !list || !children.some(isWritten)) return element;
    const number = nextNumber(list, Number(numbering.level));
    if (!numbering.isOrdered) return element;
    const bookmark = { type: 'bookmarkStart', name: `number=${number}` };
    return { ...element, children: [bookmark, ...children] };
  };
  return visit(document);
}

/** The converter ends a list at each picture or paragraph between its items. What follows goes on counting. */
export function withListStarts(html: string): string {
  return html.replaceAll(
    /<ol><li><a id="number=(\d+)"><\/a>|<a id="number=\d+"><\/a>/g,
    (_, start: string | undefined) => {
      if (start === undefined) return '';
      return start === '1' ? '<ol><li>' : `<ol start="${start}"><li>`;
    },
  );
}

/** Returns lists by "num" and their id, and by "pStyle" and the id of the paragraph style that belongs to them. */
function readLists(xml: string): Map<string, List> {
  const lists = new Map<string, List>();
  let list: List = { numbers: [], starts: [], restarts: [] };
  let id = '';
  let level = 0;
  for (const { name, value = '' } of elementsOf(xml)) {
    if (name === 'abstractNum') {
      list = { numbers: [], starts: [], restarts: [] };
      lists.set(`${name} ${value}`, list);
    } else if (name === 'num') {
      id = value;
    } else if (name === 'abstractNumId') {
      const { numbers = [], starts = [] } = lists.get(`abstractNum ${value}`) ?? {};
      list = { numbers, starts: [...starts], restarts: [] };
      lists.set(`num ${id}`, list);
    } else if (name === 'pStyle') {
      lists.set(`${name} ${value}`, list);
    } else if (name === 'lvl' || name === 'lvlOverride') {
      level = Number(value);
    } else if (name === 'start') {
      list.starts[level] = Number(value);
    } else if (name === 'startOverride') {
      list.restarts[level] = Number(value);
    }
  }
  return lists;
}

function nextNumber({ numbers, starts, restarts }: List, level: number): number {
  const last = numbers[level];
  const number = restarts[level] ?? (last === undefined ? (starts[level] ?? 1) : last + 1);
  restarts[level] = undefined;
  numbers[level] = number;
  // Deeper levels start anew below each item.
  numbers.splice(level + 1);
  return number;
}

/** Whether the converter makes anything of it. It leaves out empty paragraphs. */
function isWritten({ type, children, highlight, value, breakType }: WordElement): boolean {
  if (children) return highlight !== HIDDEN && children.some(isWritten);
  return value !== '' && (type !== 'break' || breakType === 'line');
}
