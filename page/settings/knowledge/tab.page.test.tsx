/*
 * Runs the knowledge base settings tab in a browser against the test cloud and checks both what
 * the page shows and what is stored. A fresh tenant is signed in before each test, and the page is
 * then worked through its roles and labels. The knowledge modules that are spied on keep their
 * real behaviour, so their calls reach the test cloud, yet can be counted or made to fail one at a
 * time. Tests that go offline, subscribe or change the language register their own undoing.
 */
import { disableNetwork, enableNetwork } from 'firebase/firestore';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DEFAULT_STORAGE_LIMIT } from '#model/knowledge/quota';
import { brokenPicture, paint } from '#page/drawing/testing/pixels';
import { sampleTemplate } from '#page/export/testing/sample-template';
import { getFirestoreDb } from '#page/outside/cloud/client';
import { getKBBranding, saveKBConfiguration } from '#page/outside/cloud/knowledge/branding';
import { addKBCategory, renameKBCategory } from '#page/outside/cloud/knowledge/categories';
import { getKBGuideById, updateKBGuideProperty } from '#page/outside/cloud/knowledge/entries';
import { removeGuideFromKB } from '#page/outside/cloud/knowledge/publishing';
import { leaveFree, newTenant, publish } from '#page/outside/cloud/knowledge/testing/tenant';
import { subscribeToBranding } from '#page/outside/cloud/live-documents';
import { useTestCloud } from '#page/outside/testing/cloud';
import { updateSession } from '#page/session/session';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { Modal } from '#page/ui/overlays/Dialog';
import { ModalHost } from '#page/ui/overlays/ModalHost';
import { closeAllModals } from '#page/ui/overlays/modals';
import { languageLoaded, setLanguage } from '#page/ui/text/translation';
import { KnowledgeBaseSettingsTab } from './KnowledgeBaseSettingsTab';
import '#page/ui/theme.css';

// Replaced altogether, so no embedding is requested from an AI service.
vi.mock('#page/outside/ai', () => ({ generateEmbedding: async () => [] }));
vi.mock('#page/outside/cloud/knowledge/categories', { spy: true });
vi.mock('#page/outside/cloud/knowledge/entries', { spy: true });
vi.mock('#page/outside/cloud/knowledge/publishing', { spy: true });

let tenant = '';

beforeEach(async () => {
  useTestCloud();
  // Forgets earlier calls, or tests that count them would include those of the tests before.
  vi.clearAllMocks();
  closeAllModals();
  await page.viewport(1400, 900);
  tenant = await newTenant();
  pretendSignIn(tenant);
});

/**
 * ModalHost stands beside the tab so that messages and questions appear on the page, where the
 * tests press their buttons.
 */
async function openTab(subTab: string) {
  await render(
    <div className="h-screen">
      <KnowledgeBaseSettingsTab />
      <ModalHost />
    </div>,
  );
  await showSubTab(subTab);
}

