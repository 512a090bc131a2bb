/** The super administrator's table of accounts. */
import type { CsvTable } from '../csv';
import type { Account } from './accounts';
import { matchesSearch } from './search';

export interface AdminStats {
  readonly userCount: number;
  /** Guides ever created in the tenant. */
  readonly guideCount: number;
  /** Guides that are published now. */
  readonly kbGuideCount: number;
  readonly aiQueries: number;
}

export interface AdminRow extends AdminStats {
  readonly account: Account;
}

export type AdminSortKey = keyof AdminStats | 'email' | 'registeredAt';

export interface AdminSort {
  readonly key: AdminSortKey;
  readonly direction: 'asc' | 'desc';
}

/**
 * Used for an account that has no entry in the stats map: its figures count as zeros, so the
 * numeric comparison never meets undefined.
 */
const noStats: AdminStats = { userCount: 0, guideCount: 0, kbGuideCount: 0, aiQueries: 0 };

/** The accounts whose address contains the search text. Equal rows keep their order in both directions. */
export function sortedAdmins(
  admins: readonly Account[],
  stats: ReadonlyMap<string, AdminStats>,
  search: string,
  { key, direction }: AdminSort,
): AdminRow[] {
  // The sign flips each comparison instead of the sorted list being reversed. A tie stays zero
  // either way, and the stable sort then leaves it alone.
  const sign = direction === 'asc' ? 1 : -1;
  return admins
    .filter(({ email }) => matchesSearch(search, email))
    .map((account) => ({ account, ...(stats.get(account.id) ?? noStats) }))
    .toSorted((a, b) => sign * compare(a, b, key));
}

function compare(a: AdminRow, b: AdminRow, key: AdminSortKey): number {
  // An account without an address compares as empty text, so it leads in ascending order.
  if (key === 'email') return (a.account.email ?? '').localeCompare(b.account.email ?? '');
  if (key === 'registeredAt') return registrationTime(a) - registrationTime(b);
  return a[key] - b[key];
}

function registrationTime({ account }: AdminRow): number {
  // A missing or unreadable date parses to NaN, which would make the order inconsistent. It
  // becomes 0, so such accounts sort as if registered at the start of 1970.
  return Date.parse(account.registeredAt ?? '') || 0;
}

/**
 * Rows are written in the order given, and the cells must keep the order of the header.
 */
export function adminsReport(rows: readonly AdminRow[]): CsvTable {
  return {
    header: ['Email', 'Usuarios', 'Documentos', 'Guías en KB', 'Consultas IA'],
    rows: rows.map(({ account, userCount, guideCount, kbGuideCount, aiQueries }) => [
      account.email ?? '',
      userCount,
      guideCount,
      kbGuideCount,
      aiQueries,
    ]),
  };
}
