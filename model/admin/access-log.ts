/*
 * Narrows the access log to entries that match both the chosen role and the search text, keeping
 * their order.
 */
import type { AccessLogEntry } from '../account/logs';
import type { Role } from '../account/user';
import { matchesSearch } from './search';

export type RoleFilter = Role | 'all';

export function filterAccesses(
  entries: readonly AccessLogEntry[],
  search: string,
  role: RoleFilter,
): AccessLogEntry[] {
  return entries.filter(
    (entry) =>
      (role === 'all' || entry.role === role) && matchesSearch(search, entry.username, entry.email),
  );
}
