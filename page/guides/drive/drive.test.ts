import { beforeEach, describe, expect, test, vi } from 'vitest';

vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('../store', () => import('../testing/memory-store'));
vi.mock('#page/session/settings', () => ({}));
vi.mock('#page/outside/cloud/logs/logs');
vi.mock('#page/outside/cloud/live-documents');
vi.mock('#page/outside/cloud/knowledge/entries');
vi.mock('#page/outside/drive/files', { spy: true });
vi.mock('#page/session/drive-account', { spy: true });

import type { Guide } from '#model/guide/guide';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { openDialog } from '#page/hub/dialogs';
import { changeHub, currentHub, initialHub } from '#page/hub/store';
import { getKBGuideById } from '#page/outside/cloud/knowledge/entries';
import { subscribeToPublishedGuide } from '#page/outside/cloud/live-documents';
import * as files from '#page/outside/drive/files';
import { getGoogleAccessToken, useDriveAccount } from '#page/session/drive-account';
import { currentSession, updateSession } from '#page/session/session';
import { startTestJob } from '#page/hub/testing/jobs';
import { pretendSignIn, testAccount } from '#page/session/testing/sign-in';
import { closeAllModals, currentModal } from '#page/ui/overlays/modals';
import { answerModal } from '#page/ui/testing/modals';
import { fetchLibraryData, handleBackToLibrary } from '../library';
import { handleEditGuideDescriptionStart } from '../edit-boxes';
import { changeOpenGuide, handleViewGuide } from '../open-guide';
import { watchPublication } from '../publication';
import { changeStoredGuide, disk, emptyDisk, onDisk } from '../testing/memory-store';
import { handleRenameGuide } from '../operations/guide';
import { handleDeleteVideo } from '../operations/videos';
import {
  handleDownloadGuideFromCloud,
  handleDownloadGuideFromEditor,
  handleImportCloudGuide,
} from './download';
import { fetchDriveFiles, handleDeleteDriveFile } from './list';
import { handleContinueCloudLoadInBackground, handleViewCloudGuide, usePreview } from './preview';
import { handleSyncGuideToCloud } from './sync';

const file = { id: 'file', name: 'a.json', modifiedTime: '2026-03-01T10:00:00.000Z' };
const video = (name: string) => new File([name], name);
const guide = (fields: Partial<Guide>) =>
  sampleGuide({ id: 'a', userId: 'anna', title: 'Local', description: '', ...fields });
const lastEntry = () => currentHub().notifications[0];
/** What only the user can finish in the open guide, or where they are typing. */
const unfinished = [
  ['an edit box', { isEditingGuideDescription: true }],
  [
    'a drawing',
    { dialogs: [{ id: 1, name: 'imageEditor', props: {}, guideId: 'b', onClosed: undefined }] },
  ],
  ['a dictation', { isEditingGuideDescription: true, dictation: { discard: vi.fn() } }],
] as const;
const notTyping = { activeElement: null };
const field = { matches: vi.fn(() => true) };
const typing = { activeElement: field };

async function startWith(...guides: readonly Guide[]) {
  emptyDisk(...guides);
  await fetchLibraryData('anna');
  await fetchDriveFiles();
}

/** Lets Drive hold this guide, with a video of the id "video". Downloads wait for `gate`. */
function inDrive(fields: Partial<Guide>, gate?: Promise<void>) {
  const json = JSON.stringify(guide({ userId: 'someone', title: 'Remote', ...fields }));
  vi.mocked(files.downloadFile).mockImplementation(async (_token, id) => {
    await gate;
    if (id === 'file' || id === 'video') return new Blob([id === 'file' ? json : 'bytes']);
    throw new files.DriveError(500, 'Backend Error');
  });
}

/** Returns the function that lets the download end. */
function slowlyInDrive(): () => void {
  const gate = new EventTarget();
  inDrive({}, new Promise((resolve) => gate.addEventListener('open', () => resolve())));
  return () => gate.dispatchEvent(new Event('open'));
}

async function confirming(work: Promise<void>) {
  await answerModal('confirm');
  await work;
}

watchPublication();

