import { createHash, randomUUID } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import { rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Database } from '../database';

export interface StoredFile {
  /** The path within the bucket. */
  readonly name: string;
  /** The name of the file on disk. It is random: nothing that a client sends becomes part of a path. */
  readonly id: string;
  readonly contentType: string;
  readonly size: number;
  readonly md5Hash: string;
  /** The secret in the download URL. */
  readonly token: string;
  readonly created: string;
}

/** Keeps the bytes of each file in a folder, and what is known about it in the database. */
export class FileStore {
  constructor(
    private readonly database: Database,
    private readonly folder: string,
  ) {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    database.run(
      `CREATE TABLE IF NOT EXISTS files(name TEXT PRIMARY KEY, id TEXT NOT NULL, contentType TEXT NOT NULL,
        size INTEGER NOT NULL, md5Hash TEXT NOT NULL, token TEXT NOT NULL, created TEXT NOT NULL)`,
    );
  }

  find(name: string): StoredFile | undefined {
    return this.database.all<StoredFile>('SELECT * FROM files WHERE name = ?', name)[0];
  }

  pathOf({ id }: Pick<StoredFile, 'id'>): string {
    return join(this.folder, id);
  }

  /** Creates or replaces a file, with a new token. The bytes are on disk before the record names them. */
  async save(name: string, contentType: string, bytes: Buffer): Promise<StoredFile> {
    const file: StoredFile = {
      name,
      id: randomUUID(),
      contentType,
      size: bytes.length,
      md5Hash: createHash('md5').update(bytes).digest('base64'),
      token: randomUUID(),
      created: new Date().toISOString(),
    };
    await writeFile(this.pathOf(file), bytes, { flush: true });
    const replaced = this.find(name);
    this.database.run(
      'INSERT OR REPLACE INTO files VALUES(?, ?, ?, ?, ?, ?, ?)',
      name,
      file.id,
      contentType,
      file.size,
      file.md5Hash,
      file.token,
      file.created,
    );
    if (replaced) await rm(this.pathOf(replaced), { force: true });
    return file;
  }
}
