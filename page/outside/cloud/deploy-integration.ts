import { getDocsFromServer, writeBatch } from 'firebase/firestore';
import { removeUndefined } from '#model/account/fields';
import type { IntegrationKey, IntegrationSettings } from '#model/account/integrations';
import { usersOf } from './administration';
import { getFirestoreDb } from './client';
import { sealSecrets } from './sealing';

/** Replaces one integration's whole record for every user of an administrator: for all of them, or for none. */
export async function deployIntegrationSettings<Key extends IntegrationKey>(
  adminId: string,
  key: Key,
  settings: IntegrationSettings[Key],
): Promise<void> {
  // Offline, the cache would report that there are no users.
  const users = await getDocsFromServer(usersOf(adminId));
  if (users.empty) return;
  const update = await sealSecrets({ [key]: removeUndefined(settings) });
  const batch = writeBatch(getFirestoreDb());
  for (const user of users.docs) batch.update(user.ref, update);
  await batch.commit();
}