beforeEach(() => {
  vi.clearAllMocks();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', notTyping);
  vi.stubGlobal('desktopApi', { isRecording: async () => false });
  changeHub({ ...initialHub, isFullyAuthenticated: true });
  pretendSignIn('anna');
  const googleDriveFolder = { id: 'folder', name: 'Guides' };
  updateSession({ userDocument: testAccount('anna', { googleDriveFolder }) });
  useDriveAccount.setState({ isGapiSignedIn: true });
  vi.mocked(getGoogleAccessToken).mockImplementation(
    async () => `token of ${currentSession().user?.uid}`,
  );
  vi.mocked(files.listGuidesFromDrive).mockResolvedValue([file]);
  vi.mocked(files.getFileName).mockResolvedValue('remote');
  vi.mocked(files.uploadFile).mockImplementation(
    async (_token, _metadata, _bytes, id) => id ?? 'new',
  );
});

describe('copying to Drive', () => {
  const uploadedTo = () => vi.mocked(files.uploadFile).mock.calls.map((call) => call[3]);

  test.each([undefined, 'dead'])(
    'linked to %s, "Overwrite" updates the listed file',
    async (id) => {
      await startWith(guide({ driveFileId: id }));
      await confirming(handleSyncGuideToCloud('a'));
      expect(uploadedTo()).toEqual(['file']);
      expect(onDisk('a')?.driveFileId).toBe('file');
    },
  );

  test.each([
    ['in the folder', [file], 'file'],
    ['where it is linked', [], 'elsewhere'],
  ])('a copy %s is found without the list, and asked about', async (_where, found, expected) => {
    vi.mocked(files.listGuidesFromDrive).mockRejectedValueOnce(new Error('Offline'));
    await startWith(guide({ driveFileId: 'elsewhere' }));
    vi.mocked(files.listGuidesFromDrive).mockResolvedValue(found);
    const declined = handleSyncGuideToCloud('a');
    await answerModal('cancel');
    await declined;
    expect(uploadedTo()).toEqual([]);
    await confirming(handleSyncGuideToCloud('a'));
    expect(uploadedTo()).toEqual([expected]);
  });

  test('a copy that has gone is made anew; without an answer from Drive nothing is', async () => {
    await startWith(guide({ driveFileId: 'gone' }));
    vi.mocked(files.listGuidesFromDrive).mockRejectedValueOnce(new Error('Timeout'));
    await handleSyncGuideToCloud('a');
    expect(lastEntry()).toMatchObject({ title: 'Sync failed: Local', message: 'Timeout' });
    vi.mocked(files.listGuidesFromDrive).mockResolvedValue([]);
    vi.mocked(files.getFileName).mockRejectedValueOnce(new files.DriveError(500, 'Backend Error'));
    await handleSyncGuideToCloud('a');
    expect(lastEntry()?.message).toContain('Backend Error');
    expect(uploadedTo()).toEqual([]);

    vi.mocked(files.getFileName).mockRejectedValueOnce(new files.DriveError(404, 'Not found'));
    await handleSyncGuideToCloud('a');
    expect(uploadedTo()).toEqual([undefined]);
  });

  test('a copy that somebody replaces while the video uploads is asked about again', async () => {
    await startWith(guide({ videoFiles: [video('one')] }));
    vi.mocked(files.uploadFile).mockImplementationOnce(async () => {
      vi.mocked(files.listGuidesFromDrive).mockResolvedValue([
        { ...file, modifiedTime: '2026-03-01T11:00:00.000Z' },
      ]);
      return 'video';
    });
    const copy = handleSyncGuideToCloud('a');
    await answerModal('confirm');
    await expect.poll(() => files.uploadFile).toHaveBeenCalledOnce();
    await answerModal('cancel');
    await copy;
    expect(files.uploadFile).toHaveBeenCalledOnce();
    expect(onDisk('a')?.driveFileId).toBeUndefined();
  });

  test.each([
    ['its only video', ['one'], undefined],
    ['the first of two', ['one', 'other'], 'video'],
  ])('while %s uploads, it is deleted and the guide renamed', async (_name, names, linked) => {
    await startWith(guide({ videoFiles: names.map(video), driveVideoFileId: 'video' }));
    await handleViewGuide({ id: 'a' });
    const uploadedVideos: string[] = [];
    let json = '';
    vi.mocked(files.uploadFile).mockImplementation(async (_token, { name }, content, id) => {
      if (name === 'a.json') json = await new Blob([...content] as BlobPart[]).text();
      else uploadedVideos.push(name);
      if (name === 'one') {
        await handleDeleteVideo(0);
        await handleRenameGuide('a', 'Renamed');
      }
      return id ?? 'new';
    });
    await confirming(handleSyncGuideToCloud('a'));
    expect(uploadedVideos).toEqual(names);
    const copied = JSON.parse(json) as Guide;
    expect([copied.title, copied.driveVideoFileId]).toEqual(['Renamed', linked]);
    expect(onDisk('a')?.driveVideoFileId).toBe(linked);
  });

  test('a failed video is reported, and the guide is copied with the previous one', async () => {
    await startWith(guide({ videoFiles: [video('one')], driveVideoFileId: 'old' }));
    vi.mocked(files.uploadFile).mockRejectedValueOnce(new files.DriveError(403, 'Quota'));
    await confirming(handleSyncGuideToCloud('a'));
    expect(onDisk('a')).toMatchObject({ driveFileId: 'file', driveVideoFileId: 'old' });
    expect(lastEntry()?.message).toMatch(/video could not be uploaded.*Quota/);
  });

  test('a blur that is on its way to the open guide reaches the copy, though it is not saved yet', async () => {
    await startWith(guide({}));
    await handleViewGuide({ id: 'a' });
    const blurring = startTestJob('Blur', { hidesInGuide: 'a' });
    const copying = confirming(handleSyncGuideToCloud('a'));
    await expect.poll(() => currentHub().jobs).toHaveLength(2);
    await new Promise((resolve) => setTimeout(resolve));
    changeOpenGuide((latest) => ({ ...latest, description: 'Changed by the job' }));
    expect(files.uploadFile).not.toHaveBeenCalled();
    await blurring.finish();
    await copying;
    const [, , content = []] = vi.mocked(files.uploadFile).mock.lastCall ?? [];
    expect(await new Blob([...content] as BlobPart[]).text()).toContain('Changed by the job');
  });

  test('after a sign-out, the rest of a copy waits for its user', async () => {
    await startWith(guide({ videoFiles: [video('one')] }));
    const senders: unknown[] = [];
    vi.mocked(files.uploadFile).mockImplementation(async (getToken) => {
      senders.push(await getToken());
      if (senders.length === 1) pretendSignIn('ben');
      return 'new';
    });
    const copy = confirming(handleSyncGuideToCloud('a'));
    await expect.poll(() => files.uploadFile).toHaveBeenCalledTimes(2);
    await new Promise((resolve) => setTimeout(resolve));
    expect(senders).toEqual(['token of anna']);

    pretendSignIn('anna');
    changeHub({ view: 'library' });
    await copy;
    expect(senders).toEqual(['token of anna', 'token of anna']);
  });

  test('a question that a sign-out has closed is asked again', async () => {
    await startWith(guide({}));
    const copy = handleSyncGuideToCloud('a');
    await vi.waitUntil(currentModal);
    pretendSignIn('ben');
    closeAllModals();
    await new Promise((resolve) => setTimeout(resolve));
    expect(currentModal()).toBeUndefined();

    pretendSignIn('anna');
    changeHub({ view: 'library' });
    await confirming(copy);
    expect(uploadedTo()).toEqual(['file']);
  });

  test('deleting the copy unlinks the guide, unless it fails', async () => {
    await startWith(guide({ driveFileId: 'file', lastSynced: file.modifiedTime }));
    vi.mocked(files.deleteFileFromDrive).mockRejectedValueOnce(new Error('Offline'));
    await confirming(handleDeleteDriveFile('file', 'Local'));
    expect(lastEntry()?.title).toBe('Failed to delete: Local');
    expect(currentHub().topErrors).toMatchObject([{ message: 'Failed to delete: Local: Offline' }]);
    expect(onDisk('a')?.driveFileId).toBe('file');

    vi.mocked(files.deleteFileFromDrive).mockResolvedValueOnce();
    await confirming(handleDeleteDriveFile('file', 'Local'));
    expect(onDisk('a')).not.toHaveProperty('lastSynced');
  });
});

