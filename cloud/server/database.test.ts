/*
 * Checks that a transaction whose rollback has already happened still passes on the original error
 * and leaves the connection usable.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { openDatabase } from './database';

test('a transaction that SQLite has rolled back itself: its cause is reported, and the next one works', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'database-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const database = await openDatabase(join(folder, 'file'));
  onTestFinished(() => database.close());
  database.run('CREATE TABLE notes(text TEXT)');

  const write = () => {
    database.run("INSERT INTO notes VALUES('lost')");
    // As SQLite does when the disk is full.
    database.run('ROLLBACK');
    // At this point no transaction is open, so the ROLLBACK that `transaction` issues fails too.
    // That second error must not hide this one, and the row "lost" must not reappear.
    throw new Error('The disk is full');
  };
  expect(() => database.transaction(write)).toThrow('The disk is full');
  database.transaction(() => database.run("INSERT INTO notes VALUES('kept')"));
  expect(database.all('SELECT text FROM notes')).toEqual([{ text: 'kept' }]);
});
