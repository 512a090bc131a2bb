/**
 * Reads and changes other people's user documents. The access rules decide who may.
 * Writes are transactions: offline they fail, where a plain write would wait without a word.
 */
import {
  collection,
  getCountFromServer,
  query,
  type Query,
  runTransaction,
  type Transaction,
  where,
} from 'firebase/firestore';
import { removeUndefined } from '#model/account/fields';
import type { UserDocument } from '#model/account/user';
import { type Account, type AdminUpdate, readAccount } from '#model/admin/accounts';
import { userReference } from './accounts/user-documents';
import { getFirestoreDb } from './client';
import { metaReference, readRecords } from './knowledge/references';

export function getUsersCreatedBy(adminId: string): Promise<Account[]> {
  return readRecords(usersOf(adminId), readAccount);
}

/** The server counts; no document is transferred. */
export async function countUsersCreatedBy(adminId: string): Promise<number> {
  return (await getCountFromServer(usersOf(adminId))).data().count;
}

export function getAllAdminsAndSuperAdmins(): Promise<Account[]> {
  return readRecords(query(allUsers(), where('role', 'in', ['admin', 'superadmin'])), readAccount);
}

/** Writes these fields and no others. Fails if the user has been deleted. */
export function adminUpdateUser(uid: string, fields: Partial<UserDocument>): Promise<void> {
  return commit((batch) => batch.update(userReference(uid), fields));
}

/** Deletes the document. The sign-in account stays, and is refused from then on. */
export function adminDeleteUser(uid: string): Promise<void> {
  return commit((batch) => batch.delete(userReference(uid)));
}

/** Updates an account, and gives its storage limit to its users and its knowledge base: all or nothing. */
export async function superAdminUpdateAdminAndUsers(
  adminId: string,
  update: AdminUpdate,
): Promise<void> {
  const { kbStorageLimit } = update;
  try {
    const users = await getUsersCreatedBy(adminId);
    await commit((batch) => {
      batch.update(userReference(adminId), removeUndefined(update));
      if (kbStorageLimit === undefined) return;
      for (const { id } of users) batch.update(userReference(id), { kbStorageLimit });
      batch.set(metaReference(adminId), { storageLimit: kbStorageLimit }, { merge: true });
    });
  } catch (cause) {
    console.error('Error propagating admin updates:', cause);
    throw new Error('Failed to update tenant limits.', { cause });
  }
}

function allUsers(): Query {
  return collection(getFirestoreDb(), 'users');
}

export function usersOf(adminId: string): Query {
  return query(allUsers(), where('createdBy', '==', adminId));
}

/** Nothing is read, so there is no conflict that another attempt would resolve. */
function commit(write: (batch: Transaction) => void): Promise<void> {
  return runTransaction(getFirestoreDb(), async (batch) => void write(batch), { maxAttempts: 1 });
}
