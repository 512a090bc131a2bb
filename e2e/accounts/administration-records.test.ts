/*
 * Runs the page's account administration functions in Node against a cloud started for the tests,
 * and checks the records they leave in Firestore. The functions get their database from a mocked
 * module that returns the one of whichever client `client` holds, so a test assigns `client` to
 * choose who makes the next calls. createTenant gives a test a fresh administrator and user, so
 * the tests share the cloud and the super administrator but not the accounts they change.
 */
import { dirname } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { auth, firestore } from '#cloud/server/testing/client';
import { register, startTestCloud } from '#cloud/server/testing/cloud';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { StorageLimitError } from '#model/knowledge/quota';
import {
  adminDeleteUser,
  adminUpdateUser,
  countUsersCreatedBy,
  getUsersCreatedBy,
  superAdminUpdateAdminAndUsers,
} from '#page/outside/cloud/administration';
import { publishGuideToKBSecure } from '#page/outside/cloud/knowledge/publishing';
import { saveSettings } from '#page/outside/cloud/accounts/user-documents';
import { writeAsOwner } from '../support/owner';
import { makeSuperadmin, password } from '../support/person';

// A page test cannot create a super administrator, so the page's functions run in Node.
vi.mock('firebase/firestore', async () => (await import('#cloud/server/testing/client')).firestore);
// Vitest hoists this mock above the declaration of `client`. The getter reads the variable when it
// is called, so the mock loads without it and later assignments take effect.
vi.mock('#page/outside/cloud/client', () => ({
  getFirestoreDb: () => client.database,
  orDatabaseFailure: (write: unknown) => write,
}));
vi.mock('#page/outside/ai', () => ({ generateEmbedding: async () => [] }));
vi.spyOn(console, 'error').mockImplementation(() => {});

const cloud = await startTestCloud();
afterAll(() => cloud.close());
const superadmin = cloud.open();
await makeSuperadmin((await register(superadmin)).email, dirname(cloud.folder));
let client = superadmin;

/** An administrator with one user, each signed in on a client of their own. */
async function createTenant() {
  const [admin, user] = [cloud.open(), cloud.open()];
  const { uid: adminId, email } = await register(admin);
  // Creating an account also signs its client in. Doing it on the user's own client leaves the
  // administrator's session as it was.
  const account = await auth.createUserWithEmailAndPassword(user.accounts, `of-${email}`, password);
  const userId = account.user.uid;
  const document = { id: userId, role: 'user', createdBy: adminId };
  await writeAsOwner(cloud.folder, [[`users/${userId}`, document]]);
  // Reads as the administrator, whoever `client` is at that moment. A missing document gives
  // undefined.
  const read = async (path: string) =>
    (await firestore.getDoc(firestore.doc(admin.database, path))).data();
  return { admin, user, adminId, userId, document, read };
}

test('a storage limit reaches the account, its users and the quota that publishing enforces', async () => {
  const { user, adminId, userId, read } = await createTenant();
  function publish(id: string) {
    // This outlasts the call, so a test has to set `client` back before it administers again.
    client = user;
    return publishGuideToKBSecure(adminId, {
      guide: { ...sampleGuide({ id }), description: '', steps: [] },
      htmlContent: '',
      sizeInBytes: 600,
      uploadedBy: userId,
      uploaderName: 'Bob',
      categoryId: null,
      subcategoryId: null,
      isUnlisted: false,
      excludeFromAI: false,
    });
  }
  client = superadmin;
  // An update without a limit must not create a quota record.
  await superAdminUpdateAdminAndUsers(adminId, { company: 'Firm' });
  expect(await read(`knowledgeBases/${adminId}`)).toBeUndefined();
  await superAdminUpdateAdminAndUsers(adminId, { kbStorageLimit: 5000 });
  expect(await read(`knowledgeBases/${adminId}`)).toEqual({ storageLimit: 5000 });
  await publish('first');

  client = superadmin;
  // The first guide took 600 of 5000. Under the new limit a second one would make 1200, which is
  // more than 1000.
  await superAdminUpdateAdminAndUsers(adminId, { kbStorageLimit: 1000 });
  expect(await read(`users/${adminId}`)).toMatchObject({ kbStorageLimit: 1000, company: 'Firm' });
  expect(await read(`users/${userId}`)).toMatchObject({ kbStorageLimit: 1000 });
  await expect(publish('second')).rejects.toThrow(StorageLimitError);
});

test('when the quota record is refused, no account changes and the update fails', async () => {
  const { adminId, userId, read } = await createTenant();
  client = superadmin;
  await expect(superAdminUpdateAdminAndUsers(adminId, { kbStorageLimit: -1 })).rejects.toThrow(
    'Failed to update tenant limits.',
  );
  for (const id of [adminId, userId])
    expect(await read(`users/${id}`)).not.toHaveProperty('kbStorageLimit');
});

test('neither a stale row nor its own offline change brings a deleted user back', async () => {
  const { admin, user, adminId, userId, document } = await createTenant();
  client = admin;
  await adminUpdateUser(userId, { isDisabled: false });
  // A form that was saved without an edit.
  await adminUpdateUser(userId, {});
  expect(await getUsersCreatedBy(adminId)).toEqual([{ ...document, isDisabled: false }]);
  expect(await countUsersCreatedBy(adminId)).toBe(1);

  client = user;
  // Offline, the write waits in the client's queue and its promise stays pending, so the save is
  // started here but not awaited.
  await firestore.disableNetwork(user.database);
  const offlineChange = saveSettings({ id: userId, theme: 'dark' });
  client = admin;
  await adminDeleteUser(userId);
  await expect(adminUpdateUser(userId, { isDisabled: true })).rejects.toThrow(/./);
  // Both have to run together: the queued write is refused after the network returns, so awaiting
  // the rejection first would never end.
  await Promise.all([
    expect(offlineChange).rejects.toThrow('Error saving settings to the database.'),
    firestore.enableNetwork(user.database),
  ]);
  expect(await countUsersCreatedBy(adminId)).toBe(0);
});
