/*
 * Runs the Firebase client functions for accounts against a test cloud and checks the outcome of
 * whole flows: sign-up, sessions, lockout and emailed links. One cloud and one client serve the
 * tests of this file, and most tests first register a fresh account on that client, so earlier
 * sessions and passwords do not matter. A second client from cloud.open stands for another device.
 * The outcome helper turns a request into 'done' or its error code, so failures can be compared as
 * plain strings.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { auth, firestore, outcome, type Client } from '../testing/client';
import { register, startTestCloud, type TestCloud } from '../testing/cloud';

const {
  createUserWithEmailAndPassword: signUp,
  signInWithEmailAndPassword: signIn,
  sendPasswordResetEmail,
  EmailAuthProvider,
} = auth;

let cloud: TestCloud;
/**
 * Its signed-in user changes from test to test, so a test that needs one has to register or sign
 * in first.
 */
let client: Client;

beforeAll(async () => {
  // The cloud must be running before a client can be opened on it.
  cloud = await startTestCloud();
  client = cloud.open();
});

afterAll(() => cloud.close());

test('failed sign-ups and sign-ins return the matching error code', async () => {
  const { accounts } = cloud.open();
  // The capital letter matters: the first case below signs up in lower case and must still collide
  // with this account.
  await signUp(accounts, 'Taken@example.org', 'secret1');
  // The requests start while the array is built and run side by side. That is fine because each is
  // expected to fail, so none changes what another sees. A wrong password and an unknown address
  // must give the same code.
  const cases: [request: Promise<unknown>, code: string][] = [
    [signUp(accounts, 'taken@example.org', 'secret1'), 'auth/email-already-in-use'],
    [signUp(accounts, 'new@example.org', '12345'), 'auth/weak-password'],
    [signUp(accounts, 'nobody', 'secret1'), 'auth/invalid-email'],
    [signIn(accounts, 'taken@example.org', 'secret2'), 'auth/invalid-credential'],
    [signIn(accounts, 'nobody@example.org', 'secret1'), 'auth/invalid-credential'],
  ];
  const codes = await Promise.all(cases.map(([request]) => outcome(request)));
  expect(codes).toEqual(cases.map(([, code]) => code));
});

test('creating an account through a second client leaves the first one signed in', async () => {
  const { uid } = await register(client);
  const other = await register(cloud.open());
  expect(other.uid).not.toBe(uid);
  expect(client.accounts.currentUser?.uid).toBe(uid);
});

test('a forced refresh returns a new token each time', async () => {
  await register(client);
  // Both refreshes start without a wait in between, so tokens that differed only in an issue time
  // in whole seconds would be equal. Without a signed-in user both entries would be undefined, and
  // the set would have size 1.
  const tokens = [1, 2].map(() => client.accounts.currentUser?.getIdToken(true));
  expect(new Set(await Promise.all(tokens)).size).toBe(2);
});

test('a password change revokes other sessions but keeps the current one', async () => {
  const { uid, email } = await register(client);
  const elsewhere = cloud.open();
  // This second session has to exist before the password changes, since it is the one to be
  // revoked.
  await signIn(elsewhere.accounts, email, 'secret1');

  const { user } = await signIn(client.accounts, email, 'secret1');
  const wrong = auth.reauthenticateWithCredential(
    user,
    EmailAuthProvider.credential(email, 'wrong'),
  );
  expect(await outcome(wrong)).toBe('auth/invalid-credential');
  await auth.reauthenticateWithCredential(user, EmailAuthProvider.credential(email, 'secret1'));
  await auth.updatePassword(user, 'secret2');

  const own = firestore.doc(client.database, 'users', uid);
  // Reading from the server, not from the cache, shows that the current session still has access.
  expect((await firestore.getDocFromServer(own)).exists()).toBe(true);
  expect(await outcome(user.getIdToken(true))).toBe('done');
  // The forced refresh makes the old session ask the server even if its token has not expired. If
  // nobody were signed in there, the fallback would give 'done' and fail the check.
  const old = elsewhere.accounts.currentUser?.getIdToken(true) ?? Promise.resolve();
  expect(await outcome(old)).toBe('auth/user-token-expired');
});

