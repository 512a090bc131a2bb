/** Documents that the page follows: each is reported now and at every change, until the answer is called. */
import {
  collection,
  doc,
  onSnapshot,
  orderBy,
  query,
  where,
  type DocumentData,
  type Query,
} from 'firebase/firestore';
import type { ExportTemplate } from '#model/account/template';
import type { UserChange } from '#model/account/user';
import { getFirestoreDb } from './client';
import { keepFollowing, type Stop } from './keep-following';
import { userReference } from './user-documents';

/** What is stored, or "missing" when the cloud itself says that the document does not exist. */
export function followUser(uid: string, next: (stored: UserChange | 'missing') => void): Stop {
  return keepFollowing(
    'user settings',
    (arrived, failed) =>
      onSnapshot(
        userReference(uid),
        // Without it nobody would hear that the cloud confirms what the cache says.
        { includeMetadataChanges: true },
        (snapshot) => {
          if (snapshot.exists()) arrived(snapshot.data());
          else if (!snapshot.metadata.fromCache) arrived('missing');
        },
        failed,
      ),
    next,
  );
}

/** A person's own templates, the newest first. */
export function followTemplates(
  uid: string,
  next: (templates: readonly ExportTemplate[]) => void,
): Stop {
  const own = collection(getFirestoreDb(), 'users', uid, 'templates');
  return followList('templates', query(own, orderBy('createdAt', 'desc')), next);
}

/** What an administrator shares with the users of the tenant. */
export function followSharedTemplates(
  adminId: string,
  next: (templates: readonly ExportTemplate[]) => void,
): Stop {
  const all = collection(getFirestoreDb(), 'users', adminId, 'templates');
  return followList('shared templates', query(all, where('isShared', '==', true)), next);
}

function followList(
  what: string,
  list: Query,
  next: (templates: readonly ExportTemplate[]) => void,
): Stop {
  return keepFollowing(
    what,
    (arrived, failed) => onSnapshot(list, ({ docs }) => arrived(docs.map(templateOf)), failed),
    next,
  );
}

const templateOf = (found: { readonly id: string; data(): DocumentData }) =>
  ({ ...found.data(), id: found.id }) as ExportTemplate;

/** How the tenant's knowledge base looks. */
export type KbBranding = Readonly<Record<string, unknown>>;

export function followBranding(
  tenantId: string,
  next: (branding: KbBranding | undefined) => void,
): Stop {
  return keepFollowing(
    'KB branding',
    (arrived: typeof next, failed) =>
      onSnapshot(
        doc(getFirestoreDb(), 'knowledgeBases', tenantId, 'branding', 'config'),
        (snapshot) => arrived(snapshot.data()),
        failed,
      ),
    next,
    () => next(undefined),
  );
}
