import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { UserDocument } from '#model/account/user';
import { sampleGuide } from '#model/guide/testing/sample-guide';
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
beforeEach(useTestCloud);

const guide = sampleGuide({
  isPublishedToKB: true,
  publishedCategoryId: 'billing',
  publishedSubcategoryId: 'tax',
  kbIsUnlisted: true,
});
const update = page.getByRole('button', { name: 'Update' });
const restrictedTo = (id: string) => ({ canCreateKBCategories: false, allowedKBCategories: [id] });

async function openDialog(rights: Partial<UserDocument>) {
  pretendSignIn('ann');
  updateSession({ userDocument: testAccount('ann', rights) });
  await render(<KnowledgeBasePublishModal guide={guide} allGuides={[]} onClose={vi.fn()} />);
}

test.each([
  ['billing', { categoryId: 'billing', subcategoryId: 'tax' }],
  ['sales', { categoryId: null, subcategoryId: null }],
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

test('a user whose only allowed category is gone cannot publish', async () => {
  await openDialog(restrictedTo('deleted'));
  await expect.element(page.getByText('No tienes permiso')).toBeVisible();
  await expect.element(update).toBeDisabled();
});
