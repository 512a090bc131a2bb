import {
  addDoc,
  doc,
  getDocsFromServer,
  query,
  updateDoc,
  where,
  writeBatch,
} from 'firebase/firestore';
import { mainCategories } from '#model/knowledge/categories';
import { readCategory } from '#model/knowledge/read-records';
import type { KbCategory } from '#model/knowledge/records';
import { getFirestoreDb } from '../client';
import { kbCollection, readRecords } from './references';

/**
 * Returns the categories of both levels, by name. A query sorted by name would leave out those without one. One whose
 * parent is no main category is returned as a main one, as it would be shown nowhere else.
 */
export async function getKBCategories(tenantId: string): Promise<KbCategory[]> {
  const categories = await readRecords(kbCollection(tenantId, 'categories'), readCategory);
  const mainIds = new Set(mainCategories(categories).map(({ id }) => id));
  return categories
    .map((category) =>
      category.parentId && !mainIds.has(category.parentId)
        ? { ...category, parentId: null }
        : category,
    )
    .toSorted((a, b) => a.name.localeCompare(b.name));
}

export async function addKBCategory(
  tenantId: string,
  name: string,
  parentId: string | null,
): Promise<KbCategory> {
  const stored = parentId ? { name, parentId } : { name };
  const { id } = await addDoc(kbCollection(tenantId, 'categories'), stored);
  return { id, name, parentId };
}

export function renameKBCategory(tenantId: string, id: string, name: string): Promise<void> {
  return updateDoc(doc(kbCollection(tenantId, 'categories'), id), { name });
}

/**
 * Deletes a category with its subcategories and takes their guides out of them, all or nothing. Rejects while offline,
 * when nobody knows which guides those are.
 */
export async function deleteKBCategory(tenantId: string, id: string): Promise<void> {
  const guides = kbCollection(tenantId, 'guides');
  const categories = kbCollection(tenantId, 'categories');
  const [inCategory, inSubcategory, children] = await Promise.all([
    getDocsFromServer(query(guides, where('categoryId', '==', id))),
    getDocsFromServer(query(guides, where('subcategoryId', '==', id))),
    getDocsFromServer(query(categories, where('parentId', '==', id))),
  ]);
  const batch = writeBatch(getFirestoreDb()).delete(doc(categories, id));
  for (const { ref } of inCategory.docs)
    batch.update(ref, { categoryId: null, subcategoryId: null });
  for (const { ref } of inSubcategory.docs) batch.update(ref, { subcategoryId: null });
  for (const { ref } of children.docs) batch.delete(ref);
  await batch.commit();
}
