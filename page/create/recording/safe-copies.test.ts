/*
 * Checks when a recording counts as lost and when a copy left on disk is offered again. A map
 * plays the disk, while the hub, the notifications and the session are driven as in the program.
 * Copies are written and found asynchronously, so each test lets a task pass before it looks at
 * the result.
 */
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * Hoisted, because the mock factory below is lifted above the imports and needs it.
 */
const disk = vi.hoisted(() => new Map<string, StoredRecording>());
vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('#page/outside/recording-database', () => ({
  writeRecording: vi.fn(async (stored: StoredRecording) => void disk.set(stored.id, stored)),
  readRecordings: async () => [...disk.values()],
  removeRecording: async (id: string) => void disk.delete(id),
}));

import { addNotification } from '#page/hub/jobs/notifications';
import { changeHub, initialHub } from '#page/hub/store';
import { type StoredRecording, writeRecording } from '#page/outside/recording-database';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { sampleRecording } from '../testing/sample-recording';
import { keepCopy, recoverCopies, wouldLoseRecording } from './safe-copies';

const onFound = vi.fn<(found: StoredRecording) => void>();
// Registered once for all tests, as it listens to the hub for as long as the module lives.
recoverCopies(onFound);

const nextTask = () => new Promise((resolve) => setTimeout(resolve, 5));
const hold = () => addNotification({ title: 'Waiting', holdsOnlyCopy: true }, 'anna');

beforeEach(async () => {
  changeHub(initialHub);
  // Lets work that the last test started finish before the disk is emptied.
  await nextTask();
  disk.clear();
  onFound.mockClear();
});

function showLibraryOf(name: string): void {
  pretendSignIn(name);
  // Recovery starts when the loaded flag turns from false to true, so it must be false before this
  // call.
  changeHub({ isFullyAuthenticated: true, view: 'library', isDataLoadedForCurrentUser: true });
}

test('the end of the program loses a recording only while it has no copy', async () => {
  hold();
  // Something is held but no copy was ever begun, which counts as a loss.
  expect(wouldLoseRecording()).toBe(true);
  keepCopy(sampleRecording());
  // The write has started but not finished, so the copy does not count yet.
  expect(wouldLoseRecording('anna')).toBe(true);
  await nextTask();
  expect(wouldLoseRecording('anna')).toBe(false);

  vi.spyOn(console, 'error').mockReturnValueOnce();
  vi.mocked(writeRecording).mockRejectedValueOnce(new Error('Disk full'));
  keepCopy(sampleRecording());
  await nextTask();
  // The first copy is on disk, but one recording without a copy is enough.
  expect(wouldLoseRecording('anna')).toBe(true);
  expect(wouldLoseRecording('ben')).toBe(false);
});

test('a recording of an earlier run is offered once, to its own user', async () => {
  // Put on disk directly, so this run does not know the id and takes it for one of an earlier run.
  disk.set('lost', { id: 'lost', recording: sampleRecording() });
  showLibraryOf('ben');
  await nextTask();
  expect(onFound).not.toHaveBeenCalled();

  onFound.mockImplementation(() => void hold());
  for (let time = 0; time < 2; time++) {
    // Makes the second round a new loading of the library; only the remembered id keeps the offer
    // from being repeated.
    changeHub({ isDataLoadedForCurrentUser: false });
    showLibraryOf('anna');
    await nextTask();
  }
  expect(onFound).toHaveBeenCalledOnce();
  // Offering a recording leaves its copy on disk.
  expect(disk.size).toBe(1);
});
