/*
 * Checks deletion of all data and re-reading of the library against the real store, which is only
 * spied on, so that calls can be watched and a single answer replaced. The first test adds data of
 * a second user to show how far the deletion reaches; the second changes the library in the middle
 * of a read.
 */
import { expect, test, vi } from 'vitest';
import { addNotification } from '#page/hub/jobs/notifications';
import { runJob } from '#page/hub/jobs/run-job';
import { currentHub } from '#page/hub/store';
import { readAllRecords, writeRecord } from '#page/outside/recordings/database';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { fetchFreshLibraryData, handleDeleteAllData } from './library';
import { handleCreateFolder } from './operations/folders';
import { getFoldersForUser, getGuidesForUser } from './store';

vi.mock('./store', { spy: true });

const options = { language: 'en', noAiDescriptions: true, withAudio: false, autoFocus: false };
const outcome = { videoDimensions: { width: 16, height: 9 }, withCamera: false, hasAudio: false };

test("deleting all data includes the user's recordings that wait for their guide", async () => {
  pretendSignIn('anna');
  for (const userId of ['anna', 'ben']) {
    const recording = { id: `of ${userId}`, userId, ...options, ...outcome, pictures: [] };
    await writeRecord(recording, new Map(), []);
    addNotification({ title: `Recording of ${userId}`, holdsOnlyCopy: true }, userId);
  }
  const job = runJob({
    title: 'Generating',
    display: { kind: 'generation' },
    holdsOnlyCopy: true,
    // This promise never resolves and rejects only on abort, so the job ends only if the deletion
    // cancels it.
    run: ({ signal }) =>
      new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason))),
    completed: () => undefined,
    failed: () => ({ title: 'Failed' }),
  });

  await handleDeleteAllData();
  expect(await job).toMatchObject({ status: 'cancelled' });
  expect((await readAllRecords()).map(({ id }) => id)).toEqual(['of ben']);
  expect(currentHub().notifications.map(({ title }) => title)).toEqual(['Recording of ben']);
  expect(currentHub().topErrors).toEqual([]);
});

test('a folder that is created while the library is read anew is listed', async () => {
  pretendSignIn('anna');
  vi.mocked(getGuidesForUser).mockImplementationOnce(async () => {
    // The folder read ends before the new folder exists, so its result is stale. readLists notices
    // that the hub's list has changed and reads again, now without this one-off answer.
    await vi.waitFor(() => expect(getFoldersForUser).toHaveBeenCalled());
    await vi.mocked(getFoldersForUser).mock.results[0]?.value;
    await handleCreateFolder('New', undefined);
    return [];
  });
  // An earlier call would satisfy the wait at once and put an older read in results[0].
  vi.mocked(getFoldersForUser).mockClear();
  await fetchFreshLibraryData();
  expect(currentHub().folders).toMatchObject([{ name: 'New' }]);
});
