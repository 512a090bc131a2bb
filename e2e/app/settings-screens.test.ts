/*
 * Goes through the settings and the user administration by keyboard, checking each screen for
 * untranslated texts and accessibility problems. One signed-in admin serves the whole walk, and
 * becomes a superadmin near the end to show that an open dialog follows the change of role.
 * Controls are found by their English names.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { accessibilityProblems } from '../support/accessibility';
import { accountButton, startSignedIn } from '../support/fixture';
import { makeSuperadmin } from '../support/person';
import { expectTranslated } from '../support/untranslated';

async function check(page: Page, screen: string): Promise<void> {
  // A screen that is still loading would be judged too early. If nothing is busy, the wait ends at
  // once.
  await page.locator('[aria-busy="true"]').first().waitFor({ state: 'detached' });
  await expectTranslated(page);
  // A soft expectation fails the test but lets it go on, so one run reports the problems of
  // several screens.
  expect.soft(await accessibilityProblems(page), screen).toEqual([]);
}

/** Goes once around the dialog's tabs with the arrow key. */
async function checkTabs(dialog: Locator, count: number): Promise<void> {
  await expect.poll(() => dialog.getByRole('tab').count()).toBe(count);
  // The locator is resolved anew at each use, so after an arrow key it stands for the newly
  // selected tab.
  const current = dialog.getByRole('tab', { selected: true });
  const seen = new Set<string>();
  for (let index = 0; index < count; index++) {
    const name = await current.innerText();
    seen.add(name);
    await check(dialog.page(), name);
    await current.press('ArrowRight');
  }
  // With four tabs, four different names must have been seen. If the arrow key skipped or stuck, a
  // name would repeat and the set would be smaller.
  expect(seen.size).toBe(count);
}

test('settings and administration are translated, accessible and work by keyboard', async () => {
  const { program, page, person, setSmallestWindow } = await startSignedIn({
    user: { role: 'admin' },
  });
  await setSmallestWindow();
  const dialog = page.getByRole('dialog');
  // The last match is taken because a button of the same name may come earlier in the page than
  // the one meant.
  const press = (name: string) =>
    page.getByRole('button', { name, exact: true }).last().press('Enter');

  await press('Settings');
  await press('Create');
  await page.getByLabel('Template name').waitFor();
  await check(page, 'Cover');
  await press('Content');
  await check(page, 'Content');
  await press('Knowledge Base');
  await checkTabs(dialog, 4);
  await dialog.getByRole('button', { name: 'AI Assistant' }).press('Enter');
  await checkTabs(dialog, 4);
  await press('Integrations');
  await dialog.getByRole('button', { name: /^FTP/ }).press('Enter');
  await check(page, 'Integrations');
  for (const tab of ['Backup', 'Data', 'Version']) {
    await press(tab);
    await check(page, tab);
  }
  await page.keyboard.press('Escape');

  await accountButton(page).press('Enter');
  await check(page, 'Account menu');
  await page.getByRole('menuitem', { name: 'Account Management' }).press('ArrowRight');
  await page.getByRole('menuitem', { name: 'Users' }).press('Enter');
  await checkTabs(dialog, 3);
  await press('Create User');
  await check(page, 'Create User');
  await press('Back');
  // Going back must put the focus on a tab. Otherwise a keyboard user would lose their place in
  // the dialog.
  await expect.poll(() => dialog.locator('[role="tab"]:focus').count()).toBe(1);

  await makeSuperadmin(person.email, program.userData);
  // The dialog was never closed, so the fourth tab has to appear in it by itself. `checkTabs`
  // polls for the count and thereby waits for it.
  await checkTabs(dialog, 4);
});
