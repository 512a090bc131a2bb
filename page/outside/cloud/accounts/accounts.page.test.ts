/*
 * Runs the account functions against a test cloud: registration, sign-in, users created by an
 * administrator, saved settings, changed credentials and the lookup of an organisation's provider.
 * The tests share one client and its session, so those that record notifications sign out first
 * and start from a known state. Expected failures are compared as short strings through `outcome`.
 * Where a change must come from elsewhere, `otherMachine` supplies a second client with its own
 * sign-in and database.
 */
import { createUserWithEmailAndPassword, signInWithEmailAndPassword } from 'firebase/auth';
import {
  deleteDoc,
  disableNetwork,
  doc,
  enableNetwork,
  getDoc,
  setDoc,
  updateDoc,
} from 'firebase/firestore';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { createDefaultSettings } from '#model/account/user';
import { newAddress, otherMachine, useTestCloud } from '../../testing/cloud';
import { getFirebaseAuth, getFirestoreDb } from '../client';
import { openSecret, sealSecret } from '../sealing';
import { codeOf } from './account-error';
import {
  getCurrentUserToken,
  loginUser,
  logoutUser,
  onAuthChange,
  updateUserEmail,
  updateUserPassword,
} from './accounts';
import { adminCreateUserAndAuth, registerUser } from './registration';
import { lookupSSOProvider } from './single-sign-on';
import { saveUnfinished, unfinishedAccounts } from './unfinished-accounts';
import { getSettings, saveSettings, userReference } from './user-documents';

const password = 'secret1';
const moment = { now: new Date(), locale: 'en' };

/**
 * Also signs the new account in, in place of whoever was signed in before. Tests use this to
 * obtain an administrator.
 */
const register = (email = newAddress()) =>
  registerUser({ name: 'Ann', email, password, phoneNumber: '+34', company: 'Firm' });

/** Resolves to the outcome of an attempt: its error code, or else its message. */
const outcome = (attempt: Promise<unknown>) =>
  attempt.then(
    () => 'done',
    (error: Error) => codeOf(error) ?? error.message,
  );

/**
 * Reads the document directly instead of through `getSettings`, so that a test sees which fields
 * are stored and in what form.
 */
const storedUser = async (uid: string) => (await getDoc(userReference(uid))).data();

beforeAll(useTestCloud);

test('an interrupted registration is completed at the next start, before subscribers are notified', async () => {
  const email = newAddress();
  // The state left by quitting between creating the account and its document.
  const { user } = await createUserWithEmailAndPassword(getFirebaseAuth(), email, password);
  // The id is not the account's uid yet; the completed document is expected to have it.
  const document = createDefaultSettings({ id: '', email, name: 'Ann' }, moment);
  await saveUnfinished({ email, document });
  // Plus a user that Ann was creating, for whom the server now does not respond.
  const other = { id: 'unanswered', email: newAddress(), createdBy: user.uid };
  await saveUnfinished({ email: other.email, document: other });
  // Kept from before the spy, so that other requests can still be sent.
  const { send } = XMLHttpRequest.prototype;
  // A `function`, because `send` must be called on the request that it belongs to.
  vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(function (
    this: XMLHttpRequest,
    body,
  ) {
    // A request that names the other user is dropped without an error, so it simply stays
    // unanswered.
    if (!String(body).includes(other.id)) send.call(this, body);
  });

  // Reads the document inside the callback. Had the subscriber been notified before the
  // registration was completed, there would be nothing to read.
  const heard = await new Promise<unknown>((resolve) => {
    const stop = onAuthChange(async (found) => {
      resolve(found && (await storedUser(found.uid)));
      stop();
    });
  });
  expect(heard).toMatchObject({ id: user.uid, email, name: 'Ann', role: 'admin' });
  // Ann's own entry is gone. The unanswered one is kept, and it did not hold up the notification.
  expect(await unfinishedAccounts()).toEqual([{ email: other.email, document: other }]);
  vi.restoreAllMocks();
});

