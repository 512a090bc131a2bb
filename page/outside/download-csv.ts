import { type CsvTable, toCsv } from '#model/csv';
import { downloadBlob } from './download';

/** Saves a report. The file is named by the stem, such as "admins_report_", and today's UTC date. */
export async function downloadCsv(stem: string, table: CsvTable): Promise<void> {
  const date = new Date().toISOString().slice(0, 'yyyy-mm-dd'.length);
  const file = new Blob([toCsv(table)], { type: 'text/csv;charset=utf-8;' });
  await downloadBlob(file, `${stem}${date}.csv`);
}
