import type { Guide, HistoryEntry } from './guide';

export interface Author {
  readonly user: string;
  readonly userName: string;
}

/** Returns the author for history entries, with fallbacks for a missing email or name. */
export function authorOf(email: string | undefined, name: string | undefined): Author {
  return { user: email || 'unknown@veldo.invalid', userName: name || email || 'Usuario' };
}

/** The history of a new guide. */
export function createdBy(author: Author, now: string): readonly HistoryEntry[] {
  return [{ version: 1, ...author, timestamp: now, action: 'created' }];
}

/** Appends a "modified" entry to the guide's history. */
export function addHistoryEntry(guide: Guide, author: Author, now: string): Guide {
  const version = Math.max(0, ...guide.history.map((entry) => entry.version)) + 1;
  const entry: HistoryEntry = { version, ...author, timestamp: now, action: 'modified' };
  return { ...guide, history: [...guide.history, entry] };
}