test('registering signs in, and notifies once the document exists', async () => {
  await logoutUser();
  const heard: unknown[] = [];
  // Records the promise of the document, so reading starts at the moment of the notification. One
  // that came too early would show up as `undefined`.
  const stop = onAuthChange((user) => heard.push(user && storedUser(user.uid)));
  // Waits for the initial `null`, so that the counts below start from one.
  await expect.poll(() => heard).toEqual([null]);

  const email = newAddress();
  // Registered in upper case, but expected below in the spelling of `newAddress`.
  const { user, settings } = await register(email.toUpperCase());
  expect(heard).toHaveLength(2);
  expect(await heard[1]).toEqual(settings);
  expect(settings).toMatchObject({ id: user.uid, email, role: 'admin', isDisabled: false });
  // Only a user made by an administrator has a creator; whoever registers becomes an
  // administrator.
  expect(settings).not.toHaveProperty('createdBy');
  // Two calls in a row must differ, as each one refreshes the token.
  expect(await getCurrentUserToken()).not.toBe(await getCurrentUserToken());

  expect(await outcome(register(user.email))).toBe('auth/email-already-in-use');
  await logoutUser();
  // The initial `null`, the registration and the sign-out make three, so the refused registration
  // was not announced.
  expect(heard).toHaveLength(3);
  expect(await getCurrentUserToken()).toBeUndefined();
  stop();
});

test('the account is deleted if its document is rejected', async () => {
  await logoutUser();
  const email = newAddress();
  const heard: unknown[] = [];
  const stop = onAuthChange((user) => heard.push(user));
  // Firestore limits a document to 1 MiB, which is 1,048,576 bytes. A name of 1,100,000 characters
  // exceeds it, so the account can be created but its document cannot.
  const tooLarge = { name: 'x'.repeat(1_100_000), email, password };
  expect(await outcome(registerUser(tooLarge))).toBe('Error saving settings to the database.');
  // The address is free again only if the first account was deleted.
  expect(await outcome(register(email))).toBe('done');
  // The short-lived account of the failed attempt must not appear here.
  expect(heard).toEqual([null, expect.objectContaining({ email })]);
  stop();
});

test('retrying after a lost response reuses the existing account', async () => {
  const boss = (await register()).user;
  const create = (email: string) =>
    adminCreateUserAndAuth(boss.uid, { name: 'U', email, password });
  // Both ways of creating an account must treat a retry alike.
  for (const attempt of [create, register]) {
    const email = newAddress();
    // The account exists, but this client has no record of having begun it, so it counts as
    // someone else's.
    await createUserWithEmailAndPassword(otherMachine().auth, email, password);
    expect(await outcome(attempt(email))).toBe('auth/email-already-in-use');
    // This record is what tells a lost response from an address that is really taken.
    await saveUnfinished({ email, document: {} });
    expect(await outcome(attempt(email))).toBe('done');
    expect((await loginUser(email, password)).settings.email).toBe(email);
    // Signs the administrator in again, since the sign-in above replaced that session and `create`
    // acts in the administrator's name.
    await loginUser(boss.email, password);
    // The account is complete by now, so a leftover record must no longer open the way to it.
    await saveUnfinished({ email, document: {} });
    expect(await outcome(attempt(email))).toBe('auth/email-already-in-use');
  }
});

