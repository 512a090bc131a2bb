import { expect, test, vi } from 'vitest';
import { saveUnfinished } from './cloud/accounts/unfinished-accounts';
import { addFolder, mediaKeys, readFolders, writeMedia } from './guide-database';
import { readAllRecords } from './recordings/database';

/** Each database is first opened as it is now, and then by a version of the program that has raised its number. */
vi.mock('idb', async (importOriginal) => {
  const idb = await importOriginal<typeof import('idb')>();
  const openDB: typeof idb.openDB = async (name, version = 1, callbacks = {}) => {
    (await idb.openDB(name, version, callbacks)).close();
    return idb.openDB(name, version + 1, callbacks);
  };
  return { ...idb, openDB };
});

test('the next version of each database opens over what the present one has stored', async () => {
  const folder = { id: 'f', name: 'Invoices', userId: 'ann', createdAt: '', color: '' };
  await addFolder(folder);
  expect(await readFolders('ann')).toEqual([folder]);
  await writeMedia(new Map([['picture', new Blob(['x'])]]));
  expect(await mediaKeys()).toEqual(['picture']);
  expect(await readAllRecords()).toEqual([]);
  await saveUnfinished({ email: 'ann@example.com', document: {} });
});
