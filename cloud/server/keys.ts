import { randomBytes } from 'node:crypto';
import type { Database } from './database';

/** What a key of this installation is for. */
export type KeyName = 'tokens' | 'sealing' | 'api';

/** Returns a random 32-byte key, created on first use and stored with the data that it protects. */
export function installationKey(database: Database, name: KeyName): Buffer {
  database.run('CREATE TABLE IF NOT EXISTS keys(name TEXT PRIMARY KEY, value TEXT NOT NULL)');
  database.run('INSERT OR IGNORE INTO keys VALUES(?, ?)', name, randomBytes(32).toString('base64'));
  const [row] = database.all<{ value: string }>('SELECT value FROM keys WHERE name = ?', name);
  if (!row) throw new Error(`The key "${name}" could not be stored.`);
  return Buffer.from(row.value, 'base64');
}
