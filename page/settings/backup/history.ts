/** The backups that a user has saved on this computer, newest first. */
import { preference, type Preference } from '#page/outside/preference';

export interface BackupRecord {
  /** ISO 8601. */
  readonly date: string;
  /** Bytes. */
  readonly size: number;
  /**
   * The name the file was saved under, which may differ from the proposed one.
   */
  readonly fileName: string;
}

/**
 * The user id is part of the key, so accounts on one computer keep separate lists.
 */
export function backupHistory(userId: string): Preference<readonly BackupRecord[]> {
  return preference<readonly BackupRecord[]>(`backupHistory_${userId}`, [], {
    // Drops single malformed entries and keeps the rest; a stored value that is no array yields
    // undefined.
    parse: (stored) => (Array.isArray(stored) ? stored.filter(isBackupRecord) : undefined),
  });
}

function isBackupRecord(value: unknown): value is BackupRecord {
  // The type of null is also "object", so it needs a check of its own.
  if (typeof value !== 'object' || value === null) return false;
  const { date, size, fileName } = value as Record<string, unknown>;
  return typeof date === 'string' && typeof size === 'number' && typeof fileName === 'string';
}
