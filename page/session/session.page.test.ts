/// <reference types="@vitest/browser-playwright" />
import { signInWithEmailAndPassword } from 'firebase/auth';
import {
  deleteDoc,
  disableNetwork,
  doc,
  enableNetwork,
  getDoc,
  setDoc,
  updateDoc,
  type Firestore,
} from 'firebase/firestore';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { DEFAULT_LAYOUT_SETTINGS } from '#model/account/layout';
import { loginUser, logoutUser } from '#page/outside/cloud/accounts/accounts';
import { adminCreateUserAndAuth, registerUser } from '#page/outside/cloud/accounts/registration';
import { getFirestoreDb } from '#page/outside/cloud/client';
import { subscribeToUser } from '#page/outside/cloud/live-documents';
import { newAddress, otherMachine, useTestCloud } from '#page/outside/testing/cloud';
import { currentTranslation } from '#page/ui/text/translation';
import { darkenColor } from './colors';
import { showLastLook } from './look';
import { currentSession, onSessionChange } from './session';
import { setLang, updateUserSettings } from './settings';
import { replaceSignOut } from './sign-out';
import { startSession } from './start';

const password = 'secret1';
const root = document.documentElement;
const settings = () => currentSession().userSettings;

// The test cloud has to be chosen before startSession initializes the client. startSession runs
// once for the file, since it offers no way to stop its listeners.
beforeAll(() => {
  useTestCloud();
  startSession();
});

beforeEach(logoutUser);

/**
 * Waits for the document as well as the account, because updateUserSettings returns false while
 * the session has no user document.
 */
async function register() {
  const { user } = await registerUser({ name: 'Ann', email: newAddress(), password });
  await expect.poll(() => currentSession().userDocument?.id).toBe(user.uid);
  return user;
}

/** The user's document, accessed as if from another machine. */
async function fromOtherMachine(email: string, uid: string) {
  const { auth, database } = otherMachine();
  await signInWithEmailAndPassword(auth, email, password);
  return { database, document: doc(database, 'users', uid) };
}

/**
 * The fields in more are spread last, so they can replace a default, as the logo in the sharing
 * test does.
 */
const addTemplate = (database: Firestore, uid: string, id: string, more: object) =>
  setDoc(doc(database, 'users', uid, 'templates', id), {
    ...DEFAULT_LAYOUT_SETTINGS,
    name: id,
    logo: null,
    createdAt: new Date().toISOString(),
    ...more,
  });

test('signed out: guest settings apply and the theme follows the OS', async () => {
  await expect.poll(() => currentSession().isLoading).toBe(false);
  const { user, userDocument, tenantId } = currentSession();
  expect([user, userDocument, tenantId]).toEqual([null, undefined, undefined]);
  expect(settings()).toMatchObject({ name: 'Guest', role: 'user', theme: 'system' });
  const isDark = () => root.classList.contains('dark');
  for (const scheme of ['dark', 'light']) {
    const features = [{ name: 'prefers-color-scheme', value: scheme }];
    await cdp().send('Emulation.setEmulatedMedia', { features });
    await expect.poll(isDark).toBe(scheme === 'dark');
  }
  expect(await updateUserSettings({ theme: 'dark' })).toBe(false);
  // A guest's choice cannot be saved, but setLang switches the language before it tries, and the
  // language listener in look.ts copies it to the root element.
  await setLang('eu');
  await expect.poll(() => [currentTranslation().lang, root.lang]).toEqual(['eu', 'eu']);
});

