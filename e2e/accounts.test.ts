/*
 * Tests accounts end to end: registering, signing in and out, recovering a password, settings
 * changed from elsewhere, starting offline and broken settings. A test starts the program,
 * operates it by keyboard and mouse, and reads the result from the page; where a change has to
 * come from outside, a second client writes to the same cloud. After a restart the test must ask
 * the program for its page again, as the old one went with the killed process. Programs and
 * clients are registered for cleanup and closed in reverse order.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterEach, expect, test } from 'vitest';
import { startCloud, type CloudConfiguration } from '#cloud/server/start';
import { auth, firestore, openClient } from '#cloud/server/testing/client';
import { startProgram, type Program, type ProgramOptions } from './driver';
import { createPerson } from './person';
import { expectTranslated } from './untranslated';

const password = 'secret-1';
/**
 * Pending cleanup, newest first. A client that was opened after the program is therefore closed
 * before the program stops.
 */
const ends: (() => Promise<void>)[] = [];
const atEnd = (work: () => Promise<void>) => void ends.unshift(work);

afterEach(async () => {
  // splice empties the list before the first step runs, so a failing step is not repeated after
  // the next test.
  for (const end of ends.splice(0)) await end();
});

async function start(options?: ProgramOptions) {
  const program = await startProgram(options);
  // Registered before waiting for the page, so the program is stopped even if its page never
  // comes.
  atEnd(() => program.stop());
  return { program, page: await program.page() };
}

/** Waits until the page shows a text. */
const sees = (page: Page, text: string) => page.getByText(text).first().waitFor();

/** Fills the fields of the view from the first empty one on, and sends them. */
async function fill(program: Program, ...values: readonly string[]) {
  for (const [at, value] of values.entries()) {
    if (at > 0) await program.press('Tab');
    await program.type(value);
  }
  await program.press('Return');
}

async function registerByKeyboard(program: Program, page: Page, name: string, email: string) {
  await program.click(page.getByLabel('Email'));
  // Six steps of the Tab key lead from the email field to the control that opens the registration
  // form. A new focusable element in between changes that number.
  await program.press(...Array.from({ length: 6 }, () => 'Tab'), 'Return');
  await page.getByRole('heading', { name: 'Create Account' }).waitFor();
  for (const value of [name, email, '+34600100200', 'Firm', password, password]) {
    await program.type(value);
    await program.press('Tab');
  }
  // The last Tab of the loop has moved on from the repeated password, so space acts on the control
  // after it, and Return submits.
  await program.press('space', 'Return');
  await sees(page, `Welcome, ${name}`);
}

/** The cloud of the program, for clients on another machine. */
async function otherMachine(page: Page) {
  const configuration = await page.evaluate<CloudConfiguration>('veldoConfiguration');
  const client = openClient(configuration);
  atEnd(client.close);
  return client;
}

test('who registered is still signed in after the program was killed', async () => {
  const { program, page } = await start();
  await sees(page, 'Log In');
  await registerByKeyboard(program, page, 'Ann', 'ann@firm.example');
  await program.killAndRestart();
  const again = await program.page();
  await sees(again, 'Welcome, Ann');
  expect(await again.getByLabel('Password').count()).toBe(0);
  await expectTranslated(again);
});

test('a refused sign-in says why, and a mailed link sets a new password', async () => {
  const { program, page } = await start();
  await registerByKeyboard(program, page, 'Ann', 'ann@firm.example');
  await program.click(page.getByRole('button', { name: 'Log Out' }));

  await page.getByLabel('Email').waitFor();
  await fill(program, 'ann@firm.example', 'wrong-one');
  await sees(page, 'Incorrect email or password.');

  await program.click(page.getByRole('button', { name: 'Forgot your password?' }));
  await program.click(page.getByRole('button', { name: 'Send Link' }));
  await sees(page, 'Recovery link sent!');
  const [link = ''] = await program.opened();
  const { origin } = new URL(link);
  const body = new URLSearchParams({ password: 'secret-2', repeated: 'secret-2' });
  // The form is posted directly instead of being filled in, with the origin header a browser would
  // send.
  expect((await fetch(link, { method: 'POST', body, headers: { origin } })).status).toBe(200);

  await program.click(page.getByRole('button', { name: 'Back to Login' }));
  // The email is still filled in, so the first empty field is the one for the password.
  await fill(program, 'secret-2');
  await sees(page, 'Welcome, Ann');
});

