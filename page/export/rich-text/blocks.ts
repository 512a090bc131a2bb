/** A description as plain data, which a worker can be given. `readBlocks` makes it from HTML. */

export interface RunStyle {
  readonly isBold?: boolean;
  readonly isItalic?: boolean;
  readonly isUnderline?: boolean;
  readonly isStrike?: boolean;
  readonly isCode?: boolean;
  readonly link?: string;
  /** As the HTML has it: "#ff0000" or "red" from a font element, "rgb(255, 0, 0)" or "red" from a style. */
  readonly color?: string;
}

export interface TextRun extends RunStyle {
  readonly kind: 'text';
  /** White space is as in the HTML, not collapsed. */
  readonly text: string;
}

export interface ImageRun {
  readonly kind: 'image';
  readonly src: string;
}

export type Run = TextRun | ImageRun | { readonly kind: 'break' };

export interface ListItem {
  readonly type: 'ul' | 'ol';
  /** 0 in the outermost list. */
  readonly level: number;
  /** The position in its own list, from 1. */
  readonly counter: number;
  /** A further paragraph of the item: indented like the first, but without a marker. */
  readonly isContinuation?: boolean;
}

export interface Paragraph {
  readonly kind: 'paragraph';
  readonly runs: readonly Run[];
  readonly headingLevel?: 1 | 2 | 3;
  readonly isQuote?: boolean;
  readonly listItem?: ListItem;
}

export interface TableCell {
  /** Without pictures. Its paragraphs are parted by breaks. */
  readonly runs: readonly Run[];
  /** The number of columns that it takes. */
  readonly span: number;
}

/** Every row has the same number of columns. */
export interface Table {
  readonly kind: 'table';
  readonly rows: readonly (readonly TableCell[])[];
}

export type TextBlock =
  Paragraph | { readonly kind: 'preformatted'; readonly text: string } | { readonly kind: 'rule' };

export type Block = TextBlock | Table;

/** The addresses of the pictures in these blocks. */
export function imageSources(blocks: readonly Block[]): string[] {
  return blocks
    .flatMap((block) => (block.kind === 'paragraph' ? block.runs : []))
    .flatMap((run) => (run.kind === 'image' ? [run.src] : []));
}
