import {
  collection,
  type CollectionReference,
  doc,
  type DocumentReference,
  getDocs,
  type Query,
} from 'firebase/firestore';
import { getFirestoreDb } from '../client';

export function metaReference(tenantId: string): DocumentReference {
  return doc(getFirestoreDb(), 'knowledgeBases', tenantId);
}

export function brandingReference(tenantId: string): DocumentReference {
  return doc(metaReference(tenantId), 'branding', 'config');
}

export function kbCollection(
  tenantId: string,
  name: 'guides' | 'categories' | 'queries',
): CollectionReference {
  return collection(metaReference(tenantId), name);
}

export function entryReference(tenantId: string, guideId: string): DocumentReference {
  return doc(kbCollection(tenantId, 'guides'), guideId);
}

/** Returns the stored fields of each document, with its id. */
export async function readRecords<Stored extends { readonly id: string }>(
  list: Query,
): Promise<Stored[]> {
  const { docs } = await getDocs(list);
  return docs.map((found) => ({ ...found.data(), id: found.id }) as Stored);
}