describe('fetching from Drive', () => {
  test.each([
    ['its only video is replaced', ['one'], 'video', ['remote']],
    ['several videos stay', ['one', 'two'], 'video', ['one', 'two']],
    ['its video stays if the download fails', ['one'], 'broken', ['one']],
  ])('over a local guide: %s', async (_name, local, driveVideoFileId, expected) => {
    await startWith(guide({ videoFiles: local.map(video), videoNames: local, folderId: 'mine' }));
    inDrive({ driveVideoFileId, videoNames: ['remote', 'not copied'], folderId: 'theirs' });
    await confirming(handleDownloadGuideFromCloud(file));
    expect(onDisk('a')).toMatchObject({
      title: 'Remote',
      userId: 'anna',
      lastSynced: file.modifiedTime,
      videoFiles: expected.map((name) => ({ name })),
      videoNames: expected,
      folderId: 'mine',
    });
    expect(lastEntry()?.status).toBe(driveVideoFileId === 'broken' ? 'error' : 'completed');
  });

  test("another account's guide of that id stays, and an unlinked copy is stored", async () => {
    await startWith(guide({ userId: 'bob' }));
    inDrive({});
    await handleDownloadGuideFromCloud(file);
    expect(onDisk('a')).toMatchObject({ title: 'Local', userId: 'bob' });
    expect(currentHub().currentGuide).toMatchObject({ title: 'Remote', userId: 'anna' });
    expect(currentHub().currentGuide?.driveFileId).toBeUndefined();
  });

  test('a renamed file asks about the guide that is inside it', async () => {
    await startWith(guide({}));
    inDrive({});
    const download = handleDownloadGuideFromCloud({ ...file, name: 'Copy of a.json' });
    await answerModal('cancel');
    await download;
    expect(onDisk('a')?.title).toBe('Local');
  });

  test.each([
    ['confirm', 'Remote'],
    ['cancel', 'Typed'],
  ] as const)('what was typed meanwhile is asked about: %s', async (answer, title) => {
    await startWith(guide({}));
    await handleViewGuide({ id: 'a' });
    const arrive = slowlyInDrive();
    const download = handleDownloadGuideFromCloud(file);
    await answerModal('confirm');
    changeOpenGuide((open) => ({ ...open, title: 'Typed' }));
    arrive();
    await answerModal(answer);
    await download;
    expect([onDisk('a')?.title, currentHub().currentGuide?.title]).toEqual([title, title]);
  });

  test('a new title from the library is asked about, too', async () => {
    await startWith(guide({}));
    const arrive = slowlyInDrive();
    const download = handleDownloadGuideFromCloud(file);
    await answerModal('confirm');
    await handleRenameGuide('a', 'Renamed');
    changeHub({ frontJobId: undefined });
    vi.stubGlobal('document', typing);
    arrive();
    await expect.poll(() => field.matches).toHaveBeenCalled();
    expect(currentModal()).toBeUndefined();
    vi.stubGlobal('document', notTyping);
    await answerModal('cancel');
    await download;
    expect(onDisk('a')?.title).toBe('Renamed');
  });

  test.each([
    ['opens the settings', () => openDialog('settings', {}), 'a'],
    ['goes on to another guide', () => handleViewGuide({ id: 'b' }), 'b'],
  ])(
    'the open guide is replaced when nobody types in the search: the user %s',
    async (_what, goOn, shown) => {
      await startWith(guide({}), guide({ id: 'b' }));
      await handleViewGuide({ id: 'a' });
      const arrive = slowlyInDrive();
      const download = handleDownloadGuideFromCloud(file);
      await answerModal('confirm');
      await expect.poll(() => currentHub().jobs).toHaveLength(1);
      changeHub({ frontJobId: undefined });
      vi.stubGlobal('document', typing);
      arrive();
      await expect.poll(() => field.matches).toHaveBeenCalled();
      vi.stubGlobal('document', notTyping);
      // For as long as the mouse button is held that leaves the search.
      await new Promise((resolve) => setTimeout(resolve, 250));
      expect(currentHub().currentGuide?.title).toBe('Local');

      await goOn();
      await download;
      expect(onDisk('a')?.title).toBe('Remote');
      expect(currentHub()).toMatchObject({ view: 'viewer', currentGuide: { id: shown } });
    },
  );

  test('a question about the text that was left comes first, and what it discards is not saved', async () => {
    await startWith(guide({}));
    await handleViewGuide({ id: 'a' });
    const arrive = slowlyInDrive();
    const download = handleDownloadGuideFromCloud(file);
    await answerModal('confirm');
    await handleEditGuideDescriptionStart();
    changeHub({ editGuideDescription: 'Typed', frontJobId: undefined });
    vi.stubGlobal('document', typing);
    arrive();
    await expect.poll(() => field.matches).toHaveBeenCalled();
    vi.stubGlobal('document', notTyping);
    const leaving = handleBackToLibrary();
    await new Promise((resolve) => setTimeout(resolve, 1000));
    expect(await answerModal('cancel')).toMatchObject({ key: 'unsaved-edits' });
    await Promise.all([leaving, download]);
    expect([onDisk('a')?.title, currentHub().view]).toEqual(['Remote', 'library']);
  });

  test('whoever waits at the card is not kept waiting by a field that has the focus behind it', async () => {
    await startWith(guide({}));
    await handleViewGuide({ id: 'a' });
    inDrive({});
    vi.stubGlobal('document', typing);
    const download = confirming(handleDownloadGuideFromCloud(file));
    await expect.poll(() => currentHub().currentGuide?.title, { timeout: 5000 }).toBe('Remote');
    await download;
  });

  test.each([
    ['confirm', 'closed', 'Remote'],
    ['cancel', 'closed', 'Renamed'],
    ['cancel', 'open', 'Renamed'],
  ] as const)(
    'so is one that lands just before the copy is written: %s, while the guide is %s',
    async (answer, state, title) => {
      await startWith(guide({}));
      if (state === 'open') await handleViewGuide({ id: 'a' });
      const arrive = slowlyInDrive();
      const download = handleDownloadGuideFromCloud(file);
      await answerModal('confirm');
      disk.work = async () => {
        disk.work = async () => undefined;
        void changeStoredGuide('a', (local) => ({ ...local, title: 'Renamed' }));
      };
      arrive();
      await answerModal(answer);
      await download;
      expect(onDisk('a')?.title).toBe(title);
      const isShown = answer === 'confirm' || state === 'open';
      expect(currentHub().currentGuide?.title).toBe(isShown ? title : undefined);
    },
  );

  test('what was typed meanwhile stays if it cannot be saved', async () => {
    await startWith(guide({}));
    await handleViewGuide({ id: 'a' });
    const arrive = slowlyInDrive();
    const download = handleDownloadGuideFromCloud(file);
    await answerModal('confirm');
    changeOpenGuide((open) => ({ ...open, title: 'Typed' }));
    disk.work = () => Promise.reject(new Error('Disk full'));
    arrive();
    await download;
    expect(lastEntry()).toMatchObject({ status: 'error', message: 'Disk full' });
    expect(currentHub().currentGuide?.title).toBe('Typed');
  });

  test('what is dictated meanwhile is waited for, and then asked about', async () => {
    await startWith(guide({}));
    await handleViewGuide({ id: 'a' });
    const arrive = slowlyInDrive();
    const download = handleDownloadGuideFromCloud(file);
    await answerModal('confirm');
    await handleEditGuideDescriptionStart();
    changeHub({ dictation: { discard: vi.fn() } });
    arrive();
    // The card of the download would cover the text box for ever.
    await expect.poll(() => currentHub().frontJobId).toBeUndefined();
    changeHub({ editGuideDescription: 'Spoken', dictation: undefined });
    await answerModal('cancel');
    await download;
    expect(onDisk('a')).toMatchObject({ title: 'Local', description: 'Spoken' });
  });

  test('a linked guide can be fetched while the folder cannot be listed', async () => {
    vi.mocked(files.listGuidesFromDrive).mockRejectedValue(new Error('Offline'));
    await startWith(guide({ driveFileId: 'file' }));
    await handleViewGuide({ id: 'a' });
    inDrive({});
    await confirming(handleDownloadGuideFromEditor());
    expect(currentHub().currentGuide).toMatchObject({ title: 'Remote', driveFileId: 'file' });
  });

  test.each(unfinished)('it does not open over %s', async (_what, work) => {
    await startWith(guide({ id: 'b' }));
    await handleViewGuide({ id: 'b' });
    const arrive = slowlyInDrive();
    const download = handleDownloadGuideFromCloud(file);
    await expect.poll(() => currentHub().jobs).toHaveLength(1);
    changeHub({ ...work, frontJobId: undefined });
    arrive();
    await download;
    expect([onDisk('a')?.title, currentHub().currentGuide?.id]).toEqual(['Remote', 'b']);
  });

  test.each([
    ['opens if its card still shows', true],
    ['waits under the bell if the user has gone on typing', false],
  ])('what is imported from a preview %s', async (_what, isAwaited) => {
    await startWith();
    inDrive({});
    await handleViewCloudGuide(file);
    const arrive = slowlyInDrive();
    const importing = handleImportCloudGuide();
    await expect.poll(() => currentHub().jobs).toHaveLength(1);
    if (!isAwaited) changeHub({ frontJobId: undefined });
    vi.stubGlobal('document', typing);
    arrive();
    await importing;
    expect(onDisk('a')?.title).toBe('Remote');
    expect([currentHub().lastWrittenGuide?.id, lastEntry()?.title]).toEqual(
      isAwaited ? ['a', undefined] : [undefined, 'Downloaded: Remote'],
    );
  });

  test.each([
    ['', 'is empty'],
    ['{"steps": [', 'corrupted'],
    ['{"steps": 5}', 'Invalid JSON structure'],
  ])('the content "%s" replaces nothing', async (content, reason) => {
    await startWith(guide({}));
    vi.mocked(files.downloadFile).mockResolvedValue(new Blob([content]));
    await confirming(handleDownloadGuideFromCloud(file));
    expect(lastEntry()).toMatchObject({
      status: 'error',
      message: expect.stringContaining(reason),
    });
    expect(onDisk('a')?.title).toBe('Local');
  });
});