test('a rejected sign-in throws its reason and notifies no subscriber', async () => {
  const boss = (await register()).user;
  const create = () =>
    adminCreateUserAndAuth(boss.uid, { name: 'U', email: newAddress(), password });
  const [active, disabled, gone] = [await create(), await create(), await create()];
  await saveSettings({ id: disabled.id, isDisabled: true });
  await deleteDoc(userReference(gone.id));
  await logoutUser();

  const heard: unknown[] = [];
  const stop = onAuthChange((user) => heard.push(user));
  // A wrong password and an unknown address give the same code, so the answer does not tell
  // whether an account exists.
  expect(await outcome(loginUser(active.email, 'wrong-one'))).toBe('auth/invalid-credential');
  expect(await outcome(loginUser(newAddress(), password))).toBe('auth/invalid-credential');
  expect(await outcome(loginUser(disabled.email, password))).toBe('auth/disabled-account');
  expect(await outcome(loginUser(gone.email, password))).toBe('User settings not found.');
  // The disabled and the deleted user had the right password, yet neither sign-in reached the
  // subscriber.
  expect(heard).toEqual([null]);
  expect((await loginUser(active.email, password)).settings).toMatchObject({ id: active.id });
  // A failed attempt also signs out the previous account, such as a disabled one.
  expect(await outcome(loginUser(disabled.email, 'wrong-one'))).toBe('auth/invalid-credential');
  // The last `null` is the sign-out of the active account by the failed attempt.
  expect(heard).toEqual([null, expect.objectContaining({ uid: active.id }), null]);
  stop();
});

test('an account that was enabled again is not refused from the cache', async () => {
  const boss = (await register()).user;
  const email = newAddress();
  const { id } = await adminCreateUserAndAuth(boss.uid, { name: 'Bob', email, password });
  await saveSettings({ id, isDisabled: true });
  // From here on this client has seen the account as disabled, and a cached read would say so
  // again.
  expect(await outcome(loginUser(email, password))).toBe('auth/disabled-account');

  // Enables the account from another client, so that this one does not learn of it through its own
  // write.
  const elsewhere = otherMachine();
  await signInWithEmailAndPassword(elsewhere.auth, boss.email, password);
  await updateDoc(doc(elsewhere.database, 'users', id), { isDisabled: false });
  // What the client does by itself when its stream is slow to connect.
  await disableNetwork(getFirestoreDb());
  // Registered before the expectation, so the connection returns even if that fails.
  onTestFinished(() => enableNetwork(getFirestoreDb()));
  // The cache still holds the refusal, so success shows that the current state was obtained in
  // spite of the closed connection.
  expect(await outcome(loginUser(email, password))).toBe('done');
});

test('an administrator creates a user and stays signed in', async () => {
  const boss = (await register()).user;
  // These three values differ from the defaults to show that the new user takes them from the
  // administrator.
  await saveSettings({ id: boss.uid, lang: 'gl', theme: 'dark', primaryColor: '#112233' });
  const template = doc(getFirestoreDb(), 'users', boss.uid, 'templates', 't1');
  // The shared global default is expected as the new user's `activeTemplateId`.
  await setDoc(template, { name: 'House style', isShared: true, isGlobalDefault: true });

  const email = newAddress();
  const user = await adminCreateUserAndAuth(boss.uid, { name: 'New', email, password });
  // Creating an account with Firebase's client normally signs that account in, which would end the
  // administrator's session.
  expect(getFirebaseAuth().currentUser?.uid).toBe(boss.uid);
  // Compares the whole document, so a field that is added to new users must be added here too.
  expect(await storedUser(user.id)).toEqual({
    id: user.id,
    email,
    name: 'New',
    role: 'user',
    createdBy: boss.uid,
    isDisabled: false,
    isApproved: true,
    lang: 'gl',
    theme: 'dark',
    primaryColor: '#112233',
    logo: null,
    libraryViewMode: 'list',
    activeTemplateId: 't1',
    hasSeenTutorial: false,
    canManageKB: false,
    canPublishToKB: true,
    canCreateKBCategories: true,
    allowedKBCategories: [],
  });

  const other = newAddress();
  // Too large for a document, as above: the refused attempt must leave the address free for the
  // next one.
  const refused = { name: 'x'.repeat(1_100_000), email: other, password };
  expect(await outcome(adminCreateUserAndAuth(boss.uid, refused))).toBe(
    'Error saving settings to the database.',
  );
  const again = { name: 'New', email: other, password };
  expect(await outcome(adminCreateUserAndAuth(boss.uid, again))).toBe('done');
});

