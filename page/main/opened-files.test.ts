/*
 * Checks that a file opened through the OS is imported when the library shows, and only for the
 * user it belongs to. The importer is registered once for all tests. They play the OS by calling
 * the callback it registered, move through sessions and views, and compare the file names that
 * reach the mocked import.
 */
import { beforeEach, expect, test, vi } from 'vitest';

vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
const outside = vi.hoisted(() => ({
  // A placeholder until `importOpenedFiles` registers its callback, which takes its place.
  openFile: (_path: string): void => undefined,
  handleImportVeldContent: vi.fn(),
}));
vi.mock('#page/create/guide-file', () => outside);
vi.mock('#page/outside/desktop', () => ({
  desktop: {
    onOpenFile: (callback: typeof outside.openFile) => (outside.openFile = callback),
    readFileContent: async (path: string) => `content of ${path}`,
  },
}));

import { changeHub, currentHub } from '#page/hub/store';
import { beginSession } from '#page/session/session';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { importOpenedFiles } from './opened-files';

importOpenedFiles();
const imported = () => outside.handleImportVeldContent.mock.calls.map(([, fileName]) => fileName);

beforeEach(() => {
  // Leaves the library first, so that nothing is imported during the reset.
  changeHub({ view: 'auth' });
  beginSession(null);
  outside.handleImportVeldContent.mockClear();
});

test('a file opened while signed out waits for the next user', async () => {
  outside.openFile('/home/ann/early.veld');
  pretendSignIn('ann');
  changeHub({ view: 'library' });
  await expect.poll(imported).toEqual(['early.veld']);
});

test('a file that waits for one user is not imported for the next', async () => {
  pretendSignIn('ann');
  changeHub({ view: 'viewer' });
  outside.openFile('/home/ann/secret.veld');
  // The viewer has kept the file waiting until now. If the end of the session did not drop it,
  // ben's library would import it.
  beginSession(null);
  pretendSignIn('ben');
  changeHub({ view: 'library' });
  outside.openFile('/home/ben/own.veld');
  await expect.poll(imported).toEqual(['own.veld']);
});

test('the hub knows that an import is under way until it has ended', async () => {
  const isImporting = () => currentHub().isImportingOpenedFile;
  let end = (): void => undefined;
  // Keeps the import running until `end` is called, so the flag can be seen while it is set.
  outside.handleImportVeldContent.mockReturnValueOnce(
    new Promise<void>((resolve) => (end = resolve)),
  );
  pretendSignIn('ann');
  changeHub({ view: 'library' });
  outside.openFile('/home/ann/a.veld');
  await expect.poll(imported).toEqual(['a.veld']);
  expect(isImporting()).toBe(true);
  end();
  await expect.poll(isImporting).toBe(false);
});
