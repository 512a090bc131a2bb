/** Reading and filing of published guides. What changes the quota is in `publishing.ts`. */
import { getDoc, getDocsFromServer, limit, query, updateDoc, writeBatch } from 'firebase/firestore';
import { readEntry } from '#model/knowledge/read-records';
import type { KbGuideEntry } from '#model/knowledge/records';
import { getFirestoreDb } from '../client';
import { entryReference, kbCollection, readRecord } from './references';

/** An answer with hundreds of entries, each with its HTML, would block the page while it is read. */
const PART_SIZE = 40;

/**
 * Returns every entry, the most recently published first. They are read in parts, in the order of their ids: no id
 * changes, so none is missed or read twice if others come and go meanwhile, and none needs a time. As each holds its
 * HTML, they bypass the cache.
 */
export async function getKBGuides(tenantId: string): Promise<KbGuideEntry[]> {
  const uncached = await import('../uncached');
  const guides = uncached.collection(
    uncached.getUncachedDb(),
    kbCollection(tenantId, 'guides').path,
  );
  const entries: KbGuideEntry[] = [];
  let part = uncached.query(guides, uncached.limit(PART_SIZE));
  for (;;) {
    const { docs } = await uncached.getDocs(part);
    entries.push(...docs.map((found) => readRecord(found, readEntry)));
    const last = docs.at(-1);
    if (!last || docs.length < PART_SIZE) break;
    part = uncached.query(part, uncached.startAfter(last));
  }
  return entries.toSorted((a, b) => b.modifiedAt.localeCompare(a.modifiedAt));
}

/** Rejects while offline: an empty cache would not prove an empty knowledge base. */
export async function hasKBContent(tenantId: string): Promise<boolean> {
  const found = await getDocsFromServer(query(kbCollection(tenantId, 'guides'), limit(1)));
  return !found.empty;
}

export function updateKBGuideProperty(
  tenantId: string,
  guideId: string,
  fields: Pick<KbGuideEntry, 'isUnlisted' | 'kbExcludeFromAI'>,
): Promise<void> {
  return updateDoc(entryReference(tenantId, guideId), fields);
}

/** Moves all entries or none; it fails if one no longer exists. */
export function bulkUpdateKBGuidesCategory(
  tenantId: string,
  guideIds: readonly string[],
  categoryId: string | null,
  subcategoryId: string | null,
): Promise<void> {
  const batch = writeBatch(getFirestoreDb());
  for (const id of guideIds)
    batch.update(entryReference(tenantId, id), { categoryId, subcategoryId });
  return batch.commit();
}

export async function getKBGuideById(
  tenantId: string,
  guideId: string,
): Promise<KbGuideEntry | undefined> {
  const found = await getDoc(entryReference(tenantId, guideId));
  return found.exists() ? readRecord(found, readEntry) : undefined;
}
