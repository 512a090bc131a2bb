import { expect, onTestFinished, test } from 'vitest';
import { DEFAULT_STORAGE_LIMIT } from '#model/knowledge/quota';
import { startScriptedAi } from '#standin/ai/service';
import { pngPicture, recordedSteps, startSignedIn } from '../support/fixture';
import { openKnowledgeBase } from '../support/knowledge-base';

test('a guide is refused by the quota, published while it is edited, and withdrawn', async () => {
  const ai = await startScriptedAi({ KB_PORTAL_BASE_URL: 'https://portal.example' });
  onTestFinished(ai.close);
  const pasted = Buffer.from(await pngPicture().arrayBuffer()).toString('base64');
  const description = `<p><img src="data:image/png;base64,${pasted}"></p>`;
  const { program, page, person, openGuide, storedGuide } = await startSignedIn({
    env: ai.env,
    user: { role: 'admin' },
    guides: [{ title: 'Invoices', description, steps: recordedSteps(2) }],
  });
  const kb = await openKnowledgeBase(page, person);
  onTestFinished(kb.close);
  const press = (name: string) =>
    program.click(page.getByRole('button', { name, exact: true }).last());
  await kb.merge([], { storageLimit: DEFAULT_STORAGE_LIMIT, storageUsed: DEFAULT_STORAGE_LIMIT });

  await openGuide('Invoices');
  await press('Publish');
  await program.click(page.getByRole('menuitem', { name: 'Knowledge Base' }));
  await program.click(page.getByRole('textbox', { name: 'Nueva categoría principal' }));
  await program.type('Billing\n');
  await page.getByLabel('Subcategoría (Opcional)').waitFor();
  await press('Publish');
  await page.getByRole('heading', { name: 'Storage Limit Exceeded' }).waitFor();
  await press('OK');
  const categoryId = await page.getByLabel('Categoría', { exact: true }).inputValue();
  expect(categoryId).not.toBe('');

  await kb.merge([], { storageUsed: 0 });
  ai.script('slow', { action: 'generateEmbedding', times: 1 });
  await press('Publish');
  await expect.poll(() => ai.requests).toHaveLength(2);
  await press('Close');
  await program.click(page.getByRole('heading', { name: 'Invoices' }));
  await program.press('End');
  await program.type(' 2027\n');
  ai.release();
  await press('View');
  const link = `https://portal.example/guide.html?tenantId=${person.uid}&guideId=guide_1`;
  await expect.poll(() => program.opened()).toEqual([link]);
  expect(await storedGuide('guide_1')).toMatchObject({
    title: 'Invoices 2027',
    isPublishedToKB: true,
    publishedCategoryId: categoryId,
  });

  const html = (await kb.entry('guide_1'))?.htmlContent ?? '';
  const sources = [...html.matchAll(/<img src="([^"]+)"/g)].map(([, url]) => fetch(url ?? ''));
  const types = (await Promise.all(sources)).map(({ headers }) => headers.get('content-type'));
  expect(types).toEqual(['image/jpeg', 'image/jpeg', 'image/jpeg']);
  await kb.merge(['guides', 'guide_1'], { helpfulVotes: 3, totalVotes: 5 });
  await page.getByText('3/5').waitFor();

  await press('Remove from KB');
  await press('Yes, remove');
  await page.getByText('Guide successfully removed').waitFor();
  expect(await kb.entry('guide_1')).toBeUndefined();
  expect(await storedGuide('guide_1')).toMatchObject({ isPublishedToKB: false });
});
