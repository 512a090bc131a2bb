/**
 * Accounts whose document is not stored yet. Creating both is not atomic, so an interrupted
 * registration is completed from this local record.
 */
import { openDB, type DBSchema } from 'idb';
import type { UserChange } from '#model/account/user';

export interface UnfinishedAccount {
  readonly email: string;
  /** Without an `id` while the account itself may be missing. Never holds a password. */
  readonly document: UserChange;
}

interface Accounts extends DBSchema {
  unfinished: { key: string; value: UnfinishedAccount };
}

/** Not localStorage, which is flushed seconds later and loses writes if the app is killed. */
const open = () =>
  openDB<Accounts>('veldo-accounts', 1, {
    upgrade(database) {
      if (!database.objectStoreNames.contains('unfinished'))
        database.createObjectStore('unfinished', { keyPath: 'email' });
    },
  });

async function withStore<Result>(
  work: (database: Awaited<ReturnType<typeof open>>) => Promise<Result>,
): Promise<Result> {
  const database = await open();
  try {
    return await work(database);
  } finally {
    database.close();
  }
}

export function unfinishedAccounts(): Promise<UnfinishedAccount[]> {
  return withStore((database) => database.getAll('unfinished'));
}

export function unfinishedAccount(email: string): Promise<UnfinishedAccount | undefined> {
  return withStore((database) => database.get('unfinished', keyOf(email)));
}

export async function saveUnfinished({ email, document }: UnfinishedAccount): Promise<void> {
  await withStore((database) => database.put('unfinished', { email: keyOf(email), document }));
}

export async function deleteUnfinished(email: string): Promise<void> {
  await withStore((database) => database.delete('unfinished', keyOf(email)));
}

/** The server stores addresses in lower case. */
const keyOf = (email: string) => email.toLowerCase();
