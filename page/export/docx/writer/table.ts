/*
 * Writes a table of a description as a bordered Word table with fixed columns. The column widths
 * are worked out first, from the longest line of the cells and the room inside a step, and the
 * cells are then placed on them. What stands in a cell is written by the caller's `writeCell`,
 * which spares this code an import back into the paragraph code.
 */
import {
  BorderStyle,
  type Paragraph,
  Table,
  TableCell,
  TableLayoutType,
  TableRow,
  WidthType,
} from 'docx';
import { textWidth } from '../../paged/text-metrics';
import type * as Rich from '../../rich-text/blocks';
import { textOfRuns, visibleRuns } from '../../rich-text/runs';
import { columnWidths, placeCells } from '../../rich-text/tables';
import type { DocxContent } from '../content';
import type { Placement } from './elements';
import { STEP_MARGINS, TEXT_WIDTH, TWIPS_PER_POINT } from './geometry';
import { BODY_SIZE, CODE_FONT } from './styles';

const RULE = { style: BorderStyle.SINGLE, size: 4, color: 'C8C8C8' };
const BORDERS = { top: RULE, bottom: RULE, left: RULE, right: RULE };
const PADDING = { top: 40, bottom: 40, left: 100, right: 100 };

export function descriptionTable(
  table: Rich.Table,
  { indent, alignment }: Placement,
  { fontFamily, isRightToLeft }: DocxContent,
  writeCell: (runs: readonly Rich.Run[]) => Paragraph,
): Table {
  // The room inside a step's box, 8546 twips without an indent. A table on the cover is held to it
  // too.
  const available = TEXT_WIDTH - STEP_MARGINS.left - STEP_MARGINS.right - indent;
  const widths = columnWidths(table, available, ({ runs }) => {
    const lines = textOfRuns(visibleRuns(runs)).split('\n');
    // One run of code is enough to measure the whole cell in the code font. Measuring as bold
    // leaves room for bold text.
    const family = runs.some((run) => run.kind === 'text' && run.isCode) ? CODE_FONT : fontFamily;
    const font = { family, size: BODY_SIZE, isBold: true };
    const longest = Math.max(...lines.map((line) => textWidth(line, font)));
    // A longest line of 50 points asks for 50 * 20 + 200 = 1200 twips.
    return longest * TWIPS_PER_POINT + PADDING.left + PADDING.right;
  }).map(Math.round);
  const rows = table.rows.map((row) => {
    const children = placeCells(row, widths).map(
      ({ cell, width }) =>
        new TableCell({
          children: [writeCell(cell.runs)],
          columnSpan: cell.span,
          width: { size: width, type: WidthType.DXA },
          borders: BORDERS,
          margins: PADDING,
        }),
    );
    // A long table can still break between its rows.
    return new TableRow({ children, cantSplit: true });
  });
  // The total is summed from the rounded columns, so it agrees with them exactly. An alignment of
  // `left` is left out, like a missing one, and the indent then places the table.
  return new Table({
    rows,
    columnWidths: widths,
    width: { size: widths.reduce((sum, width) => sum + width, 0), type: WidthType.DXA },
    indent: { size: indent, type: WidthType.DXA },
    alignment: alignment === 'center' || alignment === 'right' ? alignment : undefined,
    layout: TableLayoutType.FIXED,
    visuallyRightToLeft: isRightToLeft,
  });
}
