import Papa from 'papaparse';

export interface CsvTable {
  readonly header: readonly string[];
  /** Texts are written in quotes, numbers without. */
  readonly rows: readonly (readonly (string | number)[])[];
  /** Indexes of the text columns that are quoted only when their value needs it. */
  readonly unquotedColumns?: readonly number[];
}

/** Spreadsheets read the file as UTF-8 only with it. */
const BYTE_ORDER_MARK = '\uFEFF';
/** A spreadsheet would run a text that starts like this. */
const FORMULA_START = /^[=+\-@\t\r]/;

/** A text that looks like a formula gets an apostrophe in front. */
export function toCsv({ header, rows, unquotedColumns = [] }: CsvTable): string {
  const lines = rows.map((row) =>
    Papa.unparse([row], {
      escapeFormulae: FORMULA_START,
      quotes: (value: unknown, column: number) =>
        typeof value === 'string' && !unquotedColumns.includes(column),
    }),
  );
  return BYTE_ORDER_MARK + [Papa.unparse([header]), ...lines].join('\n');
}
