/*
 * Checks how `columnWidths` divides a width of 100. Tables are given as text lengths, and the
 * measure passed in counts characters, so a length is the width that a cell needs.
 */
import { expect, test } from 'vitest';
import type { Table, TableCell } from './blocks';
import { columnWidths } from './tables';

/** Cells by their length, and their span if it is not 1. */
function table(...rows: readonly (number | readonly [length: number, span: number])[][]): Table {
  const cell = (length: number, span: number): TableCell => ({
    runs: [{ kind: 'text', text: 'x'.repeat(length) }],
    span,
  });
  return {
    kind: 'table',
    rows: rows.map((row) =>
      row.map((each) => (typeof each === 'number' ? cell(each, 1) : cell(...each))),
    ),
  };
}

// In the second case 10 is met in full, and the remaining 90 is halved, since 80 and 200 both
// exceed 45. In the third, a cell of 40 over two columns needs 20 in each.
test.each([
  ['needs are met', table([10, 20], [30, 5]), [30, 20]],
  ['wide columns divide what narrow ones leave', table([10, 80, 200]), [10, 45, 45]],
  ['columns under spanning cells only', table([[20, 2], 30], [[40, 2], 1]), [20, 20, 30]],
])('%s', (_name, given, widths) => {
  const lengthOf = ({ runs: [run] }: TableCell) => (run?.kind === 'text' ? run.text.length : 0);
  expect(columnWidths(given, 100, lengthOf)).toEqual(widths);
});
