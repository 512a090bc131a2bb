/*
 * Checks the same promise about unsaved text with a guide made in the program itself and an
 * account created for each test. The setup must go in order: start the program, take its page,
 * create the person there, then sign in. A restart replaces the shared `page`, which the helpers
 * read at each call. The person's cloud clients are closed before the program is stopped.
 */
import type { Page } from 'playwright-core';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Program, startProgram } from './driver';
import { createPerson, type Person } from './person';

let program: Program;
let page: Page;
let ann: Person;

beforeEach(async () => {
  program = await startProgram();
  page = await program.page();
  // The language is set because the helpers find buttons and headings by their English names.
  ann = await createPerson(program, { lang: 'en' });
  await ann.signIn();
});

afterEach(async () => {
  await ann.close();
  await program.stop();
});

const button = (name: string) => page.getByRole('button', { name, exact: true });
const heading = (name: string) => page.getByRole('heading', { name, exact: true });

/** Begins a guide and types a title into the edit box of its step. */
async function typeStep(title: string) {
  await program.click(button('New'));
  await program.click(button('Edit step'));
  await program.press('ctrl+a');
  await program.type(title);
  await expect.poll(() => page.getByLabel('Title', { exact: true }).inputValue()).toBe(title);
}

async function openOnlyGuide() {
  // No title is given, so this relies on the list holding a single button.
  await program.click(page.getByRole('list', { name: 'All guides' }).getByRole('button'));
}

/** Starts the program anew, with the guide open. */
async function restart(): Promise<void> {
  // The program is killed rather than closed, so it gets no chance to save on the way out. Only
  // what is already stored can come back.
  await program.killAndRestart();
  page = await program.page();
  await openOnlyGuide();
}

test('a half-typed step survives the closing of the window', async () => {
  await typeStep('Half a sent');
  await program.closeWindow();
  await heading('Confirm Close').waitFor();
  await program.click(button('Yes'));
  // Answering "Yes" must lead to a normal exit; a crash would give another code.
  expect(await program.ended()).toBe(0);

  await restart();
  await heading('Half a sent').waitFor();
});

test('a guide that cannot be saved is kept, and saved when it can be', async () => {
  await typeStep('Precious');
  await page.evaluate(() => {
    const { put } = IDBObjectStore.prototype;
    Object.assign(globalThis, { mend: () => (IDBObjectStore.prototype.put = put) });
    // Throwing inside the page imitates a full disk for all object stores, until `mend` puts the
    // original method back.
    IDBObjectStore.prototype.put = () => {
      throw new DOMException('Disk full', 'QuotaExceededError');
    };
  });
  await program.click(button('Save'));
  await page.getByRole('alert').filter({ hasText: 'Could not save last changes.' }).waitFor();
  expect(await page.getByLabel('Title', { exact: true }).inputValue()).toBe('Precious');

  await program.click(button('Back to Library'));
  // Leaving with unsaved text raises a question with its own "Save", which comes after the
  // editor's in the page.
  await program.click(button('Save').last());
  await heading('Could not save last changes.').waitFor();
  await program.click(page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }));
  expect(await page.getByLabel('Title', { exact: true }).inputValue()).toBe('Precious');

  // A retry from the same edit box must now succeed without typing the text again.
  await page.evaluate('mend()');
  await program.click(button('Save'));
  await heading('Precious').waitFor();
  await restart();
  await heading('Precious').waitFor();
});

test('who is shut out while typing finds the text again', async () => {
  await typeStep('Not yet saved');
  await ann.change({ isDisabled: true });
  await button('Log In').waitFor();
  await ann.change({ isDisabled: false });
  // The guide was not saved by hand, so its text must have been kept when the person was shut out.
  await openOnlyGuide();
  await expect.poll(() => heading('Not yet saved').isVisible()).toBe(true);
});
