/*
 * Runs the whole library in a real browser, over the real store, hub and session, with only the
 * record panel replaced. Each test stores its guides, loads them into the hub and draws the page,
 * then works it through clicks and keys. Results are read from the screen, the hub or the store.
 * Checks that poll are for changes that arrive later, and plain ones for what must hold at once.
 */
import { flushSync } from 'react-dom';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '#page/ui/theme.css';
import type { Guide } from '#model/guide/guide';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { fetchLibraryData } from '#page/guides/library';
import { changeGuide } from '#page/guides/open-guide';
import { handleDeleteFolderWithConfirm } from '#page/guides/operations/folders';
import {
  addOrUpdateGuide,
  deleteAllDataForUser,
  getGuideById,
  restoreFolder,
} from '#page/guides/store';
import { allGuidesFilter } from '#page/hub/state';
import { changeHub, currentHub, initialHub } from '#page/hub/store';
import { updateSession } from '#page/session/session';
import { pretendSignIn, testAccount } from '#page/session/testing/sign-in';
import { resetUserState } from '#page/session/user-store';
import { answerModal } from '#page/ui/testing/modals';
import { setLanguage } from '#page/ui/text/translation';
import { Library } from './Library';
import { setScrollToGuideId, showFilter } from './state';

// Vitest moves this above the imports, so the library gets the panel that draws nothing.
vi.mock('#page/recorder/RecordPanel', () => ({ RecordPanel: () => null }));

// Store, hub and session outlive a test, so each one starts by clearing them. The viewport is set
// again because one test shrinks it.
beforeEach(async () => {
  await page.viewport(1200, 800);
  await deleteAllDataForUser('anna');
  setLanguage('en');
  resetUserState();
  changeHub({ ...initialHub, isFullyAuthenticated: true });
  pretendSignIn('anna');
});

/**
 * The guides are stored and fetched before the render, so the first frame already has them. Called
 * with no guides, it shows an empty library.
 */
async function showLibrary(...guides: readonly Partial<Guide>[]) {
  await Promise.all(guides.map((guide) => addOrUpdateGuide(sampleGuide(guide))));
  await fetchLibraryData('anna');
  await render(
    <div className="flex h-screen flex-col">
      <Library />
    </div>,
  );
}

const button = (name: string | RegExp) => page.getByRole('button', { name });

test('no scroll bar flashes while a short list appears', async () => {
  await showLibrary();
  const area = page.getByRole('main').element() as HTMLElement;
  // Hiding it for a moment starts its animations again.
  area.style.display = 'none';
  // Asking for the visibility makes the browser apply the style now. Otherwise hiding and showing
  // could merge into one change, and no animation would restart.
  expect(area.checkVisibility()).toBe(false);
  area.style.display = '';
  const animations = document.getAnimations();
  // Without a running animation the measurement below would prove nothing.
  expect(animations).not.toEqual([]);
  // Paused right after their start, where content that is moved down would still overflow the
  // area.
  for (const animation of animations) animation.pause();
  expect(area.scrollHeight).toBe(area.clientHeight);
});

test('in the trash, guides selected under another filter are not deleted with the selection', async () => {
  await showLibrary({ id: 'kept' }, { id: 'trashed', deletedAt: '2026-01-02' });
  await button('Seleccionar').click();
  // Anchored at the start, so that it cannot match the button "Empty trash".
  await button(/^Trash/).click();
  await expect.element(button('Empty trash')).toBeVisible();
  await button('Seleccionar').click();
  // The count is 1, not 2: the selection made under the first filter is not included.
  await button('Actions (1)').click();
  await page.getByRole('menuitem', { name: 'Delete permanently' }).click();
  expect((await answerModal('confirm')).message).toContain('delete this guide');
  // The deletion goes on after the modal is answered, so the hub is polled.
  await expect.poll(() => currentHub().guides.map(({ id }) => id)).toEqual(['kept']);
});

test('in the smallest window at the largest zoom, the toolbar with a selection has one row', async () => {
  await page.viewport(855, 684);
  await showLibrary({ id: 'a' });
  await button('Seleccionar').click();
  await expect.element(button('Actions (1)')).toBeVisible();
  // Buttons of different heights in one row share a middle, though not a top edge.
  const middleOf = (name: string) => {
    const { top, bottom } = button(name).element().getBoundingClientRect();
    return (top + bottom) / 2;
  };
  // With 0 digits, the two may differ by less than half a pixel.
  expect(middleOf('Unpin Toolbar')).toBeCloseTo(middleOf('Ocultar barra lateral'), 0);
});

test('the first selected guide moves nothing in the toolbar', async () => {
  await showLibrary({ id: 'a' });
  const places = () =>
    [page.getByRole('heading', { name: 'All guides' }), button('Filter by...')].map(
      (one) => one.element().getBoundingClientRect().x,
    );
  // A font that loads between the two measurements would change the text widths and move things by
  // itself.
  await document.fonts.ready;
  const before = places();
  await button('Seleccionar').click();
  await expect.element(button('Actions (1)')).toBeVisible();
  expect(places()).toEqual(before);
});

