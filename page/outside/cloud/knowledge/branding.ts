import { runTransaction, setDoc } from 'firebase/firestore';
import { removeUndefined } from '#model/account/fields';
import { readBranding } from '#model/knowledge/read-records';
import type { KbBranding, KbLook } from '#model/knowledge/records';
import { getFirestoreDb } from '../client';
import { brandingReference } from './references';

/**
 * Just after the connection is back, the main client sends what waited before it reads again: until then it would
 * report a missing document as a lost connection.
 */
export async function getKBBranding(tenantId: string): Promise<KbBranding | undefined> {
  const { doc, getDoc, getUncachedDb } = await import('../uncached');
  const stored = (await getDoc(doc(getUncachedDb(), brandingReference(tenantId).path))).data();
  return stored && readBranding(stored);
}

/** Merges the fields, creating the document if needed. `undefined` keeps a stored value, `null` is stored. */
export function saveKBConfiguration(tenantId: string, config: KbBranding): Promise<void> {
  return setDoc(brandingReference(tenantId), removeUndefined(config), { merge: true });
}

/**
 * Makes sure that the document exists, and merges the look unless a template was chosen for the portal.
 * Unlike a plain write it fails while offline, so a publication does not wait forever.
 */
export function saveDefaultKBLook(tenantId: string, look: KbLook): Promise<void> {
  const reference = brandingReference(tenantId);
  return runTransaction(getFirestoreDb(), async (transaction) => {
    const stored: KbBranding | undefined = (await transaction.get(reference)).data();
    if (!stored?.kbTemplateId) transaction.set(reference, removeUndefined(look), { merge: true });
  });
}
