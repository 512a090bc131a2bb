/** A part of a document that the converter has read. */
export interface WordElement {
  readonly type: string;
  readonly children?: readonly WordElement[];
  /** Set on paragraphs, runs of text and tables. */
  readonly styleId?: string | null;
  /** Set on the paragraphs of lists. */
  readonly numbering?: { readonly isOrdered: boolean; readonly level: string } | null;
  /** Set on paragraphs. */
  readonly alignment?: string | null;
  /** Set on runs of text. */
  readonly highlight?: string | null;
  /** Set on rows. */
  readonly isHeader?: boolean;
  /** Set on pictures. */
  readonly contentType?: string | null;
  readonly altText?: string;
  /** Set on texts. */
  readonly value?: string;
  /** Set on breaks. */
  readonly breakType?: string;
  /** Set on bookmarks. */
  readonly name?: string;
}