test("a card's tags stand in one line, which scrolls to the last", async () => {
  const tags = Array.from({ length: 12 }, (_, index) => `Long tag ${index}`);
  await showLibrary({ id: 'a', tags });
  updateSession({ userDocument: testAccount('anna', { libraryViewMode: 'card' }) });
  const line = page.getByTitle('Edit tags');
  const boxOf = (tag: string) => line.getByText(tag).element().getBoundingClientRect();
  // The switch to cards redraws the list, so this waits for the tags before one is scrolled.
  await expect.element(line.getByText('Long tag 11')).toBeInTheDocument();
  line.getByText('Long tag 11').element().scrollIntoView({ inline: 'end' });
  const card = page.getByRole('listitem').filter({ has: line }).element().getBoundingClientRect();
  // The last tag now ends inside the card. Its top equals that of the first, so nothing has
  // wrapped, and the first has moved out past the card's left edge.
  expect(boxOf('Long tag 11').right).toBeLessThan(card.right);
  expect(boxOf('Long tag 11').top).toBe(boxOf('Long tag 0').top);
  expect(boxOf('Long tag 0').right).toBeLessThan(card.left);
});

test('the tag box saves on Enter and on blur, but not on Escape', async () => {
  await showLibrary({ id: 'a', tags: ['one'] });
  // Opens the box and puts the caret behind the existing tags, so that the keys are appended.
  const typeTags = async (keys: string) => {
    await page.getByTitle('Edit tags').click();
    await userEvent.keyboard(`{End}${keys}`);
  };
  const storedTags = async () => (await getGuideById('a'))?.tags;
  await typeTags(', lost{Escape}');
  expect(await storedTags()).toEqual(['one']);
  // The box then holds "one, two ,,". Spaces are trimmed and empty entries dropped, which leaves
  // "one" and "two".
  await typeTags(', two ,,{Enter}');
  await expect.element(page.getByText('two')).toBeVisible();
  await typeTags(', three{Tab}');
  await expect.poll(storedTags).toEqual(['one', 'two', 'three']);
  // Neither the clicks nor the Enter key in the tag box have opened the guide.
  expect(currentHub().view).toBe('library');

  // The box is opened and left without typing. Leaving it must not write back the old tags over a
  // change made in the meantime.
  await page.getByTitle('Edit tags').click();
  await changeGuide('a', (guide) => ({ ...guide, tags: ['written meanwhile'] }));
  await userEvent.tab();
  await expect.element(page.getByText('written meanwhile')).toBeVisible();
  expect(await storedTags()).toEqual(['written meanwhile']);
});

test('a guide beyond the first page is drawn and scrolled to', async () => {
  const ids = Array.from({ length: 150 }, (_, index) => `guide_${1000 + index}`);
  await showLibrary(...ids.map((id) => ({ id, title: id })));
  // Of 150 guides, only the first 100 are drawn, so the target below has to be added before it can
  // be scrolled to.
  expect(document.querySelectorAll('li')).toHaveLength(100);
  setScrollToGuideId('guide_1120');
  await expect.element(page.getByText('guide_1120')).toBeInViewport();
});

test('returning from the Drive copies shows the guides at once', async () => {
  await showLibrary({ title: 'Print a page' });
  const guide = page.getByText('Print a page');
  await expect.element(guide).toBeVisible();
  // `flushSync` commits the change before it returns, and `query()` does not wait. So the lines
  // below see the very first result, not one that comes a moment later.
  flushSync(() => showFilter({ type: 'cloud', id: null }));
  expect(guide.query()).toBeNull();
  flushSync(() => showFilter(allGuidesFilter));
  expect(guide.query()).not.toBeNull();
});

test('deleting the active folder returns to all guides', async () => {
  await restoreFolder({ id: 'work', name: 'Work', userId: 'anna', createdAt: '' });
  await showLibrary({ folderId: 'work' });
  await button(/^Work/).click();
  // Both run together because the deletion waits for the modal's answer. Awaiting it alone would
  // never end.
  await Promise.all([handleDeleteFolderWithConfirm('work', 'Work'), answerModal('confirm')]);
  await expect.element(page.getByRole('heading', { name: 'All guides' })).toBeVisible();
});

test('a guide whose date cannot be read is listed, with the steps of the guide it embeds', async () => {
  const step = { title: '', description: '' };
  const embedding = {
    ...step,
    id: 'two',
    stepType: 'embedded_guide',
    embeddedGuideId: 'inner',
  } as const;
  // The outer guide has one step of its own and embeds a guide of two: 1 + 2 = 3. Counting the
  // embedding step as well would give 4, and ignoring the inner guide's steps 2.
  await showLibrary(
    { id: 'outer', createdAt: '', steps: [{ ...step, id: 'one' }, embedding] },
    {
      id: 'inner',
      steps: [
        { ...step, id: 'one' },
        { ...step, id: 'two' },
      ],
    },
  );
  await expect.element(page.getByText('3 steps')).toBeVisible();
});
