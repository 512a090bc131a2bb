/*
 * Runs the operations on guides, the trash and videos against a store in memory, and checks the
 * outcome in the hub, in the stored guides, or in both. The tests share one hub and one disk,
 * which are set up afresh before every test. A test that opens a guide does so through
 * `handleViewGuide`, since the editor's operations work on the guide held in the hub. Where an
 * operation asks a question, the test starts it together with `answerModal`, because the operation
 * does not finish before the answer.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';

// Hoisted above the imports, so that modules which read the language while they load find English.
// The expected titles and error texts below depend on it.
vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('../store', () => import('../testing/memory-store'));
vi.mock('#page/outside/cloud/logs/logs');

import { sampleGuide, samplePicture } from '#model/guide/testing/sample-guide';
import { changeHub, currentHub, initialHub } from '#page/hub/store';
import { startTestJob } from '#page/hub/testing/jobs';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { answerModal } from '#page/ui/testing/modals';
import { fetchLibraryData } from '../library';
import { changeOpenGuide, handleViewGuide } from '../open-guide';
import { disk, emptyDisk, onDisk } from '../testing/memory-store';
import {
  handleBulkMoveGuides,
  handleDeleteTagWithConfirm,
  handleDuplicateAndOpenGuide,
  handleDuplicateGuide,
  handleRenameGuide,
  handleToggleFavorite,
  handleToggleTag,
  handleUpdateTags,
} from './guide';
import { handleDeleteGuideFromEditor, handleEmptyTrash, handleRestoreGuides } from './trash';
import { handleDeleteVideo, handleRenameVideo, handleReorderVideos, replaceVideo } from './videos';

const modifiedAt = '2026-02-01T10:00:00.000Z';
const video = (name: string) => new File([name], name);
/**
 * The gaps are deliberate: `a` has three videos but one name, so an operation must keep positions
 * apart without a full list of names. `b` spells its tag in lower case, and `old` lies in the
 * trash.
 */
const guides = [
  sampleGuide({
    id: 'a',
    title: 'Onboarding',
    modifiedAt,
    tags: ['Excel'],
    folderId: 'work',
    driveFileId: 'file',
    isPublishedToKB: true,
    views: 7,
    videoFiles: [video('0'), video('1'), video('2')],
    videoNames: ['zero'],
    videoAuthors: ['Ann', 'Bob', 'Cem'],
  }),
  sampleGuide({ id: 'b', tags: ['excel'] }),
  sampleGuide({ id: 'old', tags: ['SAP', 'Excel'], deletedAt: modifiedAt }),
] as const;

beforeEach(async () => {
  // `attempt` logs the failures it catches, and several tests below cause one on purpose.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The reset comes first, and the disk is filled before the fetch, which puts the stored guides
  // into the hub's list.
  changeHub({ ...initialHub, isFullyAuthenticated: true });
  pretendSignIn('anna');
  emptyDisk(...guides);
  await fetchLibraryData('anna');
});

const listed = (id: string) => currentHub().guides.find((guide) => guide.id === id);
const errors = () => currentHub().topErrors.map(({ message }) => message);

/**
 * Makes the nth piece of disk work fail, and no other: the counter runs on below zero. With 2, the
 * first call leaves 1, the second reaches 0 and throws, and the third leaves -1 and passes.
 */
function failDiskAt(nth: number) {
  disk.work = async () => {
    if (--nth === 0) throw new Error('Disk full');
  };
}

test('a copy keeps folder, tags and videos, but claims no history, Drive copy or publication', async () => {
  const copy = onDisk((await handleDuplicateGuide('a')) ?? '');
  expect(copy).toMatchObject({
    title: 'Copy of Onboarding',
    folderId: 'work',
    tags: ['Excel'],
    history: [{ version: 1, action: 'created' }],
  });
  expect(copy?.videoFiles).toHaveLength(3);
  // The source has a value for all three, so their absence shows that copying drops them.
  for (const field of ['driveFileId', 'isPublishedToKB', 'views'])
    expect(copy).not.toHaveProperty(field);
});