describe('the preview', () => {
  test('a copy that would stall the page is refused, as it is when it is downloaded', async () => {
    await startWith(guide({}));
    inDrive({ description: '<div>'.repeat(501) });
    await handleViewCloudGuide(file);
    expect(currentHub()).toMatchObject({ view: 'error', currentGuide: undefined });
    await confirming(handleDownloadGuideFromCloud(file));
    expect(lastEntry()?.message).toContain('too many nested or unclosed tags');
    expect(onDisk('a')?.title).toBe('Local');
  });

  test.each([true, false])('never writes to the local guide (published: %s)', async (exists) => {
    const local = guide({ isPublishedToKB: true });
    await startWith(local);
    inDrive({ isPublishedToKB: true });
    vi.mocked(getKBGuideById).mockResolvedValue(exists ? ({ id: 'a' } as never) : undefined);
    await handleViewCloudGuide(file);
    expect(currentHub().currentGuide).toMatchObject({ title: 'Remote', isPublishedToKB: exists });
    expect(subscribeToPublishedGuide).not.toHaveBeenCalled();
    changeOpenGuide((shown) => ({ ...shown, title: 'Changed' }));
    await handleBackToLibrary();
    expect(onDisk('a')).toBe(local);
  });

  test('from the background, it saves the guide that was opened meanwhile', async () => {
    await startWith(guide({ id: 'b' }));
    const arrive = slowlyInDrive();
    const foreground = handleViewCloudGuide(file);
    await expect.poll(() => usePreview.getState().foregroundLoad).toBeTruthy();
    const background = handleContinueCloudLoadInBackground();
    expect(currentHub().view).toBe('library');
    await handleViewGuide({ id: 'b' });
    changeOpenGuide((open) => ({ ...open, title: 'Edited' }));
    arrive();
    await Promise.all([foreground, background]);
    expect([onDisk('b')?.title, currentHub().currentGuide?.title]).toEqual(['Edited', 'Remote']);
    expect(lastEntry()).toMatchObject({ status: 'completed', title: 'Downloaded: a' });
  });

  test.each(unfinished)('from the background, it does not open over %s', async (_what, work) => {
    await startWith(guide({ id: 'b' }));
    const arrive = slowlyInDrive();
    const foreground = handleViewCloudGuide(file);
    await expect.poll(() => usePreview.getState().foregroundLoad).toBeTruthy();
    const background = handleContinueCloudLoadInBackground();
    await handleViewGuide({ id: 'b' });
    changeHub(work);
    arrive();
    await Promise.all([foreground, background]);
    expect(currentHub().currentGuide?.id).toBe('b');
  });

  test('from the background, it does not take the place of another copy that is waited for', async () => {
    await startWith();
    const arrive = slowlyInDrive();
    const first = handleViewCloudGuide(file);
    await expect.poll(() => usePreview.getState().foregroundLoad).toBeTruthy();
    await expect.poll(() => files.downloadFile).toHaveBeenCalledOnce();
    const background = handleContinueCloudLoadInBackground();
    const arriveNext = slowlyInDrive();
    const next = handleViewCloudGuide({ ...file, name: 'b.json' });
    await expect.poll(() => usePreview.getState().foregroundLoad).toBeTruthy();
    arrive();
    await Promise.all([first, background]);
    arriveNext();
    await next;
    expect(usePreview.getState().cloudGuideToImport?.name).toBe('b.json');
  });
});
