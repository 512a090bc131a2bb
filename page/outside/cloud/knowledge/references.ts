/*
 * Builds the Firestore references of a tenant's knowledge base and turns documents read there into
 * typed records. The other references start from metaReference, so a tenant's data hangs below
 * knowledgeBases/{tenantId}, the document that also holds the storage counters. Lists go through
 * readRecords, which hands each document to readRecord and so to the caller's parser.
 */
import {
  collection,
  type CollectionReference,
  doc,
  type DocumentReference,
  getDocs,
  type DocumentData,
  type Query,
} from 'firebase/firestore';
import { currentTranslation } from '#page/ui/text/translation';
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

/**
 * The values arrive as unknown because Firestore guarantees no shape, so the parser has to check
 * them. The last argument is the text to put in place of an unreadable name.
 */
type Read<Found> = (
  id: string,
  stored: Readonly<Record<string, unknown>>,
  unreadable: string,
) => Found;

/** Reads each document of a list. */
export async function readRecords<Found>(list: Query, read: Read<Found>): Promise<Found[]> {
  const { docs, metadata } = await getDocs(list);
  // Offline, the SDK answers from its cache, where a list that was never read looks empty.
  if (metadata.fromCache && docs.length === 0)
    throw new Error(currentTranslation().t('auth.errorNetworkRequestFailed'));
  return docs.map((found) => readRecord(found, read));
}

/** Shows "Unknown" for an unreadable name or title. */
export function readRecord<Found>(
  found: { readonly id: string; data(): DocumentData },
  read: Read<Found>,
): Found {
  return read(found.id, found.data(), currentTranslation().t('common.unknown'));
}
