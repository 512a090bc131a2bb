import { beforeEach, expect, test, vi } from 'vitest';

const disk = vi.hoisted(() => new Map<string, StoredRecording>());
vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('#page/outside/recording-database', () => ({
  writeRecording: async (stored: StoredRecording) => void disk.set(stored.id, stored),
  readRecordings: async () => [...disk.values()],
  removeRecording: async (id: string) => void disk.delete(id),
}));

import { addNotification, removeNotification } from '#page/hub/jobs/notifications';
import { changeHub, initialHub } from '#page/hub/store';
import type { StoredRecording } from '#page/outside/recording-database';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { sampleRecording } from '../testing/sample-recording';
import { dropAllCopies, keepCopy, maintainCopies } from './safe-copies';

const onFound = vi.fn<(found: StoredRecording) => void>();
maintainCopies(onFound);

const nextCheck = () => new Promise((resolve) => setTimeout(resolve, 5));
const hold = () => addNotification({ title: 'Waiting', holdsOnlyCopy: true }, 'anna');

beforeEach(async () => {
  await dropAllCopies();
  disk.clear();
  onFound.mockClear();
  changeHub(initialHub);
});

function showLibraryOf(name: string): void {
  pretendSignIn(name);
  changeHub({ isFullyAuthenticated: true, view: 'library', isDataLoadedForCurrentUser: true });
}

test('a copy stays while one notification takes over from another, and goes with the last', async () => {
  keepCopy(sampleRecording());
  const first = hold();
  await nextCheck();
  removeNotification(first);
  const second = hold();
  await nextCheck();
  expect(disk.size).toBe(1);
  removeNotification(second);
  await vi.waitUntil(() => disk.size === 0);
});

test('a recording of an earlier run is offered once, to its own user', async () => {
  disk.set('lost', { id: 'lost', recording: sampleRecording() });
  showLibraryOf('ben');
  await nextCheck();
  expect(onFound).not.toHaveBeenCalled();

  onFound.mockImplementation(() => void hold());
  for (let time = 0; time < 2; time++) {
    changeHub({ isDataLoadedForCurrentUser: false });
    showLibraryOf('anna');
    await nextCheck();
  }
  expect(onFound).toHaveBeenCalledOnce();
  expect(disk.size).toBe(1);
});
