import { isInline } from '#page/ui/text/range-html';

/** The text of an element as one string, with conversions between its offsets and DOM positions. */
export class TextMap {
  /** Newlines stand for block edges, line breaks and images. */
  readonly text: string;
  readonly #pieces: { readonly node: Text; readonly start: number }[] = [];

  constructor(root: Element) {
    let text = '';
    const visit = (node: Node) => {
      if (node instanceof Text) {
        this.#pieces.push({ node, start: text.length });
        text += node.data;
      } else if (node instanceof Element) {
        const separator = isInline(node) && node.hasChildNodes() ? '' : '\n';
        text += separator;
        node.childNodes.forEach(visit);
        text += separator;
      }
    };
    visit(root);
    this.text = text;
  }

  /** Returns the offset of a range's start, if that is in a text node. */
  offsetOf({ startContainer, startOffset }: Range): number | undefined {
    const piece = this.#pieces.find(({ node }) => node === startContainer);
    return piece && piece.start + startOffset;
  }

  rangeOf(start: number, end = start): Range | undefined {
    const first = this.#pieces.findLast((piece) => piece.start <= start);
    const last = start === end ? first : this.#pieces.findLast((piece) => piece.start < end);
    if (!first || !last) return undefined;
    const range = new Range();
    range.setStart(first.node, Math.min(start - first.start, first.node.length));
    range.setEnd(last.node, Math.min(end - last.start, last.node.length));
    return range;
  }
}
