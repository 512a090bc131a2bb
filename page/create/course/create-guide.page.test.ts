import { expect, test, vi } from 'vitest';
import { isIdle } from '#page/guides/idle';
import {
  createFolder,
  deleteFolderAndReassignGuides,
  getFoldersForUser,
  getGuidesForUser,
} from '#page/guides/store';
import { setLibraryActiveFilter } from '#page/hub/new-guide-defaults';
import { changeHub } from '#page/hub/store';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { createGuide } from './create-guide';

test('a guide goes into the folder that was open at its start, unless that is deleted while the guide is made', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  vi.stubGlobal('desktopApi', { isRecording: async () => false });
  pretendSignIn('anna');
  changeHub({ isFullyAuthenticated: true });
  await createFolder('Sales', 'anna');
  const id = (await getFoldersForUser('anna'))[0]?.id ?? '';
  const create = (title: string, work: () => Promise<void>) => {
    setLibraryActiveFilter({ type: 'folder', id });
    const run = async () => {
      await work();
      return { title, steps: [] };
    };
    return createGuide({ title, run, inActiveFolder: true, withoutCard: true });
  };
  const folderOf = async (title: string) =>
    (await getGuidesForUser('anna')).find((guide) => guide.title === title)?.folderId;

  await create('Filed', async () => undefined);
  expect(await folderOf('Filed')).toBe(id);
  await create('Late', () => deleteFolderAndReassignGuides(id));
  expect(await folderOf('Late')).toBe(null);
});

test.each([
  ['<input type="search">', false],
  ['<textarea></textarea>', false],
  ['<div contenteditable><p>Text</p></div>', false],
  ['<input type="checkbox">', true],
  ['<input readonly>', true],
  ['<select><option>One</option></select>', true],
  ['<button>Export</button>', true],
])('whether a user with the focus in %s is idle: %s', async (markup, idle) => {
  vi.stubGlobal('desktopApi', { isRecording: async () => false });
  pretendSignIn('anna');
  changeHub({ isFullyAuthenticated: true, view: 'library' });
  document.body.innerHTML = markup;
  const field = document.body.firstElementChild;
  if (field instanceof HTMLElement) field.focus();
  expect(document.activeElement).toBe(field);
  expect(await isIdle('anna')).toBe(idle);
});
