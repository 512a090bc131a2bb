import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { writeBackup } from '#page/guides/files/backup';
import { ownNotifications } from '#page/hub/jobs/notifications';
import { changeHub, currentHub } from '#page/hub/store';
import { writeSavedFile } from '#page/outside/saved-file';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { closeAllModals, currentModal } from '#page/ui/overlays/modals';
import { handleExportData, useIsExporting } from './export-backup';
import { backupHistory } from './history';

vi.mock('#page/guides/files/backup', { spy: true });
vi.mock('#page/outside/saved-file', { spy: true });

// The dialogs, the history and the notifications live outside the tests, so what one test leaves
// behind would show up in the next.
beforeEach(() => {
  vi.clearAllMocks();
  closeAllModals();
  pretendSignIn('ann');
  backupHistory('ann').remove();
  changeHub({ notifications: [] });
  // Reports one incomplete guide, unless a test sets something else.
  vi.mocked(writeBackup).mockResolvedValue(['Invoices']);
});

test('a saved backup is recorded under the chosen name, and names its incomplete guides', async () => {
  vi.mocked(writeSavedFile).mockImplementation(async (_name, write) => {
    // The mocked writeBackup never touches the writer, so an empty object will do.
    await write({} as never);
    return { name: 'chosen.veldb', size: 5 };
  });
  // The second call comes while the first is under way and must return without opening another
  // save.
  await Promise.all([handleExportData(), handleExportData()]);
  expect(writeSavedFile).toHaveBeenCalledOnce();
  // Records the name from the save result, not the proposed default.
  expect(backupHistory('ann').get()).toMatchObject([{ size: 5, fileName: 'chosen.veldb' }]);
  expect(backupHistory('ben').get()).toEqual([]);
  const message = expect.stringMatching(/: Invoices$/);
  expect(currentModal()).toMatchObject({ message });
  expect(ownNotifications()).toMatchObject([{ title: 'Export completed: chosen.veldb', message }]);
});

test('a backup ends when a full disk has closed the databases, and another one can be made', async () => {
  // Lets the wait for closed databases pass at once instead of in real seconds.
  vi.useFakeTimers();
  onTestFinished(() => {
    vi.useRealTimers();
    changeHub({ hasClosedMedia: false });
  });
  vi.mocked(writeSavedFile).mockImplementation(async (_name, write) => {
    await write({} as never);
    return undefined;
  });
  // Never settles, so the export can end only by noticing that the databases are closed.
  vi.mocked(writeBackup).mockReturnValue(new Promise(() => {}));
  const exported = handleExportData();
  // Set after the export has begun, as when the disk fills up halfway.
  changeHub({ hasClosedMedia: true });
  await vi.advanceTimersByTimeAsync(10_000);
  await exported;
  expect(currentModal()?.message).toBe('There is no room left on the disk.');
  // If this stayed true, every later export would be refused.
  expect(useIsExporting.getState()).toBe(false);
});

test('a backup in the making is a job, so that closing the window warns of it', async () => {
  // Holds the save open, so that the job can be looked at while it runs.
  const { promise, resolve } = Promise.withResolvers<undefined>();
  vi.mocked(writeSavedFile).mockReturnValueOnce(promise);
  const exported = handleExportData();
  expect(currentHub().jobs).toMatchObject([{ title: 'Generating Backup...' }]);
  resolve(undefined);
  await exported;
  expect(currentHub().jobs).toEqual([]);
});

test('a backup that is cancelled is not written, and one that fails is reported', async () => {
  // Resolves without calling the write function, as a cancelled choice of file does.
  vi.mocked(writeSavedFile).mockResolvedValueOnce(undefined);
  await handleExportData();
  expect(ownNotifications()).toEqual([]);
  expect([writeBackup, currentModal()]).toEqual([expect.any(Function), undefined]);
  expect(writeBackup).not.toHaveBeenCalled();
  vi.mocked(writeSavedFile).mockRejectedValue(new Error('The disk is full'));
  await handleExportData();
  expect(currentModal()).toMatchObject({ type: 'error', message: 'The disk is full' });
  // Neither the cancelled nor the failed backup leaves a record.
  expect(backupHistory('ann').get()).toEqual([]);
});
