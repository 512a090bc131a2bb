/** What the formats do with the tables of a description. */
import type { Block, Run, Table, TableCell, TextBlock } from './blocks';

/** For a format that cannot show tables: each row becomes a paragraph. */
export function withoutTables(blocks: readonly Block[]): TextBlock[] {
  return blocks.flatMap((block): TextBlock | TextBlock[] =>
    block.kind === 'table'
      ? block.rows.map((row) => ({ kind: 'paragraph', runs: row.flatMap(runsInLine) }))
      : block,
  );
}

function runsInLine({ runs }: TableCell, index: number): Run[] {
  const text = (content: string) => ({ kind: 'text', text: content }) as const;
  const line = runs.map((run) => (run.kind === 'break' ? text(' ') : run));
  return index > 0 ? [text(' | '), ...line] : line;
}

/**
 * Shares out the width of a page. Narrow columns get what they need, and the others divide the rest.
 * @param measure the width of a cell's longest line
 */
export function columnWidths(
  { rows }: Table,
  available: number,
  measure: (cell: TableCell) => number,
): number[] {
  const needs: number[] = [];
  for (const row of rows) {
    let column = 0;
    for (const cell of row) {
      const need = measure(cell) / cell.span;
      for (const end = column + cell.span; column < end; column++)
        needs[column] = Math.max(needs[column] ?? 0, need);
    }
  }
  const widths = [...needs];
  let free = available;
  const fromNarrowest = needs.map((need, column) => ({ need, column }));
  fromNarrowest.sort((a, b) => a.need - b.need);
  for (const [done, { need, column }] of fromNarrowest.entries()) {
    const width = Math.min(need, free / (needs.length - done));
    widths[column] = width;
    free -= width;
  }
  return widths;
}

/** Each cell of a row with its place in the table. */
export function placeCells(row: readonly TableCell[], widths: readonly number[]) {
  let column = 0;
  let offset = 0;
  return row.map((cell) => {
    const covered = widths.slice(column, column + cell.span);
    const width = covered.reduce((sum, each) => sum + each, 0);
    const place = { cell, offset, width };
    column += cell.span;
    offset += width;
    return place;
  });
}
