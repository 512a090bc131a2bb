/*
 * Takes an administrator through the account management dialog on one machine, while the user
 * created there signs in on another that shares the cloud. The single test builds on its own
 * steps: the user must exist before signing in, and the administrator becomes a super
 * administrator halfway, which swaps the billing tab for the log of accesses. Disabling the user
 * must then reach the other machine without any action there.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { Program } from '../support/driver';
import { accountButton, startSignedIn, startSignedOut, waitForView } from '../support/fixture';
import { makeSuperadmin, password } from '../support/person';
import { expectTranslated } from '../support/untranslated';

const email = 'bob@firm.example';

async function openConsole(page: Page, entry: string) {
  await accountButton(page).click();
  await page.getByRole('menuitem', { name: 'Account Management' }).hover();
  await page.getByRole('menuitem', { name: entry }).click();
  return page.getByRole('dialog', { name: 'Account Management' });
}

async function signInAsBob(program: Program, page: Page) {
  await waitForView(page, 'auth');
  // The triple click selects what the field already holds, so that typing replaces it. The tab
  // character moves on to the password.
  await program.click(page.getByLabel('Email'), { times: 3 });
  await program.type(`${email}\t${password}`);
  await program.press('Return');
}

test('a created user signs in on another machine, appears in the log, and is signed out when disabled', async () => {
  const { program, page, person } = await startSignedIn({ user: { role: 'admin' } });
  // The second program receives the first one's cloud configuration as JSON, so both work on the
  // same accounts.
  const other = await startSignedOut({
    env: { VELDO_CLOUD: await page.evaluate<string>('JSON.stringify(veldoConfiguration)') },
  });

  const panel = await openConsole(page, 'Billing');
  await panel.getByLabel('Billing Email').fill('not an address');
  await panel.getByRole('tab', { name: 'Users' }).click();
  await panel.getByRole('button', { name: 'Create User' }).click();
  await panel.getByLabel('Name').waitFor();
  // The keys go to whatever has the focus, so this also checks that the form puts it in the name
  // field.
  await page.keyboard.type('Bob');
  await panel.getByLabel('Email').fill(email);
  await panel.getByLabel('Password').fill(password);
  await page.keyboard.press('Enter');
  const bob = panel.getByRole('row', { name: email });
  await bob.waitFor();
  // Row 0 holds the column headings, so the administrator is the first person listed.
  const ownRow = panel.getByRole('row').nth(1);
  expect(await ownRow.textContent()).toContain(person.email);
  expect(await ownRow.locator('button:enabled').count()).toBe(0);
  await expectTranslated(page);

  // What was typed has outlived the other tab and the form.
  await panel.getByRole('tab', { name: 'Billing' }).click();
  await panel.getByRole('button', { name: 'Save' }).click();
  await expect
    .poll(person.read)
    .toMatchObject({ billingData: { billingEmail: 'not an address', vatId: '' } });

  // A super administrator has no billing tab, and gets the first one.
  await makeSuperadmin(person.email, program.userData);
  await panel.getByText('No other administrators found.').waitFor();
  await panel.getByRole('tab', { name: 'Accesos' }).click();
  await panel.getByRole('row', { name: person.email }).waitFor();
  await signInAsBob(other.program, other.page);
  await waitForView(other.page, 'library');
  // The list is already open, so the new access has to arrive by itself and take the top place.
  await expect.poll(() => panel.getByRole('row').nth(1).textContent()).toContain(email);

  await panel.getByRole('tab', { name: 'Users' }).click();
  await bob.getByRole('switch').click();
  await bob.getByText('Disabled').waitFor();
  await waitForView(other.page, 'auth');

  await bob.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  // Waiting for a single switch lets the deletion reach the list before the row is looked for
  // without polling.
  await expect.poll(() => panel.getByRole('switch').count()).toBe(1);
  await panel.getByRole('row', { name: person.email }).waitFor();
  expect(await bob.count()).toBe(0);
});