const showSubTab = (name: string) => page.getByRole('tab', { name }).click();
/**
 * The name must match in full: 'Move' would otherwise find 'Move (1)' as well, and a click needs a
 * single match.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const textbox = (name: string) => page.getByRole('textbox', { name });

test("the live quota beats the owner's document; at exactly 90 % it warns in yellow", async () => {
  await openTab('KB Data');
  // Waiting for the empty state first makes sure that the 90 % arrives as a live update to a
  // loaded tab.
  await expect.element(page.getByText('0 Bytes / 1 GB')).toBeVisible();
  // A tenth of the limit left free is exactly 90 % used.
  await leaveFree(tenant, DEFAULT_STORAGE_LIMIT / 10);
  await expect.element(page.getByText('90.0%')).toBeVisible();
  await expect.element(page.getByRole('alert')).toHaveTextContent('storage limit');
  await expect.element(page.getByRole('progressbar')).toHaveClass('*:bg-(--warning-tint)');
  await expect.element(page.getByText('No portal is set up')).toBeVisible();
});

test('a storage that is full by its record only is counted again for its owner', async () => {
  await publish(tenant, 'a', { sizeInBytes: 2048 });
  // Free space below zero puts the recorded use far above the limit, while the only guide takes
  // 2048 bytes. The 2 KB on the page can therefore come just from a new count.
  await leaveFree(tenant, -1e15);
  await openTab('KB Data');
  await expect.element(page.getByText('2 KB / 1 GB')).toBeVisible();
});

test('Enter creates and renames once, and the reload keeps unsaved portal settings', async () => {
  await openTab('Customization');
  await button('Save').click();
  await button('OK').click();
  await textbox('Portal Title').fill('Unsaved');

  await showSubTab('Categories');
  await textbox('New category name').click();
  // The blanks around the name must be trimmed, and the second Enter must not add the category
  // again.
  await userEvent.keyboard('  Billing {Enter}{Enter}');
  await button('Edit').click();
  // The keys go to the focused element, so Edit has to put the focus into the name's field.
  await userEvent.keyboard('{End}s{Enter}');
  await expect.element(page.getByRole('region', { name: 'Billings' })).toBeVisible();
  expect(addKBCategory).toHaveBeenCalledExactlyOnceWith(tenant, 'Billing', null);
  expect(renameKBCategory).toHaveBeenCalledOnce();

  await showSubTab('Customization');
  await expect.element(textbox('Portal Title')).toHaveValue('Unsaved');
});

test('Escape drops the new name of a category, and leaves the settings open', async () => {
  await addKBCategory(tenant, 'Billing', null);
  const onClose = vi.fn();
  // The tab sits in a modal that would itself close on Escape; onClose tells whether the key got
  // through to it.
  await render(
    <Modal onClose={onClose}>
      <KnowledgeBaseSettingsTab />
    </Modal>,
  );
  await showSubTab('Categories');
  await button('Edit').click();
  await userEvent.keyboard('{End}s{Escape}');
  await expect.element(button('Edit')).toHaveFocus();
  await expect.element(page.getByText('Billing', { exact: true })).toBeVisible();
  expect(renameKBCategory).not.toHaveBeenCalled();
  expect(onClose).not.toHaveBeenCalled();
});

test("a chosen template gives the portal its look, and the default design the user's own", async () => {
  const look = { name: 'Corporate', primaryColor: '#e91e63' };
  updateSession({ templates: [sampleTemplate('firm', look)] });
  await openTab('Customization');
  // Chooses a design, saves it and returns what is then stored. Pressing OK waits for the message
  // about the save, so the read follows the write.
  async function saveWith(template: string) {
    await button('Template design').click();
    await page.getByRole('menu').getByText(template).click();
    await button('Save').click();
    await button('OK').click();
    return getKBBranding(tenant);
  }
  expect(await saveWith('Corporate')).toMatchObject({ ...look, kbTemplateId: 'firm' });
  const own = await saveWith('Default design active');
  // The nulls must really be stored; fields that are merely absent would fail this check.
  expect(own).toMatchObject({ kbTemplateId: null, logo: null });
  expect(own?.primaryColor).not.toBe(look.primaryColor);
});

test('saving a title leaves what somebody else has changed meanwhile', async () => {
  await openTab('Customization');
  // Written past the open form, as another user would do it. A save that sent all the form's
  // fields would put older values over these two.
  await saveKBConfiguration(tenant, { isPrivate: true, layoutMode: 'manual' });
  await textbox('Portal Title').fill('Help');
  await button('Save').click();
  await button('OK').click();
  const others = { isPrivate: true, layoutMode: 'manual' };
  expect(await getKBBranding(tenant)).toMatchObject({ kbTitle: 'Help', ...others });
});

test("replacing the saved favicon's file saves its new URL, and nothing else; it must be a picture", async () => {
  onTestFinished(subscribeToBranding(tenant, (kbBranding) => updateSession({ kbBranding })));
  await openTab('Customization');
  const picture = await paint(8, 8, '#1a73e8');
  // Name and type are those of a PNG whatever the content, so the broken picture can be told by
  // its bytes alone.
  const upload = (content = picture) =>
    userEvent.upload(
      document.querySelector('input[type=file]') as Element,
      new File([content], 'icon.png', { type: 'image/png' }),
    );
  await upload();
  await expect.element(button('Remove')).toBeVisible();
  // Choosing the first file stores nothing before Save is pressed.
  expect(await getKBBranding(tenant)).toBeUndefined();
  await button('Save').click();
  await button('OK').click();
  const first = await getKBBranding(tenant);

  await textbox('Portal Title').fill('Unsaved');
  await upload();
  // Save isn't pressed this time: replacing a favicon that is already saved stores the new URL by
  // itself, and the unsaved title must not go with it.
  await expect.poll(() => getKBBranding(tenant)).not.toEqual(first);
  const second = await getKBBranding(tenant);
  expect(second?.kbTitle).toBeUndefined();
  expect((await fetch(second?.kbFavicon ?? '')).ok).toBe(true);

  await upload(brokenPicture);
  await expect.element(page.getByText('could not be read as an image')).toBeVisible();
  // The rejected upload must leave the file in use reachable.
  expect((await fetch(second?.kbFavicon ?? '')).ok).toBe(true);
});

test('the selection stays on its page, moves, and keeps what could not be removed', async () => {
  const { id: categoryId } = await addKBCategory(tenant, 'Billing', null);
  // Published one after another, so the table, newest first, has g to b on page 1 and a alone on
  // page 2.
  for (const id of 'abcdefg') await publish(tenant, id);
  // The click waits for a tab with this count, so all seven guides are loaded before any is
  // ticked.
  await openTab('Published Guides (7)');
  const selectAll = () => page.getByRole('checkbox', { name: 'Select all' }).click();
  await selectAll();
  await expect.element(button('Delete (6)')).toBeVisible();
  await button('Next').click();
  // Changing the page drops the ticks, and the delete button goes with them.
  await expect.element(page.getByRole('button', { name: /^Delete \(/ })).not.toBeInTheDocument();

  await selectAll();
  await button('Move (1)').click();
  await page.getByRole('combobox', { name: 'New Category' }).selectOptions('Billing');
  await button('Move').click();
  await expect.element(page.getByRole('cell', { name: 'Billing' })).toBeVisible();
  expect(await getKBGuideById(tenant, 'a')).toMatchObject({ categoryId });

  await button('Previous').click();
  await selectAll();
  // Only the first call fails, the one for g in the top row; the other five removals are real.
  vi.mocked(removeGuideFromKB).mockRejectedValueOnce(new Error('Busy.'));
  await button('Delete (6)').click();
  await button('Yes, delete').click();
  await expect.element(page.getByText('Error removing guides: Busy.')).toBeVisible();
  await button('OK').click();
  // Of the six ticked guides only g is left, and it keeps its tick. Guide a has moved up to this
  // page without one.
  await expect.element(button('Delete (1)')).toBeVisible();
  await expect.element(page.getByRole('checkbox', { name: 'g', exact: true })).toBeChecked();
});

test('a switch that cannot be stored returns to its position', async () => {
  await publish(tenant, 'a');
  await openTab('Published Guides');
  vi.mocked(updateKBGuideProperty).mockRejectedValueOnce(new Error('Gone.'));
  await page.getByRole('switch', { name: 'Listed in KB' }).click();
  await button('OK').click();
  await expect.element(page.getByRole('switch', { name: 'Listed in KB' })).toBeChecked();
  await page.getByRole('switch', { name: 'Trains AI' }).click();
  // Turning the switch off is stored as an exclusion, hence true.
  await expect.poll(() => getKBGuideById(tenant, 'a')).toMatchObject({ kbExcludeFromAI: true });
});

/**
 * Cuts the connection to Firestore and restores it when the test ends, even by a failure, so that
 * later tests aren't left offline.
 */