test('a save writes only the given fields and never recreates a deleted user', async () => {
  const { user } = await register();
  const elsewhere = otherMachine();
  await signInWithEmailAndPassword(elsewhere.auth, user.email, password);
  const document = doc(elsewhere.database, 'users', user.uid);
  // Written directly, without `saveSettings`, to obtain a password in the clear and fields that a
  // save is expected to remove.
  await updateDoc(document, {
    templates: [{ id: 'old' }],
    ftpSettings: { host: 'there', port: 2121, pass: 'in the clear' },
    sharepointSettings: { siteUrl: 's', accessToken: 'a', refreshToken: 'r', userEmail: 'e' },
  });
  expect((await getSettings(user.uid))?.ftpSettings.pass).toBe('in the clear');
  // A change from elsewhere that the save below does not mention and must not undo.
  await updateDoc(document, { theme: 'dark' });

  // Gives only a part of each section. The stored port and password have to survive the new host.
  await saveSettings({
    id: user.uid,
    ftpSettings: { host: 'here' },
    wordpressSettings: { url: 'w', appPassword: 'open sesame' },
  });
  const stored = await storedUser(user.uid);
  expect(stored).toMatchObject({ theme: 'dark', wordpressSettings: { url: 'w', username: '' } });
  // The password was not part of the save, yet it is sealed along with it.
  expect(stored?.ftpSettings).toEqual({
    host: 'here',
    port: 2121,
    pass: expect.stringMatching(/^sealed:1:/),
  });
  // The tokens and the address go, although the save did not name this section.
  expect(stored?.sharepointSettings).toEqual({ siteUrl: 's' });
  expect(stored).not.toHaveProperty('templates');
  // A section that was neither stored nor given is not created.
  expect(stored).not.toHaveProperty('youtubeSettings');
  expect(JSON.stringify(stored)).not.toMatch(/in the clear|open sesame/);
  expect(await openSecret(stored?.ftpSettings.pass)).toBe('in the clear');
  // Sealing a value that is already sealed must not wrap it twice: one `openSecret` still yields
  // the text.
  expect(await openSecret(await sealSecret(stored?.wordpressSettings.appPassword))).toBe(
    'open sesame',
  );

  await saveSettings({ id: user.uid, youtubeSettings: { userName: 'Ann' } });
  // An empty section clears the stored one, whereas a section with some members keeps the others.
  await saveSettings({ id: user.uid, youtubeSettings: {} });
  expect((await storedUser(user.uid))?.youtubeSettings).toEqual({});

  // An unknown id must fail instead of creating a document.
  expect(await outcome(saveSettings({ id: 'nobody', theme: 'dark' }))).toBe(
    'Error saving settings to the database.',
  );
  // A blank id, by contrast, is no error.
  expect(await outcome(saveSettings({ id: '  ', theme: 'dark' }))).toBe('done');
});

test('changing the password needs the old one; changing the email needs verification', async () => {
  const { user } = await register();
  expect(await outcome(updateUserPassword('wrong-one', 'secret2'))).toBe('auth/invalid-credential');
  await updateUserPassword(password, 'secret2');
  // Succeeds, but the old address stays valid until the new one is verified, as the sign-in below
  // shows.
  await updateUserEmail('secret2', newAddress());
  expect(await outcome(loginUser(user.email, password))).toBe('auth/invalid-credential');
  expect((await loginUser(user.email, 'secret2')).settings.email).toBe(user.email);
  await logoutUser();
  expect(await outcome(updateUserPassword('secret2', password))).toBe(
    'No user is currently signed in.',
  );
});

test('offline, the provider of an organisation is unreachable, not missing', async () => {
  // While online, `undefined` is a real answer: this domain has no provider.
  expect(await lookupSSOProvider('ann@none.example')).toBeUndefined();
  await disableNetwork(getFirestoreDb());
  onTestFinished(() => enableNetwork(getFirestoreDb()));
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // An error instead of `undefined`, so that a lost connection is not taken for an organisation
  // without a provider.
  expect(await outcome(lookupSSOProvider('ann@firm.example'))).toBe('unavailable');
});
