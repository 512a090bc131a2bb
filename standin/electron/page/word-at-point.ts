/** Chromium's own extension, which finds word boundaries across formatting elements. */
interface ExpandableRange extends Range {
  expand(unit: 'word'): void;
}

/** Returns the word under a point in spell-checked rich text, or "". */
export function checkedWordAt(x: number, y: number): string {
  const position = document.caretPositionFromPoint(x, y);
  const parent = position?.offsetNode.parentElement;
  if (!position || !parent?.isContentEditable || !parent.spellcheck) return '';
  // On the right half of its last letter, the caret position is already behind the word.
  for (const offset of [position.offset, Math.max(0, position.offset - 1)]) {
    const range = new Range() as ExpandableRange;
    range.setStart(position.offsetNode, offset);
    range.expand('word');
    const word = range.toString();
    const isHit = [...range.getClientRects()].some(
      (box) => x >= box.left - 1 && x <= box.right + 1,
    );
    if (isHit && /^\p{L}\S*$/u.test(word)) return word;
  }
  return '';
}
