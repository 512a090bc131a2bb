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
import { getFirestoreDb } from './client';
import { holdsClearSecret, isClearSecret, sealFields } from './sealing';

/** People whose document was last seen with a secret in the clear. */
const withClearSecrets = new Set<string>();

export const thisMoment = (): Moment => ({ now: new Date(), locale: navigator.language });

/** The stored document, completed with its defaults; undefined when there is none. */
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

/** Completes what the cloud holds, and remembers what the next save has to put right. */
export function readStoredUser(uid: string, stored: UserChange): UserDocument {
  if (holdsClearSecret(stored)) withClearSecrets.add(uid);
  return readUserDocument(uid, stored, thisMoment());
}

/** Documents of earlier versions lack the quota, which the assistant's service counts on. */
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
 * Writes exactly the members that the change names, and never creates a document: a late save must not bring
 * a deleted user back. Offline the promise stays open until the cloud has answered.
 */
export async function saveSettings({ id, ...change }: UserChange): Promise<void> {
  if (!id?.trim()) {
    console.error('Attempted to save settings with an invalid user ID. Aborting save.');
    return;
  }
  try {
    const fields = fieldsOf(change).filter(([path]) => !obsoleteMembers.has(path.join('.')));
    await updateFields(userReference(id), [...(await sealFields(fields)), ...deletions(fields)]);
  } catch (cause) {
    console.error('Error saving Firestore settings:', cause);
    throw new Error('Error saving settings to the database.', { cause });
  }
  if (withClearSecrets.has(id)) await sealStoredSecrets(id);
}

/** What no document keeps, except inside records that the fields replace whole: one update names no value twice. */
function deletions(fields: readonly Field[]): Field[] {
  const written = fields.map(([path]) => `${path.join('.')}.`);
  return [...obsoleteMembers]
    .filter((member) => !written.some((name) => member.startsWith(name)))
    .map((member) => [member.split('.'), deleteField()]);
}

/** Seals what is in the clear now, not what was when it was read: somebody may have changed it since. */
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
 * Creates the document of a new account, online or not at all. One that is there already stays: an attempt
 * whose answer was lost has made it.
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
