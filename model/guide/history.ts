import type { Guide, HistoryEntry } from './guide';

export interface Author {
  readonly user: string;
  readonly userName: string;
}

/** Who a person is in histories. Neither e-mail address nor name need be known. */
export function authorOf(email: string | undefined, name: string | undefined): Author {
  return { user: email || 'unknown@veldo.invalid', userName: name || email || 'Usuario' };
}

/** The history of a new guide. */
export function createdBy(author: Author, now: string): readonly HistoryEntry[] {
  return [{ version: 1, ...author, timestamp: now, action: 'created' }];
}

/** Notes a change at the end of the guide's history. */
export function addHistoryEntry(guide: Guide, author: Author, now: string): Guide {
  const version = Math.max(0, ...guide.history.map((entry) => entry.version)) + 1;
  const entry: HistoryEntry = { version, ...author, timestamp: now, action: 'modified' };
  return { ...guide, history: [...guide.history, entry] };
}
