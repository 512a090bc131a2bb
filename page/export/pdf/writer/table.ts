import { grey } from '../../colors';
import type { Run, Table } from '../../rich-text/blocks';
import { columnWidths, placeCells } from '../../rich-text/tables';
import { gap, LINE_TOP, type LinePlacement, type Row } from './flow';
import { alignedLeft, CONTENT_END_Y, CONTENT_START_Y } from './geometry';
import type { Line } from './lines';
import type { Surface } from './surface';

const PADDING = { x: 2, y: 1 };
const MARGIN = 2;
const RULE_COLOR = grey(200);

/** A row for each of the table's, or undefined if one of them is taller than a page. */
export function layoutCells(
  table: Table,
  { surface, column, lineHeight, alignment }: LinePlacement & { readonly surface: Surface },
  breakRuns: (runs: readonly Run[], width: number) => readonly Line[],
): Row[] | undefined {
  const widths = columnWidths(table, column.width, ({ runs }) => {
    const lines = breakRuns(runs, Infinity);
    // A little more than is needed, since a sum of widths is not exact.
    return Math.max(0, ...lines.map((line) => line.width)) + 2 * PADDING.x + 0.1;
  });
  const width = widths.reduce((sum, each) => sum + each, 0);
  const left = alignedLeft(column, width, alignment);
  const rows = table.rows.map((row): Row => {
    const cells = placeCells(row, widths).map(({ cell, ...place }) => ({
      box: {
        ...column,
        width: place.width,
        left: left + (column.isRightToLeft ? width - place.offset - place.width : place.offset),
      },
      lines: breakRuns(cell.runs, place.width - 2 * PADDING.x),
    }));
    const lineCount = Math.max(1, ...cells.map((cell) => cell.lines.length));
    const height = lineCount * lineHeight + 2 * PADDING.y;
    return {
      advance: height,
      draw(y) {
        for (const { box, lines } of cells) {
          surface.outline(
            { x: box.left, y: y - LINE_TOP * lineHeight, width: box.width, height },
            RULE_COLOR,
          );
          const inner = { ...box, left: box.left + PADDING.x, width: box.width - 2 * PADDING.x };
          for (const [index, line] of lines.entries()) {
            const baseline = y + PADDING.y + index * lineHeight;
            surface.drawLine(line, alignedLeft(inner, line.width), baseline);
          }
        }
      },
    };
  });
  if (rows.some((row) => row.advance > CONTENT_END_Y - CONTENT_START_Y)) return undefined;
  return [gap(MARGIN), ...rows, gap(MARGIN)];
}
