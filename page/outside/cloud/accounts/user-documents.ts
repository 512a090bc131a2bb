import {
  deleteField,
  doc,
  FieldPath,
  getDoc,
  runTransaction,
  updateDoc,
  type DocumentReference,
} from 'firebase/firestore';
import { fieldsOf, removeUndefined, type Field } from '#model/account/fields';
import { obsoleteMembers } from '#model/account/integrations';
import {
  readUserDocument,
  type Moment,
  type UserChange,
  type UserDocument,
} from '#model/account/user';
import { systemLocale } from '../../configuration';
import { getFirestoreDb, orDatabaseFailure } from '../client';
import { holdsClearSecret, isClearSecret, sealFields } from '../sealing';

/** Users whose document had a plain-text secret when last read. */
const withClearSecrets = new Set<string>();

export const thisMoment = (): Moment => ({ now: new Date(), locale: systemLocale() });

/** Returns the user document merged with the defaults, or undefined if there is none. */
export async function getSettings(uid: string): Promise<UserDocument | undefined> {
  const stored = await getDoc(userReference(uid)).catch((cause) => {
    console.error('Error getting Firestore settings:', cause);
    throw new Error('Error getting settings from the database.', { cause });
  });
  if (!stored.exists()) return undefined;
  const data: UserChange = stored.data();
  addQueryQuota(uid, data);
  return readStoredUser(uid, data);
}

/** Merges a stored document with the defaults, and flags plain-text secrets for the next save. */
export function readStoredUser(uid: string, stored: UserChange): UserDocument {
  if (holdsClearSecret(stored)) withClearSecrets.add(uid);
  return readUserDocument(uid, stored, thisMoment());
}

/** Backfills the quota fields, which older documents lack and the assistant service needs. */
function addQueryQuota(uid: string, stored: UserChange): void {
  const missing: Record<string, number> = {};
  if (stored.aiAssistantQueryLimit === undefined) missing.aiAssistantQueryLimit = 1000;
  if (stored.aiAssistantQueriesUsed === undefined) missing.aiAssistantQueriesUsed = 0;
  if (Object.keys(missing).length === 0) return;
  updateDoc(userReference(uid), missing).catch((error) =>
    console.error(`Failed to migrate user settings for ${uid}:`, error),
  );
}

/**
 * Updates only the given fields and never creates the document, so that a late save cannot restore
 * a deleted user. While offline, the promise stays pending.
 */
export async function saveSettings({ id, ...change }: UserChange): Promise<void> {
  if (!id?.trim()) {
    console.error('Attempted to save settings with an invalid user ID. Aborting save.');
    return;
  }
  try {
    const fields = fieldsOf(change).filter(([path]) => !obsoleteMembers.has(path.join('.')));
    const user = userReference(id);
    const changes = [...(await sealFields(fields)), ...deletions(fields)];
    await orDatabaseFailure(updateFields(user, changes));
  } catch (cause) {
    console.error('Error saving Firestore settings:', cause);
    throw new Error('Error saving settings to the database.', { cause });
  }
  if (withClearSecrets.has(id)) await sealStoredSecrets(id);
}

/** Deletes obsolete fields, except inside replaced objects: an update's paths must not overlap. */
function deletions(fields: readonly Field[]): Field[] {
  const written = fields.map(([path]) => `${path.join('.')}.`);
  return [...obsoleteMembers]
    .filter((member) => !written.some((name) => member.startsWith(name)))
    .map((member) => [member.split('.'), deleteField()]);
}

/**
 * Encrypts plain-text secrets in a transaction, since they may have changed after the last read.
 */
async function sealStoredSecrets(uid: string): Promise<void> {
  const reference = userReference(uid);
  try {
    await runTransaction(getFirestoreDb(), async (transaction) => {
      const stored = (await transaction.get(reference)).data() ?? {};
      const clear = fieldsOf(stored).filter(([path, value]) => isClearSecret(path, value));
      for (const [path, value] of await sealFields(clear))
        transaction.update(reference, new FieldPath(...path), value);
    });
    withClearSecrets.delete(uid);
  } catch (error) {
    console.error('Secrets of earlier versions could not be sealed:', error);
  }
}

async function updateFields(reference: DocumentReference, fields: readonly Field[]): Promise<void> {
  const [first, ...more] = fields;
  if (!first) return;
  await updateDoc(
    reference,
    new FieldPath(...first[0]),
    first[1],
    ...more.flatMap(([path, value]) => [new FieldPath(...path), value]),
  );
}

/**
 * Creates a new account's document; fails while offline. An existing document is kept, as it comes
 * from an earlier attempt whose response was lost.
 */
export async function createUserDocument(
  document: UserChange & { readonly id: string },
): Promise<void> {
  const reference = userReference(document.id);
  try {
    await runTransaction(getFirestoreDb(), async (transaction) => {
      if ((await transaction.get(reference)).exists()) return;
      transaction.set(reference, removeUndefined(document));
    });
  } catch (cause) {
    console.error('Error saving Firestore settings:', cause);
    throw new Error('Error saving settings to the database.', { cause });
  }
}

export function userReference(uid: string): DocumentReference {
  return doc(getFirestoreDb(), 'users', uid);
}