test('signing out revokes access to documents', async () => {
  const { uid, email } = await register(client);
  // The reference is only a path, so it can be reused across sign-out and sign-in; access is
  // decided at each read.
  const own = firestore.doc(client.database, 'users', uid);
  await auth.signOut(client.accounts);
  expect(await outcome(firestore.getDocFromServer(own))).toBe('permission-denied');
  await signIn(client.accounts, email, 'secret1');
  expect(await outcome(firestore.getDocFromServer(own))).toBe('done');
});

test('the email of a deleted account can be registered again', async () => {
  const { email } = await register(client);
  await client.accounts.currentUser?.delete();
  expect(await outcome(signIn(client.accounts, email, 'secret1'))).toBe('auth/invalid-credential');
  expect(await outcome(signUp(client.accounts, email, 'secret1'))).toBe('done');
});

test('ten wrong passwords lock an account temporarily', async () => {
  const { email } = await register(client);
  const guess = (i: number) => outcome(signIn(client.accounts, email, `wrong ${i}`));
  // The ten attempts must have finished before the right password is tried. Each guess resolves to
  // a code, so a failed one does not end the wait early.
  await Promise.all(Array.from({ length: 10 }, (_, i) => guess(i)));
  const right = signIn(client.accounts, email, 'secret1');
  expect(await outcome(right)).toBe('auth/too-many-requests');
});

/** Opens the last emailed link like a browser, posting the form if one is given. */
async function openLink(form?: Record<string, string>, language = 'en') {
  // Takes the newest link of the whole cloud, so it must be called before another email goes out.
  // An empty form still counts as a form and is posted.
  const response = await fetch(cloud.links.at(-1) ?? '', {
    method: form ? 'POST' : 'GET',
    headers: { 'Accept-Language': language },
    body: form && new URLSearchParams(form),
  });
  return { status: response.status, page: await response.text() };
}

test('a password reset link sets a new password and works only once', async () => {
  const { email } = await register(client);
  await sendPasswordResetEmail(client.accounts, email);

  expect((await openLink()).page).toContain(email);
  const refused = [
    [{ password: 'secret2', repeated: 'secret3' }, 'New passwords do not match.'],
    [{ password: '12345', repeated: '12345' }, 'The password must be at least 6 characters.'],
  ] as const;
  // Refused forms must not use up the link, because the same link has to succeed afterwards.
  for (const [form, reason] of refused) {
    const result = await openLink(form);
    expect(result.status).toBe(400);
    expect(result.page).toContain(reason);
  }
  const form = { password: 'secret2', repeated: 'secret2' };
  expect((await openLink(form)).page).toContain('Password updated successfully.');
  expect((await openLink(form)).status).toBe(400);

  expect(await outcome(signIn(client.accounts, email, 'secret1'))).toBe('auth/invalid-credential');
  expect(await outcome(signIn(client.accounts, email, 'secret2'))).toBe('done');
});

test('a password reset does not reveal whether an account exists', async () => {
  // The list also holds links from earlier tests, so only its growth can be checked.
  const before = cloud.links.length;
  const request = sendPasswordResetEmail(client.accounts, 'stranger@example.org');
  expect(await outcome(request)).toBe('done');
  expect(cloud.links).toHaveLength(before);
});

test('the email changes only after the link sent to the new address is confirmed', async () => {
  const { email } = await register(client);
  const { currentUser } = client.accounts;
  if (!currentUser) throw new Error('Nobody is signed in.');
  // The address contains markup, to check that the page shows it escaped.
  const address = `"><b>'new'${email}`;
  await auth.verifyBeforeUpdateEmail(currentUser, address);

  const { page } = await openLink();
  expect(page).not.toContain('<b>');
  expect(page).toContain('&lt;b&gt;');
  // Opening the page alone must not change anything: the old address still works until the form is
  // posted.
  expect(await outcome(signIn(client.accounts, email, 'secret1'))).toBe('done');
  expect((await openLink({})).status).toBe(200);
  expect(await outcome(signIn(client.accounts, email, 'secret1'))).toBe('auth/invalid-credential');
  expect(await outcome(signIn(client.accounts, address, 'secret1'))).toBe('done');
});
