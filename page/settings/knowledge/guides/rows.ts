/** The published guides as the table shows, sorts and exports them. */
import type { CsvTable } from '#model/csv';
import { formatBytes } from '#model/format-bytes';
import type { Sort } from '#page/ui/controls/SortHeader';
import type { KbData } from '../use-kb-data';

export interface GuideRow {
  readonly id: string;
  readonly title: string;
  /** Names; empty for none. */
  readonly category: string;
  readonly subcategory: string;
  readonly views: number;
  readonly helpfulVotes: number;
  readonly totalVotes: number;
  /** The share of helpful votes, smoothed so that a guide without votes ranks in the middle. */
  readonly feedback: number;
  readonly author: string;
  readonly uploadedBy: string | undefined;
  readonly modifiedAt: string;
  readonly sizeInBytes: number;
  readonly isUnlisted: boolean;
  readonly kbExcludeFromAI: boolean;
}

/**
 * A field added to GuideRow becomes a sort key unless it is excluded here, and compare must then
 * be able to order it.
 */
export type SortKey = Exclude<keyof GuideRow, 'id' | 'helpfulVotes' | 'totalVotes' | 'uploadedBy'>;

export function rowsOf({ entries, categories, userNames }: Omit<KbData, 'branding'>): GuideRow[] {
  // Main categories and subcategories come in one list, so one map serves both. Looking up null,
  // or the id of a deleted category, finds nothing and gives an empty name.
  const names = new Map<string | null, string>(categories.map(({ id, name }) => [id, name]));
  return entries.map((entry) => {
    const { id, title, modifiedAt, uploadedBy, helpfulVotes = 0, totalVotes = 0 } = entry;
    // Feedback is 1 / 2 without votes, 4 / 6 for three helpful of four, and 1 / 4 for none of two.
    // The author uses || and not ??, so that an empty name also falls through to the next source.
    return {
      id,
      title,
      category: names.get(entry.categoryId) ?? '',
      subcategory: names.get(entry.subcategoryId) ?? '',
      views: entry.views ?? 0,
      helpfulVotes,
      totalVotes,
      feedback: (helpfulVotes + 1) / (totalVotes + 2),
      author: entry.uploadedByName || userNames.get(uploadedBy ?? '') || uploadedBy || '',
      uploadedBy,
      modifiedAt,
      sizeInBytes: entry.sizeInBytes ?? 0,
      isUnlisted: entry.isUnlisted ?? false,
      kbExcludeFromAI: entry.kbExcludeFromAI ?? false,
    };
  });
}

/** Blanks in the search count, unless it has nothing else. Ties keep their order in both directions. */
export function searchAndSort(
  rows: readonly GuideRow[],
  search: string,
  { key, direction }: Sort<SortKey>,
): GuideRow[] {
  const wanted = search.trim() ? search.toLowerCase() : '';
  // Multiplying by the sign leaves ties at 0, and the stable sort keeps their order; reversing an
  // ascending result would turn them around.
  const sign = direction === 'asc' ? 1 : -1;
  return rows
    .filter(({ title }) => title.toLowerCase().includes(wanted))
    .toSorted((a, b) => sign * compare(a[key], b[key]));
}

function compare(a: GuideRow[SortKey], b: GuideRow[SortKey]): number {
  // Both values come from the same key and so have the same type. False counts as 0 and true as 1,
  // and modifiedAt is compared as text, not as a date.
  return typeof a === 'string' ? a.localeCompare(String(b)) : Number(a) - Number(b);
}

export function shortDate(time: string): string {
  return new Date(time).toLocaleDateString();
}

const CSV_HEADER = [
  'Título',
  'Categoría',
  'Subcategoría',
  'Vistas',
  'Feedback Útil',
  'Feedback Total',
  'Última Modificación',
  'Autor',
  'Peso',
];

/**
 * The cells must keep the order of CSV_HEADER. The unquoted columns are looked up by name and
 * become 6, 7 and 8; a name missing from the header would give -1. The author's cell holds the
 * uploader's id, not the name shown in the table.
 */
export function csvOf(rows: readonly GuideRow[]): CsvTable {
  return {
    header: CSV_HEADER,
    unquotedColumns: ['Última Modificación', 'Autor', 'Peso'].map((name) =>
      CSV_HEADER.indexOf(name),
    ),
    rows: rows.map((row) => [
      row.title,
      row.category,
      row.subcategory,
      row.views,
      row.helpfulVotes,
      row.totalVotes,
      shortDate(row.modifiedAt),
      row.uploadedBy || 'N/A',
      formatBytes(row.sizeInBytes),
    ]),
  };
}
