/*
 * Turns an HTML table into rows whose spans add up to the same number of columns. `readTable` goes
 * through the rows from top to bottom and notes for each column how many further rows a cell above
 * still covers. The caller reads the content of a cell into blocks, which `runsOf` joins into a
 * single list of runs. Short rows are filled up at the end, once the length of all rows is known.
 */
import type { Block, Run, Table, TableCell } from './blocks';

/**
 * The same object fills every empty place, so changing one such cell would change them all.
 */
const EMPTY_CELL: TableCell = { runs: [], span: 1 };

/** Whether a writer can lay the table out. Others are read as lines of text. */
export function isPlainTable(element: Element): element is HTMLTableElement {
  return element instanceof HTMLTableElement && !element.querySelector('img, table');
}

/** Where a cell reaches into further rows, those get empty cells. */
export function readTable(
  table: HTMLTableElement,
  readCell: (cell: HTMLTableCellElement) => readonly Block[],
): Table {
  // This counts cells, not their spans: rows of 3, 1 and 2 cells give 3. Without rows it is
  // -Infinity, which no cell then gets to see.
  const widest = Math.max(...Array.from(table.rows, (row) => row.cells.length));
  /** The number of further rows that are taken, by column. */
  const taken: number[] = [];
  const rows = Array.from(table.rows, (row) => {
    const cells: TableCell[] = [];
    let column = 0;
    const skipTaken = () => {
      // Stops at a column that is free (0) or that no cell has reached yet (undefined).
      for (let rest = taken[column]; rest; rest = taken[column]) {
        taken[column++] = rest - 1;
        cells.push(EMPTY_CELL);
      }
    };
    for (const cell of row.cells) {
      skipTaken();
      // With `widest` 3 and `column` 1, a `colspan` of 9 becomes 2. The lower bound of 1 keeps a
      // cell that lies beyond the widest row from losing its width.
      const span = Math.min(cell.colSpan, Math.max(1, widest - column));
      cells.push({ runs: runsOf(readCell(cell)), span });
      // A `rowspan` of 2 leaves 1 here, so the next row skips the column once and counts it down
      // to 0.
      for (const end = column + span; column < end; column++) taken[column] = cell.rowSpan - 1;
    }
    // Columns to the right of the row's last cell may be taken as well.
    skipTaken();
    return cells;
  });
  return { kind: 'table', rows: withEqualLengths(rows) };
}

function withEqualLengths(rows: readonly TableCell[][]): TableCell[][] {
  const lengthOf = (row: readonly TableCell[]) => row.reduce((sum, { span }) => sum + span, 0);
  const columnCount = Math.max(0, ...rows.map(lengthOf));
  // Below a row of two cells, a row with the single cell "e" gets one empty cell.
  return rows.map((row) => [
    ...row,
    ...Array.from({ length: columnCount - lengthOf(row) }, () => EMPTY_CELL),
  ]);
}

function runsOf(blocks: readonly Block[]): Run[] {
  return blocks.flatMap((block, index): Run[] => {
    // The break stands before a block, not after it, so a cell does not end in one.
    const lineBreak: Run[] = index > 0 ? [{ kind: 'break' }] : [];
    if (block.kind === 'preformatted') return [...lineBreak, { kind: 'text', text: block.text }];
    if (block.kind !== 'paragraph') return [];
    const { listItem, runs } = block;
    // Only the first paragraph of an item shows a marker; what continues it is just a new line.
    if (!listItem || listItem.isContinuation) return [...lineBreak, ...runs];
    const marker = listItem.type === 'ol' ? `${listItem.counter}. ` : '• ';
    return [...lineBreak, { kind: 'text', text: marker }, ...runs];
  });
}
