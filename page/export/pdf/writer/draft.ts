import { hexToRgbArray } from '../../colors';
import { runsRightToLeft } from '../../rich-text/runs';
import type { PdfContent } from '../content';
import { type Flow, type LinePlacement, lineRows, type Row } from './flow';
import { type Column, indent } from './geometry';
import type { TextStyle } from './lines';
import type { Surface } from './surface';

/** A document while it is being written. */
export interface Draft {
  readonly content: PdfContent;
  readonly surface: Surface;
  readonly flow: Flow;
  /** The space between the margins. */
  readonly column: Column;
}

const LEVEL_INDENT = 8;
/** Deeper steps would have no room left. */
const MAX_INDENTED_LEVEL = 10;
const HEADING = { size: 24, advance: 15 };

export function columnAtLevel({ column }: Draft, level: number): Column {
  return indent(column, LEVEL_INDENT * Math.min(level, MAX_INDENTED_LEVEL));
}

/** The column as a text needs it that begins on the side of its own direction. */
export function columnOf(text: string, column: Column): Column {
  return { ...column, isRightToLeft: runsRightToLeft(text, column.isRightToLeft) };
}

/** Lays out text of one style. An empty text takes a line too. */
export function layoutText(
  { surface }: Draft,
  text: string,
  style: TextStyle,
  placement: LinePlacement,
): Row[] {
  const span = { text: text.replaceAll('\t', ' ') || ' ', style };
  const column = columnOf(text, placement.column);
  return lineRows(surface, surface.breakLines([span], column.width), { ...placement, column });
}

/** The heading of the index or the history. */
export function placeHeading(draft: Draft, text: string): void {
  const color = hexToRgbArray(draft.content.primaryColor);
  const style = { isBold: true, size: HEADING.size, color };
  const placement = { column: draft.column, lineHeight: HEADING.advance };
  draft.flow.place(layoutText(draft, text, style, placement));
}
