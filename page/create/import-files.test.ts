import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';

vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('#page/guides/store', () => import('#page/guides/testing/memory-store'));
vi.mock('#page/outside/cloud/logs/logs');

import type { Guide } from '#model/guide/guide';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { disk, emptyDisk } from '#page/guides/testing/memory-store';
import { openDialog } from '#page/hub/dialogs';
import { noGuide } from '#page/hub/guide-state';
import { reportUnsavedSettings } from '#page/hub/settings-screen';
import { changeHub, currentHub, initialHub } from '#page/hub/store';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { closeAllModals, currentModal } from '#page/ui/overlays/modals';
import { answerModal } from '#page/ui/testing/modals';
import { handleImportVeldContent } from './guide-file';
import { handleBulkImportVeldFiles } from './import-files';

const guideJson = JSON.stringify(sampleGuide());
const other = sampleGuide({ id: 'other', title: 'Other', userId: 'anna' });
const good = new File([guideJson], 'good.veld');
const empty = new File([], 'empty.veld');
const backup = new File(
  [['{"guideCount":3}', guideJson, '{"damaged', guideJson].join('\n')],
  'all.veldb',
);

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  changeHub({ ...initialHub, isFullyAuthenticated: true, view: 'library' });
  pretendSignIn('anna');
  emptyDisk();
  closeAllModals();
});

test('a single guide file opens its guide', async () => {
  await handleBulkImportVeldFiles([good]);
  expect(currentHub()).toMatchObject({ view: 'viewer', notifications: [{ status: 'completed' }] });
});

test('a guide that arrives while somebody types in another one waits under the bell', async () => {
  vi.stubGlobal('desktopApi', { isRecording: async () => false });
  vi.stubGlobal('document', { activeElement: null });
  vi.stubGlobal('window', new EventTarget());
  disk.work = async () => {
    disk.work = async () => undefined;
    changeHub({ view: 'viewer', currentGuide: other, editingStepId: 'step' });
  };
  await handleBulkImportVeldFiles([good]);
  expect(currentHub()).toMatchObject({ currentGuide: { id: 'other' }, editingStepId: 'step' });
  changeHub({ editingStepId: undefined });
  await currentHub().notifications[0]?.action?.run();
  expect(currentHub().currentGuide?.title).toBe(sampleGuide().title);
});

test('a file that fails is named, and the others are imported', async () => {
  await handleBulkImportVeldFiles([good, empty, good]);
  expect(currentHub().guides).toHaveLength(2);
  const message = '2 of 3 files imported successfully. Error importing: empty.veld';
  expect(currentHub().notifications[0]).toMatchObject({ status: 'completed', message });
  expect(currentModal()).toMatchObject({ type: 'warning', message });
});

test.each([[[empty]], [[empty, empty]]])(
  'an import in which every file fails is an error',
  async (files) => {
    await handleBulkImportVeldFiles(files);
    expect(currentModal()).toBeUndefined();
    expect(currentHub().notifications).toMatchObject([
      {
        status: 'error',
        title: expect.stringContaining('empty.veld'),
        message: 'File is empty.',
      },
    ]);
    expect(currentHub().topErrors[0]?.message).toContain('File is empty.');
  },
);

test('an import removes the error of the one before', async () => {
  await handleBulkImportVeldFiles([empty]);
  await handleBulkImportVeldFiles([good]);
  expect(currentHub().topErrors).toEqual([]);
});

test('a backup offers the reload, and counts what was skipped', async () => {
  await handleBulkImportVeldFiles([backup]);
  expect(currentHub().guides).toHaveLength(2);
  expect(currentModal()).toMatchObject({
    type: 'warning',
    confirmText: 'Reload Now',
    comesByItself: true,
    message: expect.stringContaining('could not be imported: 1.'),
  });
});

const large = (title: string, guide: Partial<Guide>) =>
  JSON.stringify(sampleGuide({ title, ...guide }));
