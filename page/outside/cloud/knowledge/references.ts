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
  const { docs, metadata } = await getDocs(list);
  // Offline, the SDK answers from its cache, where a list that was never read looks empty.
  if (metadata.fromCache && docs.length === 0) throw new Error('Connection failed.');
  return docs.map((found) => ({ ...found.data(), id: found.id }) as Stored);
}
