import { marksOf, type TextMarks } from '#page/ui/text/marks';

/** The elements that the toolbar's commands make, from the innermost to the outermost. */
const TAGS = { isStrike: 'strike', isUnderline: 'u', isItalic: 'i', isBold: 'b' } as const;
const MARKING_ELEMENTS = 'b, strong, i, em, u, ins, s, strike, del';
const STYLES = ['font-weight', 'font-style', 'text-decoration', 'text-decoration-line'];
const BOLD_ANYWAY = 'h1, h2, h3, h4, h5, h6, th';
const INLINE =
  'a, abbr, bdi, bdo, big, br, cite, code, font, img, kbd, label, mark, q, samp, small, span, sub, sup, time, var, wbr, b, i, u, strike';

/**
 * Rewrites bold, italic, underlined and struck text as the toolbar would make it. Web pages have their own styles for
 * these, which the browser's insertion turns into ones that only a screen understands.
 */
export function rewriteMarks(body: HTMLElement): void {
  const marked = new Map<Node, TextMarks>();
  const read = (parent: HTMLElement, outer: TextMarks) => {
    for (const node of parent.childNodes) {
      if (node instanceof HTMLElement) read(node, { ...outer, ...marksOf(node) });
      else if (node instanceof Text) marked.set(node, withoutImplied(outer, parent));
    }
  };
  read(body, {});
  for (const element of body.querySelectorAll<HTMLElement>('[style]')) {
    for (const name of STYLES) element.style.removeProperty(name);
  }
  for (const element of body.querySelectorAll<HTMLElement>(MARKING_ELEMENTS)) {
    const style = element.getAttribute('style');
    const span = document.createElement('span');
    if (style) span.setAttribute('style', style);
    span.append(...element.childNodes);
    element.replaceWith(...(style ? [span] : span.childNodes));
  }
  for (const [mark, tag] of Object.entries(TAGS)) {
    const isMarked = (text: Text) => Boolean(marked.get(text)?.[mark as keyof TextMarks]);
    wrapMarked(body, tag, isMarked);
  }
}

/** Headings are bold, and links underlined, without an element for it. */
function withoutImplied(marks: TextMarks, parent: Element): TextMarks {
  return {
    ...marks,
    ...(parent.closest(BOLD_ANYWAY) && { isBold: undefined }),
    ...(parent.closest('a[href]') && { isUnderline: undefined }),
  };
}

/** Wraps what is marked in as few elements as possible. */
function wrapMarked(parent: Element, tag: string, isMarked: (text: Text) => boolean): void {
  let wrapper: Element | undefined;
  for (const node of Array.from(parent.childNodes)) {
    const texts = isInline(node) ? textsIn(node) : [];
    if (texts.length ? texts.every(isMarked) : wrapper && isInline(node)) {
      if (!wrapper) node.before((wrapper = document.createElement(tag)));
      wrapper.append(node);
    } else {
      wrapper = undefined;
      if (node instanceof Element) wrapMarked(node, tag, isMarked);
    }
  }
}

function isInline(node: Node): boolean {
  if (!(node instanceof Element)) return true;
  return node.matches(INLINE) && [...node.children].every(isInline);
}

function textsIn(node: Node): Text[] {
  if (node instanceof Text) return [node];
  return [...node.childNodes].flatMap(textsIn);
}