test('language, theme and colours sync from another machine', async () => {
  const { uid, email } = await register();
  const { database, document } = await fromOtherMachine(email, uid);
  await updateDoc(document, { lang: 'gl', theme: 'dark', primaryColor: '#00aa00' });
  // setLook applies language, theme and colours in one synchronous pass, so after this poll the
  // others need no polling.
  await expect.poll(() => currentTranslation().lang).toBe('gl');
  expect(root.lang).toBe('gl');
  expect(root.classList).toContain('dark');
  const color = (name: string) => root.style.getPropertyValue(`--color-${name}`);
  expect([color('primary'), color('primary-dark')]).toEqual(['#00aa00', '#009900']);

  // With applyPrimaryColorToApp false, the template's red reaches only the document colour. The
  // app's own colour becomes #1a73e8, not the user's #00aa00.
  await addTemplate(database, uid, 'house', {
    primaryColor: '#ff0000',
    applyPrimaryColorToApp: false,
  });
  await updateDoc(document, { activeTemplateId: 'house' });
  await expect.poll(() => color('document-primary')).toBe('#ff0000');
  expect([color('primary'), color('primary-dark')]).toEqual(['#1a73e8', '#1767d0']);

  // Simulates a new window whose session has not loaded yet.
  root.className = '';
  // Reads the stored look and applies it directly. setLook would return early here, because the
  // look equals the one it applied last.
  await showLastLook();
  expect(root.classList).toContain('dark');

  await logoutUser();
  expect(settings().name).toBe('Guest');
  expect(root.classList).not.toContain('dark');
  expect(currentTranslation().lang).toBe('en');
});

test('a tenant user sees what the administrator shares', async () => {
  const boss = await register();
  const { database } = await fromOtherMachine(boss.email, boss.uid);
  await addTemplate(database, boss.uid, 'private', { isShared: false });
  await addTemplate(database, boss.uid, 'shared', { isShared: true, logo: 'data:shared' });
  expect(currentSession().tenantId).toBe(boss.uid);
  const email = newAddress();
  await adminCreateUserAndAuth(boss.uid, { name: 'Bob', email, password });
  await logoutUser();
  await loginUser(email, password);
  await expect.poll(() => currentSession().sharedTemplates.map(({ id }) => id)).toEqual(['shared']);
  expect(currentSession().tenantId).toBe(boss.uid);
  expect(await updateUserSettings({ activeTemplateId: 'shared' })).toBe(true);
  expect(settings().logo).toBe('data:shared');
});

test('a disabled account can change its language, and gets its templates back when re-enabled', async () => {
  const boss = await register();
  const { database } = await fromOtherMachine(boss.email, boss.uid);
  await addTemplate(database, boss.uid, 'shared', { isShared: true });
  const email = newAddress();
  const { id } = await adminCreateUserAndAuth(boss.uid, { name: 'Bob', email, password });
  await logoutUser();
  await loginUser(email, password);
  const shared = () => currentSession().sharedTemplates.map((template) => template.id);
  await expect.poll(shared).toEqual(['shared']);

  const disable = (isDisabled: boolean) => updateDoc(doc(database, 'users', id), { isDisabled });
  await disable(true);
  // Once the session shows the flag, the template and branding listeners have been dropped, so the
  // write of 'news' below cannot hit a listener that would be denied for good.
  await expect.poll(() => currentSession().userDocument?.isDisabled).toBe(true);
  // The choice is not stored, since updateUserSettings refuses a disabled account. It outlasts the
  // re-enabling because look.ts sets the language only when the user's stored one differs from the
  // last applied.
  await setLang('eu');
  // Firestore denies a disabled account's listeners on their next update.
  await addTemplate(database, boss.uid, 'news', { isShared: true });
  // The administrator's id returns after undefined, so keyedSubscription subscribes afresh and
  // also receives 'news'.
  await disable(false);
  await expect.poll(shared).toEqual(['news', 'shared']);
  await expect.poll(() => currentTranslation().lang).toBe('eu');
});

