/*
 * Checks that typed text outlives a closed window, a failed save and a disabled account. A fresh
 * signed-in program with one stored guide is started before each test and kept in shared
 * variables. A restart replaces `page`, and the helpers read that variable when called, so they
 * follow the new window. Text counts as kept once it shows as a heading in the reopened guide.
 */
import type { Page } from 'playwright-core';
import { beforeEach, expect, test } from 'vitest';
import type { Program } from '../support/driver';
import { startSignedIn } from '../support/fixture';
import type { SignedIn } from '../support/signed-in';

const guideTitle = 'Print a page';
let signedIn: SignedIn;
let program: Program;
let page: Page;

beforeEach(async () => {
  signedIn = await startSignedIn({ guides: [{ title: guideTitle }] });
  ({ program, page } = signedIn);
});

const button = (name: string) => page.getByRole('button', { name, exact: true });
const heading = (name: string) => page.getByRole('heading', { name, exact: true });

/** Opens the guide and types a title into the edit box of its step. */
async function typeStep(title: string) {
  await signedIn.openGuide(guideTitle);
  await program.click(button('Edit step'));
  // Selecting the existing title first makes the typed text replace it.
  await program.press('ctrl+a');
  await program.type(title);
  // Typing arrives through the window system, so wait until the box holds the whole text before
  // the test goes on.
  await expect.poll(() => page.getByLabel('Title', { exact: true }).inputValue()).toBe(title);
}

async function restartAndOpenGuide(): Promise<void> {
  // The old page belongs to the program that has ended, so it has to be replaced before a locator
  // is built.
  page = await signedIn.restart();
  await signedIn.openGuide(guideTitle);
}

test('a half-typed step survives closing the window', async () => {
  await typeStep('Half a sent');
  await program.closeWindow();
  await heading('Confirm Close').waitFor();
  await program.click(button('Yes'));
  expect(await program.ended()).toBe(0);

  await restartAndOpenGuide();
  await heading('Half a sent').waitFor();
});

test('a failed save keeps the guide open, and a retry saves it', async () => {
  await typeStep('Precious');
  await page.evaluate(() => {
    const { put } = IDBObjectStore.prototype;
    // The original `put` is kept on the global object because the later call that restores it runs
    // in a scope of its own.
    Object.assign(globalThis, { restorePut: () => (IDBObjectStore.prototype.put = put) });
    IDBObjectStore.prototype.put = () => {
      throw new DOMException('Disk full', 'QuotaExceededError');
    };
  });
  await program.click(button('Save'));
  await page.getByRole('alert').filter({ hasText: 'Could not save last changes.' }).waitFor();
  expect(await page.getByLabel('Title', { exact: true }).inputValue()).toBe('Precious');

  await program.click(button('Back to Library'));
  // The editor has a "Save" as well, so the last one in the page is taken to answer the question
  // about leaving.
  await program.click(button('Save').last());
  await heading('Could not save last changes.').waitFor();
  // Cancelling must lead back to the edit box with the text still in it.
  await program.click(page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }));
  expect(await page.getByLabel('Title', { exact: true }).inputValue()).toBe('Precious');

  await page.evaluate('restorePut()');
  await program.click(button('Save'));
  await heading('Precious').waitFor();
  // The heading alone could come from memory; after a restart it has to come from storage.
  await restartAndOpenGuide();
  await heading('Precious').waitFor();
});

test('account disabled while typing: the text is there when it is enabled again', async () => {
  await typeStep('Not yet saved');
  await signedIn.person.change({ isDisabled: true });
  await button('Log In').waitFor();
  await signedIn.person.change({ isDisabled: false });
  // The test does not sign in again here: enabling the account is enough to reach the guide.
  await signedIn.openGuide(guideTitle);
  await expect.poll(() => heading('Not yet saved').isVisible()).toBe(true);
});
