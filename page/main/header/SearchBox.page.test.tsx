/*
 * Runs the search box in a real browser against 200 guides in the hub and checks the keyboard, the
 * dropdown and the focus. Opening a guide is replaced by a spy, so the tests read from its calls
 * which guide was chosen. The hub and the query outlive a single test, so both are set anew before
 * each one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { listItemOf } from '#model/guide/library/list-item';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { handleViewGuide } from '#page/guides/open-guide';
import { changeHub } from '#page/hub/store';
import { GuideList } from '#page/library/GuideList';
import { setSearchQuery } from '#page/library/search-query';
import '#page/ui/theme.css';
import { SearchBox } from './SearchBox';

// Keeps the module's exports but wraps them as spies. The setup below then gives handleViewGuide
// an empty result, so that no guide really opens.
vi.mock('#page/guides/open-guide', { spy: true });

const box = page.getByRole('combobox');
/**
 * Each id equals the guide's index, and each title matches 'inv', so an expected id is also the
 * position in the results.
 */
const guides = Array.from({ length: 200 }, (_, index) =>
  listItemOf(sampleGuide({ id: `${index}`, title: `Invoice ${index}` })),
);

beforeEach(() => {
  vi.mocked(handleViewGuide).mockReset().mockResolvedValue();
  changeHub({ guides });
  setSearchQuery('');
});

// Without a highlight, Enter opens nothing, Down starts at 0 and Up at 199. From 199, Down wraps
// to 0. In the last case the typed letter changes the query, which clears the highlight before
// Enter.
test.each([
  ['{Enter}', []],
  ['{ArrowDown}{Enter}', ['0']],
  ['{ArrowUp}{Enter}', ['199']],
  ['{ArrowUp}{ArrowDown}{Enter}', ['0']],
  ['{ArrowDown}{ArrowUp}{ArrowUp}{Enter}', ['198']],
  ['{ArrowDown}o{Enter}', []],
])('without a dropdown, %s opens %j', async (keys, ids) => {
  await render(<SearchBox hasDropdown={false} />);
  await box.fill('inv');
  await userEvent.keyboard(keys);
  expect(vi.mocked(handleViewGuide).mock.calls.map(([{ id }]) => id)).toEqual(ids);
  expect(page.getByRole('listbox').query()).toBeNull();
});

test('the dropdown closes when Tab leaves the box', async () => {
  await render(<SearchBox hasDropdown />);
  await box.fill('inv');
  await expect.element(page.getByRole('listbox')).toBeVisible();
  await userEvent.tab();
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
});

// Row 199 is not among the rows rendered at first, so finding it proves that the list has scrolled
// and rendered anew.
test('the dropdown scrolls to the highlight; Escape empties the box, then leaves it', async () => {
  await render(<SearchBox hasDropdown />);
  await box.fill('inv');
  await userEvent.keyboard('{ArrowUp}');
  const highlighted = page.getByRole('option', { selected: true });
  await expect.element(highlighted).toHaveTextContent('Invoice 199');
  // The list renders 14 rows at a time, whatever the number of matches.
  expect(page.getByRole('option').all().length).toBeLessThan(20);

  // A lone space is not an empty query, so the dropdown stays open and reports that nothing
  // matches.
  await box.fill(' ');
  await expect.element(page.getByText('No results found')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(box).toHaveValue('');
  await expect.element(box).toHaveFocus();
  // The box is already empty now, so this press removes the focus.
  await userEvent.keyboard('{Escape}');
  await expect.element(box).not.toHaveFocus();
});

test('clearing a search without results returns the focus to the box', async () => {
  await render(
    <>
      <SearchBox hasDropdown={false} />
      <GuideList label="All guides" isFirstFrame={false} />
    </>,
  );
  // None of the titles contains this word, so the list has to be empty until the search is
  // cleared.
  await box.fill('receipt');
  await page.getByRole('button', { name: 'clear the field' }).click();
  await expect.element(page.getByText('Invoice 0')).toBeVisible();
  await expect.element(box).toHaveValue('');
  await expect.element(box).toHaveFocus();
});