test('a change applies optimistically, never flickers, and notifies only its subscribers', async () => {
  const { uid, email } = await register();
  const { document } = await fromOtherMachine(email, uid);
  const { layoutSettings, ftpSettings } = settings();
  const themes: string[] = [];
  const stop = onSessionChange(({ userSettings }) => themes.push(userSettings.theme));
  // With no secret to seal, both calls reach publish before their first await, so the session
  // already holds 'light' on the next line.
  const saved = [updateUserSettings({ theme: 'dark' }), updateUserSettings({ theme: 'light' })];
  expect(settings().theme).toBe('light');
  expect(await Promise.all(saved)).toEqual([true, true]);
  await updateDoc(document, { librarySortBy: 'title' });
  await expect.poll(() => settings().librarySortBy).toBe('title');
  stop();
  // Two optimistic changes give 'dark' and 'light', and the remote librarySortBy change gives the
  // second 'light'. The acknowledgements add nothing: 'light' is still pending when 'dark' is
  // confirmed, and an unchanged session notifies nobody.
  expect(themes).toEqual(['dark', 'light', 'light']);
  expect(settings().layoutSettings).toBe(layoutSettings);
  expect(settings().ftpSettings).toBe(ftpSettings);
});

test('a rejected change reports failure and is rolled back', async () => {
  await register();
  // The 1,100,000 characters exceed Firestore's document limit of 1 MiB (1,048,576 bytes), so the
  // write fails after the optimistic change has shown.
  const saved = updateUserSettings({ logo: `data:${'x'.repeat(1_100_000)}` });
  expect(settings().logo).toMatch(/^data:/);
  expect(await saved).toBe(false);
  await expect.poll(() => settings().logo).toBeNull();
});

test('offline: a queued change counts as saved and the user stays signed in', async () => {
  const { uid, email } = await register();
  const { document } = await fromOtherMachine(email, uid);
  const storedTheme = async () => (await getDoc(document)).get('theme');
  const found = vi.fn();
  // Cuts off only this page's client. The other machine stays online, so storedTheme reads what
  // the server holds.
  await disableNetwork(getFirestoreDb());
  const stop = subscribeToUser('nobody', found);
  // No answer comes, so the 5000 ms timeout wins the race in isQueued and the change counts as
  // saved.
  expect(await updateUserSettings({ theme: 'dark' })).toBe(true);
  expect(await storedTheme()).toBe('system');
  // An unreachable server must not be reported as 'missing', because startSession signs the user
  // out on that.
  expect(found).not.toHaveBeenCalled();

  await enableNetwork(getFirestoreDb());
  await expect.poll(storedTheme).toBe('dark');
  await expect.poll(() => found.mock.calls).toEqual([['missing']]);
  stop();
});

test('secrets stay encrypted in memory', async () => {
  await register();
  expect(await updateUserSettings({ ftpSettings: { pass: 'open sesame' } })).toBe(true);
  // The change names only pass; port keeps its earlier value because nested fields are merged.
  expect(settings().ftpSettings).toMatchObject({
    port: 21,
    pass: expect.stringMatching(/^sealed:/),
  });
});

test('a deleted user document triggers the registered sign-out handler', async () => {
  const boss = await register();
  const { database } = await fromOtherMachine(boss.email, boss.uid);
  const email = newAddress();
  const { id } = await adminCreateUserAndAuth(boss.uid, { name: 'Bob', email, password });
  await logoutUser();
  await loginUser(email, password);
  await expect.poll(() => currentSession().userDocument?.id).toBe(id);

  // Wraps the real logout, so that the call can be counted and the session still ends.
  const way = vi.fn(logoutUser);
  replaceSignOut(way);
  await deleteDoc(doc(database, 'users', id));
  await expect.poll(() => currentSession().user).toBeNull();
  expect(way).toHaveBeenCalledOnce();
  // The handler is module state that outlives the test.
  replaceSignOut(logoutUser);
});

test('darkenColor darkens a hex colour', () => {
  // The 10 is a percentage and fractions are cut: 0x73 is 115, 115 * 0.9 = 103.5, and 103 is 0x67.
  const colors = ['#1a73e8', '#FFFFFF', '#abc', 7];
  const darker = ['#1767d0', '#e5e5e5', '#990aff', '#1867cf'];
  expect(colors.map((color) => darkenColor(color, 10))).toEqual(darker);
});
