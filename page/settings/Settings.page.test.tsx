/*
 * Runs the settings screen in a browser against a test cloud. The tests check that typed values
 * outlast a change of tab, that closing asks about unsaved values, and that the layout does not
 * shift. The screen is mounted beside the host that shows its dialogs, and a spy in place of
 * `onClose` tells whether it asked to be closed.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { newTenant } from '#page/outside/cloud/knowledge/testing/tenant';
import { useTestCloud } from '#page/outside/testing/cloud';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { ModalHost } from '#page/ui/overlays/ModalHost';
import { closeAllModals } from '#page/ui/overlays/modals';
import { setLanguage } from '#page/ui/text/translation';
import { Settings } from './Settings';
import '#page/ui/theme.css';

/**
 * The match is exact because 'Back' would otherwise also find the 'Backup' tab.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const showSubTab = (name: string) => page.getByRole('tab', { name }).click();
const field = (name: string) => page.getByRole('textbox', { name });

beforeEach(async () => {
  useTestCloud();
  // The tests find controls by their English texts. Dialogs and language are set anew here since
  // both live outside the rendered tree and would carry over from the test before.
  setLanguage('en');
  closeAllModals();
  await page.viewport(1111, 889);
  pretendSignIn(await newTenant());
});

async function open() {
  const onClose = vi.fn();
  const { unmount } = await render(
    <>
      <Settings onClose={onClose} />
      <ModalHost />
    </>,
  );
  return { onClose, unmount };
}

test.each([
  { tab: 'AI Assistant', subTab: 'Customization', name: 'Welcome Message' },
  { tab: 'Knowledge Base', subTab: 'Customization', name: 'Portal Title' },
])('what was typed in $tab stays until the settings close, which asks', async (form) => {
  const { onClose, unmount } = await open();
  await button(form.tab).click();
  await showSubTab(form.subTab);
  await field(form.name).fill('Typed');
  // Another tab replaces the form, which is unmounted, so the text can only come back from a draft
  // kept outside it.
  await button('Integrations').click();
  await button(form.tab).click();
  await showSubTab(form.subTab);
  await expect.element(field(form.name)).toHaveValue('Typed');

  await userEvent.keyboard('{Escape}');
  await button('Cancel').click();
  expect(onClose).not.toHaveBeenCalled();
  await button('Back').click();
  await button('Discard').click();
  // The screen calls `onClose` after awaiting the answer, so the spy is polled and not read at
  // once.
  await expect.poll(() => onClose).toHaveBeenCalledOnce();
  // Unmounting drops the drafts, so the second round starts without the discarded text.
  await unmount();

  const next = await open();
  await button(form.tab).click();
  await showSubTab(form.subTab);
  await field(form.name).fill('Typed');
  // After saving, the same text no longer counts as unsaved: 'Back' leads straight to `onClose`,
  // with no 'Discard' in between.
  await button('Save').click();
  await button('OK').click();
  await expect.element(field(form.name)).toHaveValue('Typed');
  await button('Back').click();
  await expect.poll(() => next.onClose).toHaveBeenCalledOnce();
});

test('deleting all guides asks, too, before the settings close', async () => {
  await open();
  await button('Integrations').click();
  await page.getByRole('button', { name: 'FTP' }).first().click();
  await page.getByLabelText('FTP Host').fill('example.org');
  await button('Data').click();
  await button('Delete all data...').click();
  // The keys go to whatever has the focus, so this also relies on the dialog focusing its own
  // input.
  await userEvent.keyboard('delete all{Enter}');
  await expect.element(button('Discard')).toBeVisible();
});

test('opening an integration leaves its heading and the width of the column in place', async () => {
  await open();
  await button('Integrations').click();
  // Gives left edge, top edge and width for the heading and its description. The height is left
  // out.
  const places = () =>
    ['YouTube Integration', 'Connect your YouTube account'].map((text) => {
      const { x, y, width } = page.getByText(text).first().element().getBoundingClientRect();
      return [x, y, width];
    });
  // A font that arrives between the two measurements would move the texts by itself.
  await document.fonts.ready;
  const before = places();
  await page.getByText('YouTube Integration').click();
  await expect.element(page.getByRole('button', { expanded: true })).toBeVisible();
  expect(places()).toEqual(before);
});

test('every tab begins at the same edge', async () => {
  await open();
  const leftOf = (text: string) => page.getByText(text).element().getBoundingClientRect().x;
  // `leftOf` measures at once and does not retry, so the tab must be on screen first.
  await expect.element(page.getByText('My Templates')).toBeVisible();
  const left = leftOf('My Templates');
  await button('Backup').click();
  expect(leftOf('Backup and Restore')).toBe(left);
});

test('an integration that was filled in and emptied again asks nothing', async () => {
  const { onClose } = await open();
  await button('Integrations').click();
  await page.getByRole('button', { name: 'FTP' }).first().click();
  await page.getByLabelText('FTP Host').fill('example.org');
  // This first attempt shows that the filled field does count as unsaved; only then does emptying
  // it prove anything.
  await button('Back').click();
  await button('Cancel').click();
  await page.getByLabelText('FTP Host').fill('');
  await button('Back').click();
  await expect.poll(() => onClose).toHaveBeenCalledOnce();
});
