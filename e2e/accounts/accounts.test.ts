/*
 * Tests accounts against the running program, from registration to starting without a network or
 * with unusable settings. Input goes through the program's keyboard and mouse, and a test waits
 * for a text, a view or an attribute of the page before it goes on, because the program answers in
 * its own time. Changes from outside go through a client of the same cloud. After killAndRestart
 * the earlier page is of no use, so the tests fetch a new one.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startCloud, type CloudConfiguration } from '#cloud/server/start';
import { auth, firestore, openClient } from '#cloud/server/testing/client';
import type { Program } from '../support/driver';
import { logOut, startSignedIn, startSignedOut, waitForView } from '../support/fixture';
import { createPerson, password, registerByKeyboard } from '../support/person';
import { expectTranslated } from '../support/untranslated';

const waitForText = (page: Page, text: string) => page.getByText(text).first().waitFor();

/** Fills in the form from the focused field on, and submits it. */
async function fill(program: Program, ...values: readonly string[]) {
  // There is no Tab before the first value, so the focus must already be on the field it belongs
  // to, and the values must follow the tab order.
  for (const [at, value] of values.entries()) {
    if (at > 0) await program.press('Tab');
    await program.type(value);
  }
  await program.press('Return');
}

/** A client of the program's cloud, as on another machine. */
async function otherMachine(page: Page) {
  // The expression is evaluated in the page, so the client gets the very configuration the program
  // runs with, whichever cloud a test started.
  const configuration = await page.evaluate<CloudConfiguration>('veldoConfiguration');
  const client = openClient(configuration);
  onTestFinished(client.close);
  return client;
}

test('a new user is still signed in after the program was killed', async () => {
  const { program, page } = await startSignedOut();
  await waitForText(page, 'Log In');
  await registerByKeyboard(program, page, 'Ann', 'ann@firm.example');
  await program.killAndRestart();
  const again = await program.page();
  await waitForView(again, 'library');
  expect(await again.getByLabel('Password').count()).toBe(0);
  await expectTranslated(again);
});

test('on a system in Basque the program speaks Basque, although Chromium does not', async () => {
  // LANGUAGE is a list in order of preference: Basque first, then Spanish.
  const { program, page } = await startSignedOut({ env: { LANGUAGE: 'eu:es' } });
  await page.locator('html[lang=eu]').waitFor();
  const { email, close } = await createPerson(program);
  onTestFinished(close);
  await fill(program, email, password);
  await waitForView(page, 'library');
  await waitForText(page, 'Zakarrontzia');
  // Checked again after signing in, which must not switch the language.
  expect(await page.locator('html').getAttribute('lang')).toBe('eu');
});

test('a wrong password shows an error, and the recovery link sets a new password', async () => {
  const { program, page } = await startSignedOut();
  await registerByKeyboard(program, page, 'Ann', 'ann@firm.example');
  await logOut(program, page);

  await page.getByLabel('Email').waitFor();
  await fill(program, 'ann@firm.example', 'wrong-one');
  await waitForText(page, 'Incorrect email or password.');

  await program.click(page.getByRole('button', { name: 'Forgot your password?' }));
  await program.click(page.getByRole('button', { name: 'Send Link' }));
  await waitForText(page, 'Recovery link sent!');
  // The link opens as another page of the program, told from the main one by the oobCode in its
  // address.
  const form = await program.page('oobCode=');
  await program.click(form.locator('input').first());
  // The tab moves on to the field for the repeated password, and the line break submits the form.
  await program.type('secret-2\tsecret-2\n');
  await form.getByRole('status').waitFor();
  await form.close();
  expect(await program.opened()).toEqual([]);

  await program.click(page.getByRole('button', { name: 'Back to Login' }));
  await fill(program, 'secret-2');
  await waitForView(page, 'library');
});

