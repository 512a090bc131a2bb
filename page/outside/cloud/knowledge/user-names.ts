import { collection, getDoc, getDocs, query, where } from 'firebase/firestore';
import { getFirestoreDb } from '../client';
import { userReference } from '../user-documents';

/** Returns the names of a tenant's people by uid, as far as the caller may read them. Never rejects. */
export async function getUserNames(tenantId: string): Promise<Map<string, string>> {
  const names = new Map<string, string>();
  try {
    const owner = await getDoc(userReference(tenantId));
    if (owner.exists()) names.set(tenantId, owner.get('name') || 'Admin');
  } catch {
    console.warn("Could not fetch admin name (likely permission issue), defaulting to 'Admin'");
    names.set(tenantId, 'Admin');
  }
  try {
    const users = collection(getFirestoreDb(), 'users');
    const { docs } = await getDocs(query(users, where('createdBy', '==', tenantId)));
    for (const user of docs) names.set(user.id, user.get('name') || 'Unknown User');
  } catch (error) {
    console.warn('Error fetching user names (likely permission issue):', error);
  }
  return names;
}