test.each(['closed', 'open'])(
  'a copy of a %s guide has the blur that was on its way when it was asked for',
  async (state) => {
    const copies = () => currentHub().guides.filter(({ title }) => title.startsWith('Copy'));
    if (state === 'open') await handleViewGuide({ id: 'a' });
    const blurring = startTestJob('Blur', { hidesInGuide: 'a' });
    const copying =
      state === 'open' ? handleDuplicateAndOpenGuide(guides[0]) : handleDuplicateGuide('a');
    // Gives the copy a full turn of the event loop. One that did not wait for the blur could show
    // up in the list by now.
    await new Promise((resolve) => setTimeout(resolve));
    expect(copies()).toEqual([]);
    // The frames arrive while the job still runs: as an unsaved edit of the open guide, or
    // directly on the disk for the closed one. The copy has them only if its source is read after
    // the wait.
    const renderedFrames = [samplePicture('blurred')];
    if (state === 'open') changeOpenGuide((guide) => ({ ...guide, renderedFrames }));
    else emptyDisk({ ...guides[0], renderedFrames });
    await blurring.finish();
    await copying;
    expect(copies().map(({ id }) => onDisk(id)?.renderedFrames)).toEqual([renderedFrames]);
  },
);

test.each(['closed', 'open'])(
  'overlapping changes of a %s guide all survive, and leave its date',
  async (state) => {
    if (state === 'open') await handleViewGuide({ id: 'a' });
    // Started together without waiting. If each change were computed from the guide as it was at
    // the start, the last write would undo the others. The two toggles turn `['Excel']` into
    // `['one']` in either order.
    await Promise.all([
      handleRenameGuide('a', 'New'),
      handleToggleFavorite('a'),
      handleToggleTag('a', 'one'),
      handleToggleTag('a', 'Excel'),
    ]);
    const expected = { title: 'New', isFavorite: true, tags: ['one'], modifiedAt };
    expect(onDisk('a')).toMatchObject(expected);
    expect(listed('a')).toMatchObject(expected);
  },
);

test('a new tag takes an existing spelling, also from the trash', async () => {
  // `sap` takes the spelling `SAP` from the trashed guide `old`, and then coincides with the third
  // tag, so three tags become two.
  await handleUpdateTags('a', ['sap', 'Word', 'SAP']);
  expect(onDisk('a')?.tags).toEqual(['SAP', 'Word']);
});

test('deleting a tag is exact, and reaches into the trash', async () => {
  await Promise.all([handleDeleteTagWithConfirm('Excel'), answerModal('confirm')]);
  expect(guides.map(({ id }) => listed(id)?.tags)).toEqual([[], ['excel'], ['SAP']]);
});

test('after a bulk move that partly failed, the list shows what was written', async () => {
  // With two ids the list is not redrawn per guide, so `a` can appear in its new folder only
  // through the refresh that follows the failure.
  failDiskAt(2);
  expect(await handleBulkMoveGuides(['a', 'b'], 'home')).toBe(false);
  expect([listed('a')?.folderId, listed('b')?.folderId]).toEqual(['home', undefined]);
  expect(errors()).toEqual(['Could not move the guide. Disk full']);
});

test.each([
  ['a star', () => handleToggleFavorite('a')],
  ['a tag', () => handleUpdateTags('a', [])],
  ["a video's name", () => handleRenameVideo(0, 'Intro')],
])('a failure to save %s is shown, and nothing changes', async (_what, operation) => {
  await handleViewGuide({ id: 'a' });
  failDiskAt(1);
  expect(await operation()).toBe(false);
  expect(errors()).toEqual(['Could not save last changes. Disk full']);
  expect(currentHub().currentGuide).toEqual(guides[0]);
});

test('an error stays through other operations, and goes when its own is tried again', async () => {
  // The failure hits the renaming; the star is saved by later disk work. Errors are keyed by their
  // title, so that success leaves the other title's error alone.
  failDiskAt(1);
  await handleRenameGuide('a', 'New');
  await handleToggleFavorite('a');
  expect(errors()).toEqual(['Could not rename the guide. Disk full']);
  expect(await handleRenameGuide('a', 'New')).toBe(true);
  expect(errors()).toEqual([]);
});

