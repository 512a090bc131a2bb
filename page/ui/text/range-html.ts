/** Elements whose children mean nothing without them. */
const CONTAINERS = 'ul, ol, table, thead, tbody, tfoot, tr';

/** Returns the HTML of a range, inside the formatting, list or table that surrounds all of it within `root`. */
export function htmlOfRange(root: Element, range: Range): string {
  const isKept = (parent: Element) => isInline(parent) || parent.matches(CONTAINERS);
  const container = document.createElement('div');
  container.append(wrapAsIn(root, range, range.cloneContents(), isKept));
  return container.innerHTML;
}

/** Wraps content in copies of the elements around a range, up to the first that is not wanted. */
export function wrapAsIn(
  root: Element,
  range: Range,
  content: Node,
  isWanted: (parent: Element) => boolean = isInline,
): Node {
  const common = range.commonAncestorContainer;
  let parent = common instanceof Element ? common : common.parentElement;
  while (parent && parent !== root && isWanted(parent)) {
    const wrapper = parent.cloneNode();
    wrapper.appendChild(content);
    content = wrapper;
    parent = parent.parentElement;
  }
  return content;
}

export function isInline(element: Element): boolean {
  return getComputedStyle(element).display === 'inline';
}

/**
 * Copies the selected rich text as it is stored. The browser would spell out the theme's colours, and pasting would
 * then write them into a guide.
 */
export function copyAsStored(event: {
  readonly clipboardData: DataTransfer;
  preventDefault(): void;
}): void {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return;
  const selected = selection.getRangeAt(0);
  const parts = Array.from(document.querySelectorAll('.rte-content'), (root) => {
    if (!selected.intersectsNode(root)) return '';
    const part = new Range();
    part.selectNodeContents(root);
    if (part.comparePoint(selected.startContainer, selected.startOffset) === 0) {
      part.setStart(selected.startContainer, selected.startOffset);
    }
    if (part.comparePoint(selected.endContainer, selected.endOffset) === 0) {
      part.setEnd(selected.endContainer, selected.endOffset);
    }
    return htmlOfRange(root, part);
  });
  event.preventDefault();
  event.clipboardData.setData('text/html', parts.join(''));
  event.clipboardData.setData('text/plain', String(selection));
}
