import { elementsOf, HIDDEN, isSwitchedOn } from './unread-properties';
import type { WordElement } from './word-element';

/** Styles can be based on each other in a circle. */
const MAX_BASES = 20;

/** Returns the ids of the styles whose text is hidden. */
export function readHiddenStyles(xml: string): Set<string> {
  const hides = new Map<string, boolean>();
  const bases = new Map<string, string>();
  let style = '';
  for (const { name, value = '' } of elementsOf(xml)) {
    if (name === 'style') style = value;
    else if (name === 'basedOn') bases.set(style, value);
    else if (name === 'vanish') hides.set(style, isSwitchedOn(value));
  }
  const isHidden = (id = '', depth = 0): boolean =>
    hides.get(id) ?? (depth < MAX_BASES && isHidden(bases.get(id), depth + 1));
  return new Set([...hides.keys(), ...bases.keys()].filter((id) => isHidden(id)));
}

/**
 * Marks the text that styles hide like the text that is hidden itself. Two hidden styles, of a paragraph and of text in
 * it, show the text.
 */
export function withHiddenStyles(
  element: WordElement,
  hidden: ReadonlySet<string>,
  isInHidden = false,
): WordElement {
  const isHidden = hidden.has(element.styleId ?? '') !== isInHidden;
  if (element.type === 'run')
    return { ...element, highlight: element.highlight ?? (isHidden ? HIDDEN : null) };
  if (!element.children) return element;
  const children = element.children.map((child) => withHiddenStyles(child, hidden, isHidden));
  // With a bookmark, a paragraph of hidden text would stay as an empty one.
  const rest = children.filter(({ highlight }) => highlight !== HIDDEN);
  const isLeftEmpty =
    rest.length < children.length && rest.every(({ type }) => type === 'bookmarkStart');
  return { ...element, children: isLeftEmpty ? [] : children };
}