async function goOffline() {
  await disableNetwork(getFirestoreDb());
  onTestFinished(() => enableNetwork(getFirestoreDb()));
}

test('changes that wait for the connection say so, and are sent once', async () => {
  await addKBCategory(tenant, 'Sales', null);
  await openTab('Customization');
  await textbox('Portal Title').fill('Later');
  // The title is typed and Sales is stored before this point; the save, the new category and the
  // renaming that follow all have to wait.
  await goOffline();
  await button('Save').click();
  const notice = page.getByText('will be sent as soon as the connection is back');
  await expect.element(notice).toBeVisible();
  await button('OK').click();
  await showSubTab('Categories');
  await textbox('New category name').fill('Billing');
  await userEvent.keyboard('{Enter}');
  await expect.element(notice).toBeVisible();
  await button('OK').click();
  await expect.element(textbox('New category name')).toHaveValue('');

  // Billing isn't in the list yet, so Sales has the only Edit button.
  await button('Edit').click();
  await userEvent.keyboard('{End} team{Enter}');
  await expect.element(notice).toBeVisible();
  await button('OK').click();
  await expect.element(textbox('Rename')).not.toBeInTheDocument();

  await enableNetwork(getFirestoreDb());
  // The locator must match a single element, so a category created twice would fail here.
  await expect.element(page.getByRole('region', { name: 'Billing' })).toBeVisible();
  await expect.element(page.getByRole('region', { name: 'Sales team' })).toBeVisible();
  expect(await getKBBranding(tenant)).toMatchObject({ kbTitle: 'Later' });
});

test('opened offline, the tab says so in the language of the user', async () => {
  await goOffline();
  setLanguage('es');
  // The Spanish texts must be there before the tab renders and its load fails.
  await languageLoaded();
  onTestFinished(() => setLanguage('en'));
  await render(<KnowledgeBaseSettingsTab />);
  await expect.element(page.getByText('No se ha podido conectar')).toBeVisible();
});
