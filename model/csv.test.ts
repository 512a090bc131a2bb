/*
 * Compares the whole text of a small table, byte order mark included.
 */
import { expect, test } from 'vitest';
import { toCsv } from './csv';

test('texts are quoted and guarded against formulas, numbers are neither', () => {
  // Columns count from zero, so 2 is the date: `1/2/2026` stays bare, but the comma in `1, 2`
  // forces quotes. Only the text `-1` gets an apostrophe, not the number.
  const csv = toCsv({
    header: ['Título', 'N', 'Date'],
    unquotedColumns: [2],
    rows: [
      ['a "b", c\nd', -1, '1/2/2026'],
      ['', 0, '1, 2'],
      ['=1+1\nmore', 2, '@x'],
      ...['+1', '-1', '\tx', '\rx'].map((text) => [text]),
    ],
  });
  expect(csv).toBe(
    '\uFEFFTítulo,N,Date\n"a ""b"", c\nd",-1,1/2/2026\n"",0,"1, 2"\n' +
      `"'=1+1\nmore",2,"'@x"\n"'+1"\n"'-1"\n"'\tx"\n"'\rx"`,
  );
});
