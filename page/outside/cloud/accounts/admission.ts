import type { UserDocument } from '#model/account/user';
import { refusalOf } from './account-error';
import { readStoredUser } from './user-documents';

/**
 * Returns the document of a user who may sign in, and throws for any other. The main client can answer from its
 * cache, when its connection is slow or a write of the last session is under way, so the server confirms a refusal.
 */
export async function admit(settings: UserDocument): Promise<UserDocument> {
  if (!refusalOf(settings)) return settings;
  const { doc, getDoc, getUncachedDb } = await import('../uncached');
  const stored = (await getDoc(doc(getUncachedDb(), 'users', settings.id))).data();
  const current = stored ? readStoredUser(settings.id, stored) : settings;
  const refusal = refusalOf(current);
  if (refusal) throw refusal;
  return current;
}
