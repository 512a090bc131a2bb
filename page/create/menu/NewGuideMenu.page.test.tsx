/*
 * Drives the menu in a browser with one plain entry and one of the import group. The group is
 * opened first, and then its entry is run from the detail panel instead of its row.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setLanguage } from '#page/ui/text/translation';
import type { NewGuideEntry } from './entries';
import { NewGuideMenu } from './NewGuideMenu';

test('the import group expands without closing the menu, and the detail panel runs the active entry', async () => {
  setLanguage('en');
  const [record, importUrl, onClose] = [vi.fn(), vi.fn(), vi.fn()];
  const entries: NewGuideEntry[] = [
    {
      id: 'record',
      icon: null,
      pinIcon: 'add',
      label: 'creator.recordScreen',
      description: 'creator.tooltips.record',
      action: record,
    },
    {
      id: 'import_url',
      group: 'import',
      icon: null,
      pinIcon: 'add',
      label: 'creator.importUrl',
      description: 'creator.tooltips.importUrl',
      action: importUrl,
    },
  ];
  await render(<NewGuideMenu entries={entries} onClose={onClose} />);
  const row = page.getByRole('button', { name: 'Import URL' });
  expect(row.query()).toBeNull();
  await page.getByRole('button', { name: 'Import', exact: true }).click();
  // The click on the row made the group active. Its id matches no entry, so the panel gets no
  // click handler and this click must change nothing.
  await page.getByRole('heading', { name: 'Import', exact: true }).click();
  expect(onClose).not.toHaveBeenCalled();
  await row.hover();
  await page.getByRole('heading', { name: 'Import URL' }).click();
  // Hovering made the URL entry active, so the click on the panel ran its action and then
  // `onClose`, once each.
  expect([record, importUrl, onClose].map(({ mock }) => mock.calls.length)).toEqual([0, 1, 1]);
});
