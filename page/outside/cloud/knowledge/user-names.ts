import { getDoc } from 'firebase/firestore';
import { readAccount } from '#model/admin/accounts';
import { userReference } from '../accounts/user-documents';
import { getUsersCreatedBy } from '../administration';
import { readRecord } from './references';

/** Returns the names of a tenant's people by uid, as far as the caller may read them. Never rejects. */
export async function getUserNames(tenantId: string): Promise<Map<string, string>> {
  const names = new Map<string, string>();
  try {
    const owner = await getDoc(userReference(tenantId));
    if (owner.exists()) names.set(tenantId, readRecord(owner, readAccount).name || 'Admin');
  } catch {
    console.warn("Could not fetch admin name (likely permission issue), defaulting to 'Admin'");
    names.set(tenantId, 'Admin');
  }
  try {
    for (const { id, name } of await getUsersCreatedBy(tenantId))
      names.set(id, name || 'Unknown User');
  } catch (error) {
    console.warn('Error fetching user names (likely permission issue):', error);
  }
  return names;
}
