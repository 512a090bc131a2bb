import {
  type DocumentSnapshot,
  getAggregateFromServer,
  getDocFromServer,
  runTransaction,
  sum,
} from 'firebase/firestore';
import { userReference } from '../accounts/user-documents';
import { getFirestoreDb } from '../client';
import { kbCollection, metaReference } from './references';

/**
 * Stores what the entries add up to as the storage in use, for the owner. A publication that changes the record
 * meanwhile wins.
 */
export async function recountStorage(tenantId: string): Promise<void> {
  const meta = metaReference(tenantId);
  const before = await getDocFromServer(meta);
  const sizes = { total: sum('sizeInBytes') };
  const counted = await getAggregateFromServer(kbCollection(tenantId, 'guides'), sizes);
  const storageUsed = Math.max(0, counted.data().total);
  await runTransaction(getFirestoreDb(), async (transaction) => {
    const current = await transaction.get(meta);
    if (!current.exists() || versionOf(current) !== versionOf(before)) return;
    if (current.get('storageUsed') === storageUsed) return;
    transaction.update(meta, { storageUsed, updatedAt: new Date().toISOString() });
    transaction.update(userReference(tenantId), { kbStorageUsed: storageUsed });
  });
}

/** Every change of the quota writes both. */
function versionOf(meta: DocumentSnapshot): string {
  return JSON.stringify([meta.get('updatedAt'), meta.get('storageUsed')]);
}
