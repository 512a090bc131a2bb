/** Firestore listeners. Each emits the current value and every change until unsubscribed. */
import {
  collection,
  onSnapshot,
  orderBy,
  query,
  where,
  type DocumentData,
  type DocumentReference,
  type Query,
} from 'firebase/firestore';
import { type ExportTemplate, readTemplate } from '#model/account/template';
import type { UserChange } from '#model/account/user';
import { readBranding, readEntry, readMeta } from '#model/knowledge/read-records';
import type { KbBranding, KbGuideEntry, KbMeta } from '#model/knowledge/records';
import { userReference } from './accounts/user-documents';
import { getFirestoreDb } from './client';
import {
  brandingReference,
  entryReference,
  metaReference,
  readRecord,
} from './knowledge/references';
import { subscribeWithRetry, type Unsubscribe } from './subscribe-with-retry';

/** Receives the data, or "missing" once the server confirms that the document does not exist. */
type DocumentListener<Stored> = (stored: Stored | 'missing') => void;

/**
 * The data is passed on as stored, without a parser, so the type is a promise rather than a check.
 */
export function subscribeToUser(uid: string, next: DocumentListener<UserChange>): Unsubscribe {
  return subscribeToDocument('user settings', userReference(uid), next);
}

/** Subscribes to a guide's entry in the tenant's knowledge base. */
export function subscribeToPublishedGuide(
  tenantId: string,
  guideId: string,
  next: DocumentListener<KbGuideEntry>,
): Unsubscribe {
  // The word "missing" goes around the parser, which expects stored fields. The empty string is
  // the text for an unreadable title, so the listener does not get a translated "Unknown" here.
  return subscribeToDocument(
    'a published guide',
    entryReference(tenantId, guideId),
    (stored: DocumentData | 'missing') =>
      next(stored === 'missing' ? stored : readEntry(guideId, stored, '')),
  );
}

/**
 * Listens to one document through subscribeWithRetry, which gets a function that starts the
 * listener. The type parameter is not checked at run time, so callers that need reliable fields
 * parse the data in their own listener.
 */
function subscribeToDocument<Stored extends object>(
  label: string,
  document: DocumentReference,
  next: DocumentListener<Stored>,
): Unsubscribe {
  return subscribeWithRetry(
    label,
    (onValue: DocumentListener<Stored>, onError) =>
      onSnapshot(
        document,
        // Needed to be notified when the server confirms a cached result.
        { includeMetadataChanges: true },
        (snapshot) => {
          // A document absent from the cache may still exist on the server, so its absence is
          // reported only from a server snapshot. Until then the listener hears nothing. Because
          // metadata changes are included, equal data can arrive twice, first from the cache and
          // then confirmed.
          if (snapshot.exists()) onValue(snapshot.data() as Stored);
          else if (!snapshot.metadata.fromCache) onValue('missing');
        },
        onError,
      ),
    next,
  );
}

/** Subscribes to a user's own templates, newest first. */
export function subscribeToTemplates(
  uid: string,
  next: (templates: readonly ExportTemplate[]) => void,
): Unsubscribe {
  // Ordering by createdAt also filters: Firestore leaves out documents that lack the field.
  const own = collection(getFirestoreDb(), 'users', uid, 'templates');
  return subscribeToList('templates', query(own, orderBy('createdAt', 'desc')), next);
}

/** Subscribes to the templates that an administrator shares with the tenant. */
export function subscribeToSharedTemplates(
  adminId: string,
  next: (templates: readonly ExportTemplate[]) => void,
): Unsubscribe {
  const all = collection(getFirestoreDb(), 'users', adminId, 'templates');
  // No order is requested, so Firestore returns these by document id. A template without isShared,
  // or with a value other than true, does not match.
  return subscribeToList('shared templates', query(all, where('isShared', '==', true)), next);
}

/**
 * Each snapshot carries the complete result, so the listener gets a whole new list every time and
 * must replace the old one, not add to it.
 */
function subscribeToList(
  label: string,
  list: Query,
  next: (templates: readonly ExportTemplate[]) => void,
): Unsubscribe {
  return subscribeWithRetry(
    label,
    (onValue, onError) =>
      onSnapshot(
        list,
        ({ docs }) => onValue(docs.map((found) => readRecord(found, readTemplate))),
        onError,
      ),
    next,
  );
}

export function subscribeToKBMeta(tenantId: string, next: DocumentListener<KbMeta>): Unsubscribe {
  // As with a published guide, only existing data reaches the parser.
  return subscribeToDocument(
    'KB metadata',
    metaReference(tenantId),
    (stored: DocumentData | 'missing') => next(stored === 'missing' ? stored : readMeta(stored)),
  );
}

export function subscribeToBranding(
  tenantId: string,
  next: (branding: KbBranding | undefined) => void,
): Unsubscribe {
  // Unlike subscribeToDocument, this reports an absent document even when only the cache says so.
  // The last callback passes undefined too, so a listener cannot tell the two cases apart.
  return subscribeWithRetry(
    'KB branding',
    (onValue: typeof next, onError) =>
      onSnapshot(
        brandingReference(tenantId),
        (snapshot) => onValue(snapshot.exists() ? readBranding(snapshot.data()) : undefined),
        onError,
      ),
    next,
    () => next(undefined),
  );
}
