/*
 * Walks through the main screens by keyboard alone, once for each pair of language and theme, and
 * checks every stop for accessibility problems and untranslated texts. Accessibility problems are
 * collected along the way and compared at the end, while an untranslated text ends the test at
 * once. Each step starts on the screen where the one before it left off, so the order cannot be
 * changed freely.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import en from '#locales/en.json';
import eu from '#locales/eu.json';
import { textsOf } from '#locales/testing/texts-of';
import type { TextKey } from '#locales/translate';
import { accessibilityProblems } from '../support/accessibility';
import { accountButton, recordedSteps, startSignedIn, waitForView } from '../support/fixture';
import { expectTranslated } from '../support/untranslated';

const title = 'How to reconcile the supplier invoices with the delivery notes before the audit';
const english = new Map(textsOf(en));

/** Works a page by keyboard, finding its controls by their texts in one language. */
function tourOf(page: Page, texts: ReadonlyMap<string, string>) {
  // The key has to be in the map: an undefined name would not narrow the search, and the first
  // button of the page would be taken.
  const button = (key: TextKey) =>
    page.getByRole('button', { name: texts.get(key), exact: true }).first();
  // Shared by all checks of one tour and labelled with the screen, so that a single run shows the
  // problems of all screens together.
  const problems: string[] = [];
  const check = async (screen: string) => {
    for (const problem of await accessibilityProblems(page)) problems.push(`${screen}: ${problem}`);
    await expectTranslated(page);
  };
  /** Opens a menu or dialog, which must take the focus, and closes it with Escape. */
  const visit = async (screen: string, opener: Locator, entry?: Locator) => {
    // Pressing a key on a locator focuses it first, so the opener is what should get the focus
    // back later.
    await opener.press('Enter');
    await entry?.press('Enter');
    await page
      .locator(entry ? '[aria-modal]:focus-within' : ':popover-open:focus-within')
      .waitFor();
    await check(screen);
    await page.keyboard.press('Escape');
    // Matches only once the opener itself has the focus again. A menu that closed but lost the
    // focus would time out here.
    await opener.and(page.locator(':focus')).waitFor();
  };
  return { button, check, visit, problems };
}

test.each([
  { language: 'en', theme: 'light', texts: english },
  { language: 'eu', theme: 'dark', texts: new Map(textsOf(eu)) },
] as const)(
  'the main screens are accessible and translated: $language, $theme',
  async ({ language, theme, texts }) => {
    // One step with a picture and one without, so both kinds are on the page when it is checked.
    const steps = [...recordedSteps(1), { title: 'A step without a picture' }];
    const guides = [{ title, tags: ['finance'], steps }];
    const { page, setSmallestWindow } = await startSignedIn({ language, theme, guides });
    const { button, check, visit, problems } = tourOf(page, texts);
    await setSmallestWindow();

    await page.getByRole('button', { name: 'Seleccionar' }).press('Enter');
    await visit('library and account menu', accountButton(page));
    const newGuide = page.locator('#tutorial-create-new-guide');
    await visit('New menu', newGuide);
    // With an entry, `visit` expects a modal dialog instead of a popover: Enter opens the menu,
    // and Enter on the entry opens the dialog.
    await visit('source picker', newGuide, button('creator.recordScreen'));
    // Leaves the selection begun above before the guide is opened by its title.
    await page.getByRole('button', { name: 'Deseleccionar' }).press('Enter');

    await page.getByRole('button', { name: title }).press('Enter');
    await waitForView(page, 'viewer');
    await button('stepGuide.actions.addImage').press('Enter');
    await visit('editor and guide options', button('stepGuide.viewGuideOptions'));
    await visit('export menu', button('common.export'));
    await visit('GIF dialog', button('common.export'), page.locator('#tutorial-export-gif'));
    await button('stepGuide.tooltips.editStep').press('Enter');
    await page.locator('[contenteditable]').waitFor();
    await check('rich text');
    await button('common.cancel').press('Enter');
    await button('stepGuide.tooltips.editImage').press('Enter');
    await page.locator('[aria-modal] canvas').waitFor();
    await check('image editor');
    await button('common.cancel').press('Enter');

    await accountButton(page).press('Enter');
    await page.getByRole('menuitem', { name: texts.get('app.header.logout') }).press('Enter');
    await waitForView(page, 'auth');
    await check('sign-in');
    // The user's language ends with the session.
    await tourOf(page, english).button('auth.submitRegister').press('Enter');
    await check('registration');
    // Only the tour in the user's language is judged here through `problems`, whose `check` also
    // covers the sign-in and registration screens.
    expect(problems).toEqual([]);
  },
);
