import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { UserDocument } from '#model/account/user';
import type { Guide } from '#model/guide/guide';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import type { KbGuideEntry } from '#model/knowledge/records';
import { getKBGuideById } from '#page/outside/cloud/knowledge/entries';
import { useTestCloud } from '#page/outside/testing/cloud';
import { updateSession } from '#page/session/session';
import { pretendSignIn, testAccount } from '#page/session/testing/sign-in';
import { KnowledgeBasePublishModal } from './KnowledgeBasePublishModal';
import { handlePublishToKB } from './publish';
import '#page/ui/theme.css';

vi.mock('./publish', () => ({ handlePublishToKB: vi.fn(async () => true) }));
vi.mock('#page/outside/cloud/knowledge/categories', () => ({
  addKBCategory: vi.fn(),
  getKBCategories: async () => [
    { id: 'billing', name: 'Billing' },
    { id: 'sales', name: 'Sales' },
    { id: 'tax', name: 'Tax', parentId: 'billing' },
  ],
}));
vi.mock('#page/outside/cloud/knowledge/entries', () => ({
  getKBGuideById: vi.fn(async () => undefined),
}));
beforeEach(useTestCloud);

const guide = sampleGuide({
  isPublishedToKB: true,
  publishedCategoryId: 'billing',
  publishedSubcategoryId: 'tax',
  kbIsUnlisted: true,
});
const update = page.getByRole('button', { name: 'Update' });
const restrictedTo = (id: string) => ({ canCreateKBCategories: false, allowedKBCategories: [id] });

async function openDialog(rights: Partial<UserDocument>, fields: Partial<Guide> = {}) {
  pretendSignIn('ann');
  updateSession({ userDocument: testAccount('ann', rights) });
  const shown = { ...guide, ...fields };
  await render(<KnowledgeBasePublishModal guide={shown} allGuides={[]} onClose={vi.fn()} />);
}

test.each([
  ['billing', { categoryId: 'billing', subcategoryId: 'tax' }],
  ['sales', { categoryId: 'sales', subcategoryId: null }],
])('allowed %s: an update starts from %j, and succeeds without a portal', async (id, placement) => {
  await openDialog(restrictedTo(id));
  await update.click();
  expect(handlePublishToKB).toHaveBeenLastCalledWith(expect.anything(), {
    ...placement,
    isUnlisted: true,
    excludeFromAI: false,
  });
  await expect.element(page.getByText('Guide Published!')).toBeVisible();
  await expect.element(page.getByText('No portal is set up')).toBeVisible();
});

test.each([
  [{ isPublishedToKB: false, publishedCategoryId: null }, ['Sales'], 'sales'],
  [{ publishedCategoryId: null }, ['Sin categoría', 'Sales'], null],
])('allowed sales: a guide with %j is offered %j', async (published, offered, categoryId) => {
  await openDialog(restrictedTo('sales'), published);
  const options = () => [...(document.querySelector('select')?.options ?? [])];
  await expect.poll(() => options().map(({ text }) => text)).toEqual(offered);
  await page.getByRole('button', { name: /^(Update|Publish)$/ }).click();
  expect(vi.mocked(handlePublishToKB).mock.lastCall?.[1].categoryId).toBe(categoryId);
});

test('a guide published without a category keeps the one that it was given since', async () => {
  const entry = { categoryId: 'sales', subcategoryId: null } as KbGuideEntry;
  vi.mocked(getKBGuideById).mockResolvedValueOnce(entry);
  await openDialog(restrictedTo('sales'), { publishedCategoryId: null });
  await update.click();
  expect(vi.mocked(handlePublishToKB).mock.lastCall?.[1].categoryId).toBe('sales');
});

test('a user whose only allowed category is gone cannot publish', async () => {
  await openDialog(restrictedTo('deleted'));
  await expect.element(page.getByText('No tienes permiso')).toBeVisible();
  await expect.element(update).toBeDisabled();
});