test('what an administrator changes elsewhere shows at once, and so does being disabled', async () => {
  const { program, page } = await start();
  const { email, signIn, change, close } = await createPerson(program, { lang: 'en' });
  atEnd(close);
  await signIn();
  await page.getByRole('button', { name: 'Log Out' }).waitFor();
  await change({ theme: 'dark', primaryColor: '#00aa00', lang: 'es' });
  await page.getByRole('button', { name: 'Cerrar Sesión' }).waitFor();
  // The Spanish button proves that the change has arrived. Theme and colour came in the same
  // change, so they are read without waiting.
  const look = await page.evaluate(() => {
    const { classList, style } = document.documentElement;
    return [classList.contains('dark'), style.getPropertyValue('--color-primary')];
  });
  expect(look).toEqual([true, '#00aa00']);

  await change({ isDisabled: true });
  await sees(page, 'Un administrador ha deshabilitado tu cuenta.');
  await fill(program, email, password);
  await sees(page, 'Your account has been disabled by an administrator.');
});

test('without a network the program starts with who was signed in', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'cloud-'));
  // A cloud of the test's own, so that the test can shut it down and still restart the program.
  const cloud = await startCloud({ folder, log: () => undefined });
  const { program, page } = await start({
    env: { VELDO_CLOUD: JSON.stringify(cloud.configuration) },
  });
  await registerByKeyboard(program, page, 'Ann', 'ann@firm.example');
  await program.click(page.getByRole('button', { name: 'Dark' }));
  const { accounts, database } = await otherMachine(page);
  const { user } = await auth.signInWithEmailAndPassword(accounts, 'ann@firm.example', password);
  const stored = () => firestore.getDoc(firestore.doc(database, 'users', user.uid));
  // Waits until the cloud has the choice, since the next step shuts it down.
  await expect.poll(async () => (await stored()).get('theme')).toBe('dark');
  await cloud.close();
  await program.killAndRestart();
  const again = await program.page();
  await sees(again, 'Welcome, Ann');
  expect(await again.locator('html.dark').count()).toBe(1);

  // Without what it remembers it cannot go on, but one can still sign out.
  await again.evaluate(async () => {
    for (const { name = '' } of await indexedDB.databases())
      if (name.startsWith('firestore')) indexedDB.deleteDatabase(name);
  });
  await program.killAndRestart();
  const last = await program.page();
  await program.click(last.getByRole('button', { name: 'Log Out' }));
  await last.getByLabel('Password').waitFor();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * 44 characters of base64 with one padding sign make 33 - 1 = 32 bytes. The key eA== below has
 * just one byte and is refused as if it were missing.
 */
const key = `${'x'.repeat(43)}=`;
test.each([
  [`{ "CLOUD_PROJECT": { "projectId": "a" }, "SEALING_KEY": "${key}" }`, 'auth/invalid-api-key'],
  ['{ "CLOUD_PROJECT": { "projectId": "a", "apiKey": "x" } }', 'without a SEALING_KEY'],
  ['{ "CLOUD_PROJECT": { "projectId": "a" }, "SEALING_KEY": "eA==" }', 'without a SEALING_KEY'],
  ['{ "CLOUD_PROJECT": { "projectId": "a", } }', 'no configuration of the cloud'],
])('a page that cannot start with %s says why, and its window closes', async (content, reason) => {
  const folder = mkdtempSync(join(tmpdir(), 'settings-'));
  const settings = join(folder, 'settings.json');
  writeFileSync(settings, content);
  const { program, page } = await start({ env: { VELDO_SETTINGS: settings } });
  await sees(page, 'Application Initialization Failed');
  await sees(page, reason);
  await program.click(page.getByTitle('Close'));
  // Closing the window ends the program normally, with exit code 0, although its page could not
  // start.
  expect(await program.ended()).toBe(0);
  rmSync(folder, { recursive: true });
});
