/*
 * Renders the real dialog in a browser over mocked cloud calls, and checks which category it
 * offers and hands over for users restricted to a single one. The tests set the user's rights and
 * the guide's entry through `openDialog`, then look at the form or at the arguments that reached
 * the mocked `handlePublishToKB`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { UserDocument } from '#model/account/user';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { readEntry } from '#model/knowledge/read-records';
import type { KbGuideEntry } from '#model/knowledge/records';
import { getKBGuideById } from '#page/outside/cloud/knowledge/entries';
import { useTestCloud } from '#page/outside/testing/cloud';
import { updateSession } from '#page/session/session';
import { pretendSignIn, testAccount } from '#page/session/testing/sign-in';
import { KnowledgeBasePublishModal } from './KnowledgeBasePublishModal';
import { handlePublishToKB } from './publish';
import '#page/ui/theme.css';

// Vitest hoists this above the imports, so the dialog gets the mock too. Resolving to true leads
// to the success stage.
vi.mock('./publish', () => ({ handlePublishToKB: vi.fn(async () => true) }));
vi.mock('#page/outside/cloud/knowledge/categories', () => ({
  addKBCategory: vi.fn(),
  // Neither `gone` nor `deleted` is listed, so both act as categories that no longer exist.
  getKBCategories: async () => [
    { id: 'billing', name: 'Billing' },
    { id: 'sales', name: 'Sales' },
    { id: 'tax', name: 'Tax', parentId: 'billing' },
  ],
}));
vi.mock('#page/outside/cloud/knowledge/entries', () => ({
  getKBGuideById: vi.fn(),
}));
beforeEach(useTestCloud);

// The guide's own copy of the choices is old.
const guide = sampleGuide({ isPublishedToKB: true, publishedCategoryId: 'gone' });
/**
 * Differs from the guide's copy on purpose: a dialog that read the guide would look for `gone` and
 * lose `billing`.
 */
const entry: KbGuideEntry = {
  ...readEntry(guide.id, {}, ''),
  categoryId: 'billing',
  subcategoryId: 'tax',
  isUnlisted: true,
};
/**
 * A locator searches only when it is used, so it can be made before anything is rendered.
 */
const update = page.getByRole('button', { name: 'Update' });
const restrictedTo = (id: string) => ({ canCreateKBCategories: false, allowedKBCategories: [id] });

/**
 * Session and entry must be in place before `render`, because the dialog starts fetching once it
 * mounts.
 */
async function openDialog(rights: Partial<UserDocument>, published: KbGuideEntry | undefined) {
  pretendSignIn('ann');
  updateSession({ userDocument: testAccount('ann', rights) });
  vi.mocked(getKBGuideById).mockResolvedValue(published);
  await render(<KnowledgeBasePublishModal guide={guide} allGuides={[]} onClose={vi.fn()} />);
}

// With only `sales` allowed, ben's entry moves there and loses `tax`, while ann's own stays in
// `billing`, even when her one allowed category is gone.
test.each([
  ['billing', 'ben', { categoryId: 'billing', subcategoryId: 'tax' }],
  ['sales', 'ben', { categoryId: 'sales', subcategoryId: null }],
  ['sales', 'ann', { categoryId: 'billing', subcategoryId: 'tax' }],
  ['deleted', 'ann', { categoryId: 'billing', subcategoryId: 'tax' }],
])(
  'allowed %s: ann updates the entry of %s, as %j, and succeeds without a portal',
  async (id, uploadedBy, placement) => {
    const published = { ...entry, uploadedBy };
    await openDialog(restrictedTo(id), published);
    await update.click();
    const choices = { ...placement, isUnlisted: true, excludeFromAI: false };
    expect(handlePublishToKB).toHaveBeenLastCalledWith(expect.anything(), choices, published);
    await expect.element(page.getByText('Guide Published!')).toBeVisible();
    await expect.element(page.getByText('No portal is set up')).toBeVisible();
  },
);

// A new guide gets the first allowed category and no empty entry. One published without a category
// keeps both the empty entry and its `null`.
test.each([
  ['that is not in the knowledge base', undefined, ['Sales'], 'sales'],
  ['without a category', { ...entry, categoryId: null }, ['Sin categoría', 'Sales'], null],
])(
  'allowed sales: a guide %s is offered the right categories',
  async (_, published, offered, categoryId) => {
    await openDialog(restrictedTo('sales'), published);
    // Reads the first select, which is the one for main categories, afresh on each poll, as the
    // options arrive only after the fetch.
    const options = () => [...(document.querySelector('select')?.options ?? [])];
    await expect.poll(() => options().map(({ text }) => text)).toEqual(offered);
    await page.getByRole('button', { name: /^(Update|Publish)$/ }).click();
    expect(vi.mocked(handlePublishToKB).mock.lastCall?.[1].categoryId).toBe(categoryId);
  },
);

test('a user whose only allowed category is gone cannot publish', async () => {
  // This entry doesn't count as ann's own upload, so `billing` isn't offered either and nothing is
  // left.
  await openDialog(restrictedTo('deleted'), entry);
  await expect.element(page.getByText('No tienes permiso')).toBeVisible();
  await expect.element(update).toBeDisabled();
});
