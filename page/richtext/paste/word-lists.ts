/** Word copies a list as paragraphs with typed markers. Their level is in a style that only Word knows. */
const ITEM = /mso-list:\s*\w+\s+level(\d+)/i;
const TYPED_MARKER = '[style*="mso-list:ignore" i], [style*="mso-list: ignore" i]';
/** "3.", "(3)", "1.3" or "c)", but not the letters that stand for bullets in symbol fonts. */
const NUMBER = /^\(?(?:[\d.]*?(\d+)|[a-z]+(?=[.)]))[.)]?$/i;

interface OpenList {
  readonly level: number;
  readonly element: HTMLElement;
}

/** Makes real lists of them. Call it before anything touches the styles, since the browser then drops Word's. */
export function restoreWordLists(body: HTMLElement): void {
  /** From the outermost to the innermost. */
  let open: OpenList[] = [];
  for (const paragraph of body.querySelectorAll('p[style*="mso-list" i]')) {
    const level = Number(ITEM.exec(paragraph.getAttribute('style') ?? '')?.[1]);
    if (!level) continue;
    const number = NUMBER.exec(takeMarker(paragraph));
    const tag = number ? 'ol' : 'ul';
    if (paragraph.previousElementSibling !== open[0]?.element) open = [];
    open = open.filter(
      (list) => list.level < level || (list.level === level && list.element.localName === tag),
    );
    let list = open.at(-1);
    if (list?.level !== level) {
      const element = document.createElement(tag);
      // A picture between two items ends the list, but not its numbers.
      if (Number(number?.[1]) > 1) element.setAttribute('start', number?.[1] ?? '');
      if (list) list.element.lastElementChild?.append(element);
      else paragraph.before(element);
      list = { level, element };
      open.push(list);
    }
    const item = document.createElement('li');
    item.append(...paragraph.childNodes);
    list.element.append(item);
    paragraph.remove();
  }
}

function takeMarker(paragraph: Element): string {
  let marker = paragraph.querySelector(TYPED_MARKER);
  const text = marker?.textContent ?? '';
  while (marker?.parentElement !== paragraph && marker?.parentElement?.textContent === text) {
    marker = marker.parentElement;
  }
  marker?.remove();
  return text.trim();
}
