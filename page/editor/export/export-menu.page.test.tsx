/*
 * Drives the export menu in a real browser page, from clicks to the options that reach the
 * dispatcher. The dispatcher is mocked and the desktop interface is a stub, so no export runs and
 * no folder chooser opens. openMenu prepares an editor with one own and one shared template;
 * exportPdf then performs an export and returns the options it passed on.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { Guide } from '#model/guide/guide';
import { handleExport } from '#page/export/dispatch';
import { sampleTemplate } from '#page/export/testing/sample-template';
import { changeOpenGuide } from '#page/guides/open-guide';
import { updateSession } from '#page/session/session';
import { renderEditor, stepNamed } from '../testing/render-editor';

// Vitest hoists this call above the imports, so the code under test receives the mock too.
vi.mock('#page/export/dispatch', () => ({ handleExport: vi.fn() }));

const desktopApi = {
  selectExportDirectory: vi.fn<() => Promise<string | null>>(),
  setDefaultExportDirectory: vi.fn<(directory: string | null) => void>(),
};
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const option = (name: string) => page.getByRole('menuitemcheckbox', { name });
const menu = page.getByRole('group', { name: 'Export', exact: true });

beforeEach(() => {
  vi.resetAllMocks();
  localStorage.clear();
  // The reset above removes the resolved value, so it is set again here. Null is what a cancelled
  // chooser returns.
  desktopApi.selectExportDirectory.mockResolvedValue(null);
});

async function openMenu(guide: Partial<Guide> = { language: 'en-GB' }) {
  await page.viewport(1111, 889);
  await renderEditor(guide);
  // Stubbed after the editor has rendered, because opening it sends the folder to the desktop
  // process, and that call would upset the exact call count in the folder test.
  vi.stubGlobal('desktopApi', desktopApi);
  updateSession({ templates: [sampleTemplate('Own')], sharedTemplates: [sampleTemplate('Team')] });
  await button('Export').click();
}

/** Exports a PDF, and opens the menu again. Returns the options that the dispatcher got. */
async function exportPdf() {
  // Without this, the poll below could be satisfied by the call of an earlier export.
  vi.mocked(handleExport).mockClear();
  await menu.getByRole('button', { name: 'PDF' }).click();
  await expect.poll(() => vi.mocked(handleExport).mock.lastCall?.[0]).toBe('pdf');
  await button('Export').click();
  return vi.mocked(handleExport).mock.lastCall?.[1];
}

test('the folder is asked for until one is chosen, and reaches the desktop process first', async () => {
  const { selectExportDirectory: select, setDefaultExportDirectory: send } = desktopApi;
  await openMenu();
  await exportPdf();
  // The first export met a cancelled chooser and still went through; now the chooser returns a
  // folder, and the second export stores it.
  select.mockResolvedValue('/home/anna/Manuals');
  await exportPdf();
  expect(send).toHaveBeenCalledExactlyOnceWith('/home/anna/Manuals');
  // exportPdf cleared the dispatcher's calls, so the order is checked against the second export
  // alone.
  expect(send).toHaveBeenCalledBefore(vi.mocked(handleExport));
  await expect.element(button('Manuals')).toBeVisible();
  await exportPdf();

  await page.getByRole('switch', { name: 'Default directory' }).click();
  expect(send).toHaveBeenLastCalledWith(null);
  await exportPdf();
  // The two calls belong to the first two exports. The third already had a folder, and the fourth
  // ran with the switch off.
  expect(select).toHaveBeenCalledTimes(2);
  expect(localStorage.getItem('veldo_default_export_directory')).toBe('/home/anna/Manuals');
});

test('the template is absent, an id or null', async () => {
  await openMenu();
  // toEqual ignores properties that are undefined, so this passes whether exportTemplateId is
  // missing or undefined.
  expect(await exportPdf()).toEqual({ autoOpen: true, exportLanguage: 'en-GB' });
  await button(/^Default Active/).click();
  await option('Team').click();
  expect((await exportPdf())?.exportTemplateId).toBe('Team');
  // The button's name is now exactly 'Team': the Active tag disappears from it once a template is
  // chosen explicitly.
  await button('Team').click();
  await option('Default').click();
  expect((await exportPdf())?.exportTemplateId).toBeNull();
  await button('Reset').click();
  expect((await exportPdf())?.exportTemplateId).toBeUndefined();
});

test('the language follows the guide, and is a bare "es" for a guide without one', async () => {
  await openMenu({});
  expect((await exportPdf())?.exportLanguage).toBe('es');
  // Changed while the menu is open, to show that the export language follows the guide without a
  // choice in the menu.
  changeOpenGuide((guide) => ({ ...guide, language: 'de-DE' }));
  await button('Deutsch').last().click();
  await option('Italiano').click();
  expect((await exportPdf())?.exportLanguage).toBe('it-IT');
  await button('Reset').click();
  expect((await exportPdf())?.exportLanguage).toBe('de-DE');
});

test('pinning keeps the menu open, and unpinning forgets the format', async () => {
  await openMenu();
  await button('Pin').last().click();
  expect(localStorage.getItem('stepGuide_pinned_export_format')).toBe('veld');
  await button('Unpin').click();
  // Null rather than an empty string, because setExportChoice removes the entry for an empty
  // value.
  expect(localStorage.getItem('stepGuide_pinned_export_format')).toBeNull();
  expect(handleExport).not.toHaveBeenCalled();
});

test('the preview decodes a text before it cuts it, and returns to the open list', async () => {
  // The markup is 507 characters long but decodes to 100 ampersands, exactly the limit for a
  // step's text. Step A must therefore appear whole, while the extra x in step B makes it 101 and
  // brings the ellipsis.
  const exact = `<p>${'&amp;'.repeat(100)}</p>`;
  const steps = [
    stepNamed('A', { description: exact }),
    stepNamed('B', { description: `${exact}x` }),
  ];
  // The third step makes the page count 2, since the preview puts two steps on a page.
  await openMenu({ steps: [...steps, stepNamed('C')] });
  await button(/^Default Active/).click();
  await button('View preview').click();
  const preview = page.getByRole('dialog', { name: 'Document Preview' });
  for (const text of ['&'.repeat(100), `${'&'.repeat(100)}...`, 'Page 1 of 2']) {
    await expect.element(preview.getByText(text, { exact: true })).toBeVisible();
  }
  await userEvent.keyboard('{Escape}');
  // Escape closed only the preview, and 'Own' is checked because previewing a template also
  // chooses it.
  await expect.element(option('Own')).toBeChecked();
});
