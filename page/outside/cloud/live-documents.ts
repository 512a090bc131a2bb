/** Documents that the page follows: each is reported now and at every change, until the answer is called. */
import {
  collection,
  doc,
  onSnapshot,
  orderBy,
  query,
  where,
  type DocumentData,
  type DocumentReference,
  type Query,
} from 'firebase/firestore';
import type { Guide } from '#model/guide/guide';
import type { ExportTemplate } from '#model/account/template';
import type { UserChange } from '#model/account/user';
import { getFirestoreDb } from './client';
import { keepFollowing, type Stop } from './keep-following';
import { userReference } from './user-documents';

/** What is stored, or "missing" when the cloud itself says that the document does not exist. */
type Found<Stored> = (stored: Stored | 'missing') => void;

export function followUser(uid: string, next: Found<UserChange>): Stop {
  return followDocument('user settings', userReference(uid), next);
}

export type PublishedStatistics = Pick<Guide, 'views' | 'helpfulVotes' | 'totalVotes'>;

/** The entry of a guide in the tenant's knowledge base. */
export function followPublishedGuide(
  tenantId: string,
  guideId: string,
  next: Found<PublishedStatistics>,
): Stop {
  const entry = doc(getFirestoreDb(), 'knowledgeBases', tenantId, 'guides', guideId);
  return followDocument('a published guide', entry, next);
}

function followDocument<Stored extends object>(
  what: string,
  document: DocumentReference,
  next: Found<Stored>,
): Stop {
  return keepFollowing(
    what,
    (arrived: Found<Stored>, failed) =>
      onSnapshot(
        document,
        // Without it nobody would hear that the cloud confirms what the cache says.
        { includeMetadataChanges: true },
        (snapshot) => {
          if (snapshot.exists()) arrived(snapshot.data() as Stored);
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