describe('trash', () => {
  test('trashing the open guide saves its edits, and restoring removes only the mark', async () => {
    await handleViewGuide({ id: 'b' });
    changeOpenGuide((guide) => ({ ...guide, title: 'Edited' }));
    await handleDeleteGuideFromEditor({ id: 'b' });
    expect(currentHub()).toMatchObject({ view: 'library', triggerTrashAnimation: true });
    const trashed = onDisk('b');
    expect(trashed).toMatchObject({ title: 'Edited', deletedAt: expect.any(String) });
    await handleRestoreGuides(['b']);
    // `toEqual` treats an undefined field like a missing one, so this compares everything but the
    // mark with the trashed state.
    expect(onDisk('b')).toEqual({ ...trashed, deletedAt: undefined });
  });

  test('a guide stays where its user keeps dictating', async () => {
    await handleViewGuide({ id: 'b' });
    // A running dictation brings up the question. Cancelling it ends the operation before anything
    // is saved or trashed.
    changeHub({ dictation: { discard: vi.fn() } });
    await Promise.all([handleDeleteGuideFromEditor({ id: 'b' }), answerModal('cancel')]);
    expect([currentHub().view, onDisk('b')?.deletedAt]).toEqual(['viewer', undefined]);
  });

  test('when trashing fails, the editor stays', async () => {
    await handleViewGuide({ id: 'b' });
    failDiskAt(1);
    await handleDeleteGuideFromEditor({ id: 'b' });
    expect(currentHub().view).toBe('viewer');
    expect(currentHub().currentGuide?.deletedAt).toBeUndefined();
    expect(errors()).toEqual(['Could not delete the guide. Disk full']);
  });

  test.each([
    ['confirm', 'library', false],
    ['cancel', 'viewer', true],
  ] as const)(
    'deleting an edited guide of the trash for good: %s',
    async (button, view, isKept) => {
      // `old` is in the trash already, so its edits are not saved first, and the question is about
      // deleting it for good.
      await handleViewGuide({ id: 'old' });
      changeOpenGuide((guide) => ({ ...guide, title: 'Edited' }));
      await Promise.all([handleDeleteGuideFromEditor({ id: 'old' }), answerModal(button)]);
      expect([currentHub().view, !!onDisk('old')]).toEqual([view, isKept]);
    },
  );

  test('emptying it names the count, and leaves the other guides', async () => {
    // `answerModal` hands back the question it answered. One guide is in the trash, which selects
    // the singular text.
    const [, question] = await Promise.all([handleEmptyTrash(), answerModal('confirm')]);
    expect(question.message).toContain('1 guide will');
    expect(currentHub().guides.map(({ id }) => id)).toEqual(['a', 'b']);
  });
});

/**
 * A function, because the table below is built before `beforeEach` has filled the disk.
 */
const firstVideo = () => onDisk('a')?.videoFiles?.[0] as File;

// The file names are joined to show the order: moving video 0 to position 2 turns `012` into
// `120`. Its name moves along, and the places before it are filled with empty names.
test.each([
  ['moved', () => handleReorderVideos(0, 2), '120', ['', '', 'zero'], ['Bob', 'Cem', 'Ann']],
  ['deleted', () => handleDeleteVideo(1), '02', ['zero'], ['Ann', 'Cem']],
  ['renamed', () => handleRenameVideo(2, 'two'), '012', ['zero', '', 'two'], ['Ann', 'Bob', 'Cem']],
  [
    'replaced',
    () => replaceVideo('a', firstVideo(), video('x')),
    'x12',
    ['zero'],
    ['Ann', 'Bob', 'Cem'],
  ],
])(
  'metadata stays with its video when one is %s',
  async (_what, operation, files, names, authors) => {
    await handleViewGuide({ id: 'a' });
    await operation();
    const stored = onDisk('a');
    expect(stored?.videoFiles?.map((file) => file instanceof File && file.name).join('')).toBe(
      files,
    );
    // Arrays must match in full here, so an added history entry or a surplus name would fail.
    expect(stored).toMatchObject({ videoNames: names, videoAuthors: authors, history: [] });
    expect(stored?.videoNotes).toBeUndefined();
  },
);

test('the guide forgets the copy of its video in Drive with its last video', async () => {
  emptyDisk(
    sampleGuide({ id: 'a', driveVideoFileId: 'copy', videoFiles: [video('0'), video('1')] }),
  );
  await handleViewGuide({ id: 'a' });
  await handleDeleteVideo(0);
  expect(onDisk('a')?.driveVideoFileId).toBe('copy');
  // Index 0 again: after the first deletion the remaining video has moved there.
  await handleDeleteVideo(0);
  expect(onDisk('a')).not.toHaveProperty('driveVideoFileId');
});