const manySteps = large('Endless', {
  steps: Array.from({ length: 10_001 }, (_, index) => ({
    id: `${index}`,
    title: '',
    description: '',
  })),
});
const openTags = (count: number) =>
  Array.from({ length: count }, (_, index) => `<b class="${index}">`).join('');
const withDescription = ([title, description]: readonly [string, string]) =>
  large(title, { description });
const tooMuchToParse = (
  [
    ['Deep', '<div></b>'.repeat(501)],
    ['Open', `<p>${openTags(480)}${'<p>x'.repeat(16_000)}`],
    ['Fewer, for longer', `<p>${openTags(50)}${'<p>x'.repeat(100_000)}`],
    ['Closed in a comment', '<div><!-- </div> -->'.repeat(501)],
    [
      'Closed in a cell',
      `<p>${openTags(99)}<table><td>${'</b>'.repeat(99)}</table>${'<p>x'.repeat(9999)}`,
    ],
    ['In a select', `<select>${openTags(480)}</select>${'<p>x'.repeat(999)}`],
  ] as const
).map(withDescription);
const harmless = (
  [
    ['Wide', `${'<p>Line<br>'.repeat(2000)}${'<b><i>Line</b></i>'.repeat(2000)}`],
    ['Never closed', '<p><font color="#333"><font size="3"><span>Line'.repeat(5000)],
    ['Closed by their paragraphs', `<p>${openTags(40)}</p>`.repeat(20)],
  ] as const
).map(withDescription);

test('a guide that is too large for the page is refused, and left out of a backup by name', async () => {
  await handleBulkImportVeldFiles([new File([manySteps], 'one.veld')]);
  expect(currentHub().topErrors[0]?.message).toContain('more than 10,000 steps');
  expect(currentHub().guides).toEqual([]);

  const lines = ['{"guideCount":11}', manySteps, guideJson, ...tooMuchToParse, ...harmless];
  await handleBulkImportVeldFiles([new File([lines.join('\n')], 'all.veldb')]);
  expect(currentHub().guides).toHaveLength(4);
  expect(currentModal()?.message).toContain(
    'too large to import: Endless, Deep, Open, Fewer, for longer, Closed in a comment, Closed in a cell, In a select.',
  );
});

test.each([
  ['a chosen file', () => handleBulkImportVeldFiles([good])],
  ['an opened file', () => handleImportVeldContent(guideJson, 'a.veld')],
])('%s: its guide takes the place of the settings, unless the user stays', async (_what, run) => {
  openDialog('settings', {});
  await run();
  expect(currentHub()).toMatchObject({ view: 'viewer', dialogs: [], guides: [{}] });

  changeHub({ ...noGuide, view: 'library' });
  openDialog('settings', {});
  onTestFinished(reportUnsavedSettings(() => true));
  const second = run();
  expect(await answerModal('cancel')).toMatchObject({ title: 'Unsaved changes' });
  await second;
  expect(currentHub()).toMatchObject({
    view: 'library',
    dialogs: [{ name: 'settings' }],
    guides: [{}, {}],
  });
});

test('"Reload Now" leaves the settings for the whole library, freshly read', async () => {
  openDialog('settings', {});
  await handleBulkImportVeldFiles([backup]);
  changeHub({ guides: [], libraryActiveFilter: { type: 'trash', id: null } });
  currentModal()?.onConfirm?.();
  await expect.poll(currentHub).toMatchObject({
    view: 'library',
    dialogs: [],
    guides: [{}, {}],
    libraryActiveFilter: { type: 'all' },
  });
});

test('"Reload Now" asks before it leaves settings that are not saved', async () => {
  openDialog('settings', {});
  onTestFinished(reportUnsavedSettings(() => true));
  await handleBulkImportVeldFiles([backup]);
  await answerModal('confirm');
  expect(await answerModal('cancel')).toMatchObject({ title: 'Unsaved changes' });
  expect(currentHub().dialogs).toMatchObject([{ name: 'settings' }]);
});
