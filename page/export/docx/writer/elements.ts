/** Small building blocks of the document. */
import {
  type IFloating,
  ImageRun,
  LineRuleType,
  Paragraph,
  type ParagraphChild,
  Table,
  TableBorders,
  TableLayoutType,
  type TableRow,
  WidthType,
} from 'docx';
import type { Size } from '#model/geometry';
import type { DocxPicture } from '../content';

const HAIRLINE = 20;

/** Where a description stands. */
export interface Placement {
  /** Twips. */
  readonly indent: number;
  readonly alignment?: 'left' | 'center' | 'right';
}

export function image({ type, data }: DocxPicture, size: Size, floating?: IFloating): ImageRun {
  return new ImageRun({ type, data, transformation: size, floating });
}

/** A paragraph of an exact height in twips. Word needs one between two tables, and at the end of a cell. */
export function gap(height = HAIRLINE, children: readonly ParagraphChild[] = []): Paragraph {
  return new Paragraph({ children, spacing: { line: height, lineRule: LineRuleType.EXACT } });
}

/** As wide as its place, without borders. */
export function plainTable(
  rows: readonly TableRow[],
  columnWidths: readonly number[],
  isRightToLeft = false,
): Table {
  return new Table({
    rows,
    columnWidths,
    width: { size: 100, type: WidthType.PERCENTAGE },
    layout: TableLayoutType.FIXED,
    borders: TableBorders.NONE,
    // Not left out if false: LibreOffice would take the direction of the first text.
    visuallyRightToLeft: isRightToLeft,
  });
}

/** A stored template may hold any value. */
export function alignmentOf(value: string | undefined): 'left' | 'center' | 'right' | undefined {
  return value === 'left' || value === 'center' || value === 'right' ? value : undefined;
}
