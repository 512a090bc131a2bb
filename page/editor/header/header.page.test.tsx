import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { changeOpenGuide } from '#page/guides/open-guide';
import { isUnsaved, saveIfChanged } from '#page/guides/saving';
import { getGuideById } from '#page/guides/store';
import { changeHub, currentHub, onHubChange } from '#page/hub/store';
import { renderEditor } from '../testing/render-editor';

const title = page.getByTitle('Edit title');
const box = page.getByRole('textbox', { name: /^(Edit title|Tags|Description)$/ });

test('title: Enter saves once and trims, Escape and blanks change nothing, a new title reaches the open box', async () => {
  await renderEditor({ title: 'Old' });
  const titles: (string | undefined)[] = [];
  const unsubscribe = onHubChange(({ currentGuide }, before) => {
    if (currentGuide !== before.currentGuide) titles.push(currentGuide?.title);
  });
  for (const [text, key] of [
    ['  New ', '{Enter}'],
    ['Lost', '{Escape}'],
  ] as const) {
    await title.click();
    await box.fill(text);
    await userEvent.keyboard(key);
    await expect.element(title).toHaveFocus();
  }
  unsubscribe();
  expect(titles).toEqual(['New']);

  await title.click();
  await box.fill('  ');
  await userEvent.tab();
  await title.click();
  await expect.element(box).toHaveValue('New');
  changeOpenGuide((guide) => ({ ...guide, title: 'From elsewhere' }));
  await expect.element(box).toHaveValue('From elsewhere');
});

test('tags are split at commas and written at once', async () => {
  await renderEditor({ tags: ['one', 'two'] });
  await page.getByTitle('Edit tags').click();
  await expect.element(box).toHaveValue('one, two');
  await box.fill(' one,, , third floor ,one,');
  await userEvent.keyboard('{Enter}');
  await expect
    .poll(async () => (await getGuideById('guide_1'))?.tags)
    .toEqual(['one', 'third floor']);
});

test.for([
  ['Edit title', { title: 'half' }],
  ['Edit tags', { tags: ['half'] }],
] as const)('a save takes what is being typed: %s', async ([opener, expected]) => {
  await renderEditor();
  await page.getByTitle(opener).click();
  await box.fill('half');
  expect(isUnsaved()).toBe(true);
  expect(await saveIfChanged()).toMatchObject(expected);
  expect(isUnsaved()).toBe(false);
});

test('a description with only a picture counts as empty, and its switch keeps what was typed', async () => {
  await renderEditor({ description: '<p> <img src="data:,"></p>' });
  await page.getByRole('button', { name: 'No description yet' }).click();
  await expect.element(box).toHaveFocus();
  await userEvent.keyboard('Typed');
  await page.getByRole('switch').click();
  await expect.element(box).not.toBeInTheDocument();
  await page.getByRole('switch').click();
  await expect.element(box).toHaveTextContent('Typed');
});

test('the options switch the index on and stay open; the history lists the newest first', async () => {
  const entry = { user: 'ann@example.com', timestamp: '2026-01-01T10:00:00Z' };
  await renderEditor({
    history: [
      { ...entry, version: 1, action: 'created', userName: 'Ann' },
      { ...entry, version: 2, action: 'modified' },
    ],
  });
  await page.getByRole('button', { name: 'View guide options' }).click();
  await page.getByText('Include an index').click();
  await page.getByRole('switch', { name: 'Include edit history' }).click();
  expect(currentHub().currentGuide).toMatchObject({
    includeIndex: true,
    includeHistoryInExport: true,
  });
  await userEvent.keyboard('{Escape}');
  await page.getByRole('link', { name: '3. C' }).click();
  expect(location.hash).toBe('');

  await page.getByRole('button', { name: 'Edit History' }).click();
  const lines = page.getByText(/^Version/);
  await expect
    .element(lines.first())
    .toHaveTextContent('Version 2, modified by ann@example.com on');
  await expect.element(lines.last()).toHaveTextContent('Version 1, created by Ann on');
});

test('the guide menu writes a favourite and a move at once, with the unsaved changes', async () => {
  await renderEditor();
  changeHub({
    folders: [{ id: 'f', name: 'Finance', userId: 'anna', createdAt: '', color: '#0a0' }],
  });
  changeOpenGuide((guide) => ({ ...guide, title: 'Unsaved' }));
  const menu = page.getByRole('button', { name: 'More options' }).first();
  await menu.click();
  await page.getByRole('menuitem', { name: 'Add to favorites' }).click();
  await menu.click();
  await expect.element(page.getByRole('menuitem', { name: 'Remove from favorites' })).toBeVisible();
  await page.getByRole('menuitem', { name: 'Move to...' }).click();
  await page.getByRole('menuitem', { name: 'Finance' }).click();
  await expect
    .poll(() => getGuideById('guide_1'))
    .toMatchObject({ title: 'Unsaved', isFavorite: true, folderId: 'f' });
});
