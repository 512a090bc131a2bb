/**
 * Accounts whose document is not stored yet. An account and its document lie in two places of the cloud; what
 * ends between the two is finished from here.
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

/** Not the page's local storage: that is written to disk seconds later, and lost when the program is ended. */
const open = () =>
  openDB<Accounts>('veldo-accounts', 1, {
    upgrade: (database) => void database.createObjectStore('unfinished', { keyPath: 'email' }),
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

export async function keepUnfinished({ email, document }: UnfinishedAccount): Promise<void> {
  await withStore((database) => database.put('unfinished', { email: keyOf(email), document }));
}

export async function forgetUnfinished(email: string): Promise<void> {
  await withStore((database) => database.delete('unfinished', keyOf(email)));
}

/** The cloud keeps addresses in lower case. */
const keyOf = (email: string) => email.toLowerCase();
