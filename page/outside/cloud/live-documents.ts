/** Documents that the page follows: each is reported now and at every change, until the answer is called. */
import {
  collection,
  doc,
  onSnapshot,
  orderBy,
  query,
  where,
  type DocumentData,
  type FirestoreError,
  type Query,
} from 'firebase/firestore';
import type { ExportTemplate } from '#model/account/template';
import type { UserChange } from '#model/account/user';
import { getFirestoreDb } from './client';
import { userReference } from './user-documents';

type Stop = () => void;

const firstPause = 1000;
const longestPause = 60_000;

/**
 * Subscribes again when a subscription breaks, after a pause that grows until something arrives. A refusal is
 * final.
 */
function keepFollowing<Value>(
  what: string,
  subscribe: (next: (value: Value) => void, failed: (error: FirestoreError) => void) => Stop,
  next: (value: Value) => void,
  refused?: () => void,
): Stop {
  let pause = firstPause;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let stop: Stop = () => undefined;
  const start = () => {
    stop = subscribe(
      (value) => {
        pause = firstPause;
        next(value);
      },
      (error) => {
        console.error(`Error listening to ${what}:`, error);
        if (error.code === 'permission-denied') return refused?.();
        timer = setTimeout(start, pause);
        pause = Math.min(pause * 2, longestPause);
      },
    );
  };
  start();
  return () => {
    clearTimeout(timer);
    stop();
  };
}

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
