import { beforeEach, expect, test, vi } from 'vitest';

vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('#page/guides/store', () => import('#page/guides/testing/memory-store'));
vi.mock('#page/outside/cloud/logs/logs');
vi.mock('#page/outside/cloud/accounts/user-documents', () => ({
  getSettings: async () => undefined,
}));

import { sampleGuide } from '#model/guide/testing/sample-guide';
import { disk, emptyDisk, onDisk } from '#page/guides/testing/memory-store';
import { changeHub, currentHub, initialHub } from '#page/hub/store';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { currentModal } from '#page/ui/overlays/modals';
import { handleCreateBlankGuide } from './blank-guide';
import { handleImportVeldContent } from './guide-file';

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  changeHub({
    ...initialHub,
    isFullyAuthenticated: true,
    view: 'library',
    selectedLanguage: 'fr-FR',
  });
  pretendSignIn('anna');
  emptyDisk();
});

test('a blank guide is stored in the folder on show, listed and opened', async () => {
  changeHub({ libraryActiveFilter: { type: 'folder', id: 'finance' } });
  await handleCreateBlankGuide();
  const { view, currentGuide, guides } = currentHub();
  expect(view).toBe('viewer');
  expect(currentGuide).toMatchObject({
    userId: 'anna',
    title: 'Untitled Guide',
    language: 'fr-FR',
    folderId: 'finance',
    steps: [{ title: 'New Step' }],
    history: [{ version: 1, userName: 'anna', action: 'created' }],
  });
  expect(onDisk(currentGuide?.id ?? '')).toBe(currentGuide);
  expect(guides).toHaveLength(1);
});

test('a blank guide that cannot be stored returns to the library with an error', async () => {
  disk.work = () => Promise.reject(new Error('Disk full'));
  await handleCreateBlankGuide();
  expect(currentHub()).toMatchObject({
    view: 'library',
    topErrors: [{ message: 'Error creating the guide: Disk full' }],
  });
});

test.each([
  ['no guide', '{"some":"thing"}', 'File import failed.'],
  ['nothing', '', 'File import failed. File is empty.'],
])('an opened file that holds %s says so', async (_what, content, message) => {
  await handleImportVeldContent(content, 'a.veld');
  expect(currentHub()).toMatchObject({ view: 'library', guides: [] });
  expect(currentHub().topErrors[0]?.message).toContain(message);
  expect(currentHub().notifications).toMatchObject([
    { status: 'error', title: 'Error importing: a.veld' },
  ]);
});

test.each([
  ['a backup', JSON.stringify({ guides: [sampleGuide(), sampleGuide()] }), 'multi-guide backup'],
  ['a full backup', '{"guideCount":1}\n{}', 'multi-guide backup'],
  ['too large', ' '.repeat(52_428_801), 'too large'],
])('an opened file that is %s is refused', async (_what, content, reason) => {
  await handleImportVeldContent(content, 'a.veld');
  expect(currentModal()?.message).toContain(reason);
  expect(currentHub()).toMatchObject({
    guides: [],
    notifications: [{ status: 'error', title: 'Import Failed' }],
  });
});
