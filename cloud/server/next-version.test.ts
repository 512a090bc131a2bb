import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { type Database, openDatabase } from './database';
import { startCloud } from './start';

/**
 * The tables that people have, from every version of the program. When you change a table, add the new one here. Never
 * edit an old one: people still have it.
 */
const tables = [
  `CREATE TABLE accounts(uid TEXT PRIMARY KEY, email TEXT NOT NULL UNIQUE, name TEXT, password TEXT NOT NULL,
    isVerified INTEGER NOT NULL, createdAt INTEGER NOT NULL, signedInAt INTEGER NOT NULL, session INTEGER NOT NULL)`,
  `CREATE TABLE codes(code TEXT PRIMARY KEY, kind TEXT NOT NULL, uid TEXT NOT NULL,
    email TEXT NOT NULL, expiresAt INTEGER NOT NULL)`,
  `CREATE TABLE documents(collection TEXT NOT NULL, id TEXT NOT NULL, fields TEXT NOT NULL,
    created INTEGER NOT NULL, updated INTEGER NOT NULL, PRIMARY KEY(collection, id)) WITHOUT ROWID`,
  `CREATE TABLE files(name TEXT PRIMARY KEY, id TEXT NOT NULL, contentType TEXT NOT NULL,
    size INTEGER NOT NULL, md5Hash TEXT NOT NULL, token TEXT NOT NULL, created TEXT NOT NULL)`,
  'CREATE TABLE keys(name TEXT PRIMARY KEY, value TEXT NOT NULL)',
  'CREATE TABLE ports(service TEXT PRIMARY KEY, port INTEGER NOT NULL)',
  `CREATE TABLE ssoAccounts(adminId TEXT NOT NULL, email TEXT NOT NULL, uid TEXT NOT NULL,
    PRIMARY KEY(adminId, email))`,
];

interface Part {
  readonly type: string;
  readonly name: string;
  readonly columns: string;
  readonly sql: string;
}

/** The tables and indexes. */
const partsOf = (database: Database) =>
  database.all<Part>(
    `SELECT type, name, sql, coalesce((SELECT group_concat(name) FROM pragma_table_info(part.name)),
      (SELECT group_concat(name) FROM pragma_index_info(part.name))) AS columns
      FROM sqlite_master AS part ORDER BY name`,
  );

const isTable = ({ type }: Part) => type === 'table';

/** Starts the cloud on a database with this table, or on a new one, and returns what the database then has. */
async function partsAfterStart(table?: string): Promise<Part[]> {
  const folder = mkdtempSync(join(tmpdir(), 'cloud-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const open = () => openDatabase(join(folder, 'cloud.sqlite'));
  if (table) {
    const old = await open();
    old.run(table);
    // SQLite adds some columns to an empty table only.
    for (const { name, columns } of partsOf(old).filter(isTable))
      old.run(`INSERT INTO ${name} VALUES(${columns.replaceAll(/\w+/g, '1')})`);
    old.close();
  }
  const cloud = await startCloud({ folder, log: console.error });
  await cloud.close();
  const database = await open();
  const parts = partsOf(database);
  database.close();
  return parts;
}

const inOneLine = (sql: string) => sql.replaceAll(/\s+/g, ' ');

test('the tables of a new database are in the list', async () => {
  const created = (await partsAfterStart()).filter(isTable).map(({ sql }) => inOneLine(sql));
  expect(tables.map(inOneLine)).toEqual(expect.arrayContaining(created));
});

test.each(tables)('an old table gets the columns and indexes of a new one: %s', async (table) => {
  const shapeOf = (parts: Part[]) => parts.map(({ name, columns }) => `${name}: ${columns}`);
  expect(shapeOf(await partsAfterStart(table))).toEqual(shapeOf(await partsAfterStart()));
});