test('an administrator changes settings or disables the account: both apply at once', async () => {
  const { program, page, person } = await startSignedIn();
  const { email, change } = person;
  await change({ theme: 'dark', primaryColor: '#00aa00', lang: 'es' });
  // All three settings come in one change, so once the language has switched, theme and colour can
  // be read without waiting.
  await page.locator('html[lang=es]').waitFor();
  const look = await page.evaluate(() => {
    const { classList, style } = document.documentElement;
    return [classList.contains('dark'), style.getPropertyValue('--color-primary')];
  });
  expect(look).toEqual([true, '#00aa00']);

  await change({ isDisabled: true });
  await waitForText(page, 'Un administrador ha deshabilitado tu cuenta.');
  // Being disabled leads back to an empty sign-in form, so the email has to be typed as well.
  await fill(program, email, password);
  await waitForText(page, 'Your account has been disabled by an administrator.');
});

test('offline: the program starts with the last user signed in', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'cloud-'));
  const cloud = await startCloud({ folder, log: () => undefined });
  const { program, page } = await startSignedOut({
    env: { VELDO_CLOUD: JSON.stringify(cloud.configuration) },
  });
  await registerByKeyboard(program, page, 'Ann', 'ann@firm.example');
  const { accounts, database } = await otherMachine(page);
  const { user } = await auth.signInWithEmailAndPassword(accounts, 'ann@firm.example', password);
  await firestore.updateDoc(firestore.doc(database, 'users', user.uid), { theme: 'dark' });
  // The program must have received the theme before the cloud closes, since offline it can show
  // just what it stored.
  await page.locator('html.dark').waitFor();
  await cloud.close();
  await program.killAndRestart();
  const again = await program.page();
  await waitForView(again, 'library');
  expect(await again.locator('html.dark').count()).toBe(1);

  // Without the cached settings it cannot continue, but signing out still works.
  await again.evaluate(async () => {
    for (const { name = '' } of await indexedDB.databases()) {
      if (!name.startsWith('firestore')) continue;
      const deletion = indexedDB.deleteDatabase(name);
      // Deleting is asynchronous and the program is killed right afterwards, so without this wait
      // the cached settings could survive.
      await new Promise((resolve) => deletion.addEventListener('success', resolve));
    }
  });
  await program.killAndRestart();
  const last = await program.page();
  // It appears after five seconds of waiting.
  const logOutButton = last.getByRole('button', { name: 'Log Out' });
  await logOutButton.waitFor();
  await program.click(logOutButton);
  await last.getByLabel('Password').waitFor();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * The length matters: 43 characters and one padding sign are 32 bytes in base64, while eA== is a
 * single byte and counts as no key.
 */
const key = `${'x'.repeat(43)}=`;
// In the first row the key is accepted, so the start fails on the absent apiKey instead. The last
// row is not even parsed, as JSON allows no comma after the last property.
test.each([
  [`{ "CLOUD_PROJECT": { "projectId": "a" }, "SEALING_KEY": "${key}" }`, 'auth/invalid-api-key'],
  ['{ "CLOUD_PROJECT": { "projectId": "a", "apiKey": "x" } }', 'without a SEALING_KEY'],
  ['{ "CLOUD_PROJECT": { "projectId": "a" }, "SEALING_KEY": "eA==" }', 'without a SEALING_KEY'],
  ['{ "CLOUD_PROJECT": { "projectId": "a", } }', 'settings.json is not readable as JSON'],
])(
  'invalid settings %s: the page shows the reason, and its window can be closed',
  async (content, reason) => {
    const folder = mkdtempSync(join(tmpdir(), 'settings-'));
    const settings = join(folder, 'settings.json');
    writeFileSync(settings, content);
    const { program, page } = await startSignedOut({ env: { VELDO_SETTINGS: settings } });
    await waitForText(page, 'Application Initialization Failed');
    await waitForText(page, reason);
    await program.click(page.getByTitle('Close'));
    expect(await program.ended()).toBe(0);
    rmSync(folder, { recursive: true });
  },
);
