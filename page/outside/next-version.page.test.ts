/*
 * Checks that a database made by an earlier version ends up with the same stores and indexes as a
 * new one. The program first opens its databases while a spy records the arguments, and each
 * recorded call becomes a test. That test compares the new database with the list below, then
 * builds a copy of each listed version under another name and opens it with the program's own
 * upgrade callback. Every connection is closed before the same database is opened again.
 */
import { type IDBPDatabase, openDB } from 'idb';
import { expect, test, vi } from 'vitest';
import { unfinishedAccounts } from './cloud/accounts/unfinished-accounts';
import { openGuideDatabase } from './guide-database';
import { readAllRecords } from './recordings/database';

type KeyPath = string | string[];
/**
 * A null key path means that the key is passed separately with each value.
 */
type Stores = Record<string, { keyPath: KeyPath | null; indexes: Record<string, KeyPath> }>;

/**
 * The databases that people have, from every version of the program. When you change a database, add the new one here.
 * Never edit an old one: people still have it.
 */
const databases: readonly { name: string; version: number; stores: Stores }[] = [
  {
    name: 'veldo',
    version: 2,
    stores: {
      guides: { keyPath: 'id', indexes: { userId: 'userId', folderId: 'folderId' } },
      folders: { keyPath: 'id', indexes: { userId: 'userId' } },
    },
  },
  { name: 'veldo-media', version: 1, stores: { media: { keyPath: null, indexes: {} } } },
  { name: 'veldo-recordings', version: 1, stores: { recordings: { keyPath: 'id', indexes: {} } } },
  {
    name: 'veldo-recordings',
    version: 2,
    stores: {
      recordings: { keyPath: 'id', indexes: {} },
      pictures: { keyPath: null, indexes: {} },
    },
  },
  { name: 'veldo-accounts', version: 1, stores: { unfinished: { keyPath: 'email', indexes: {} } } },
];

// With `spy`, the real functions still run and their calls are recorded.
vi.mock('idb', { spy: true });
await Promise.all([openGuideDatabase(), readAllRecords(), unfinishedAccounts()]);
/** How the program opens its databases. Here they are new. */
const opened = [...vi.mocked(openDB).mock.calls];

// The rows must exist when tests are collected, hence the top-level await above.
test.each(opened)(
  '%s, version %i: an older one gets the stores and indexes of a new one',
  async (name, version = 1, callbacks) => {
    // Opening under another name runs the real upgrade without touching the program's own
    // database.
    const storesOnceOpen = async (copy: string, number = version) =>
      storesOf(await openDB(copy, number, callbacks));
    const stores = await storesOnceOpen(name);
    // Fails when a store or index has changed but the list has no entry for it.
    expect(databases).toContainEqual({ name, version, stores });
    // For "veldo-recordings" at version 2, this makes copies of versions 1 and 2. The first gains
    // `pictures` on opening; both are then upgraded to 3, where creating a store that exists would
    // throw.
    for (const old of databases.filter((database) => database.name === name)) {
      const copy = `${name} ${old.version}`;
      await create(copy, old.version, old.stores);
      expect(await storesOnceOpen(copy)).toEqual(stores);
      // As the next version will, if it changes another store.
      expect(await storesOnceOpen(copy, version + 1)).toEqual(stores);
    }
  },
);

async function create(name: string, version: number, stores: Stores): Promise<void> {
  const database = await openDB(name, version, {
    upgrade(created) {
      for (const [storeName, { keyPath, indexes }] of Object.entries(stores)) {
        const store = created.createObjectStore(storeName, { keyPath });
        for (const [index, path] of Object.entries(indexes)) store.createIndex(index, path);
      }
    },
  });
  // A connection left open would block the upgrade that follows.
  database.close();
}

/** Closes the database, too. */
function storesOf(database: IDBPDatabase): Stores {
  const names = [...database.objectStoreNames];
  // A transaction is needed just to reach the key paths and indexes. It throws if there are no
  // stores.
  const transaction = database.transaction(names);
  const stores = names.map((name) => {
    const store = transaction.objectStore(name);
    const indexes = [...store.indexNames].map((index) => [index, store.index(index).keyPath]);
    return [name, { keyPath: store.keyPath, indexes: Object.fromEntries(indexes) }];
  });
  database.close();
  return Object.fromEntries(stores);
}
