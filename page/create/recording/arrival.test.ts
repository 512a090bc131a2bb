import { beforeEach, expect, test, vi } from 'vitest';

const disk = vi.hoisted(() => new Map<string, StoredRecording>());
vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('#page/drawing/pictures');
vi.mock('#page/guides/store', () => import('#page/guides/testing/memory-store'));
vi.mock('#page/outside/ai');
vi.mock('#page/outside/cloud/logs/logs');
vi.mock('#page/outside/connectivity');
vi.mock('#page/outside/recording-database', () => ({
  writeRecording: async (stored: StoredRecording) => void disk.set(stored.id, stored),
  readRecordings: async () => [...disk.values()],
  removeRecording: async (id: string) => void disk.delete(id),
}));
vi.mock('#page/ui/text/sanitize', () => ({}));

import type { RecordingMessage } from '#model/capture/records';
import { addNotification, removeNotification } from '#page/hub/jobs/notifications';
import { changeHub, currentHub } from '#page/hub/store';
import { generateGuideChunk } from '#page/outside/ai';
import type { StoredRecording } from '#page/outside/recording-database';
import { toMessage } from '#page/recorder/recording-message';
import { resetGeneration } from '../testing/generation-setup';
import { sampleRecording } from '../testing/sample-recording';
import { receiveRecordings } from './arrival';

let arrive: (message: RecordingMessage) => void;
vi.stubGlobal('desktopApi', {
  onProcessRecording: (callback: typeof arrive) => void (arrive = callback),
  onProcessIntermediateRecording: () => {},
});
receiveRecordings();

beforeEach(() => {
  disk.clear();
  resetGeneration();
});

const recorded = (name: string) => sampleRecording({ file: new File(['video'], name) });
const onDisk = () => [...disk.values()].map(({ recording }) => recording.result.file?.name);
const notifications = () => currentHub().notifications;

async function record(name: string): Promise<void> {
  const { result, ...config } = recorded(name);
  const source = { id: 'screen:1:0', name: '', thumbnail: null, display_id: '1', scaleFactor: 1 };
  const options = { withCamera: false, captureActiveWindow: false, captureWithEnter: false };
  arrive(await toMessage(result, { ...config, ...options, source, isTutorialActive: false }));
}

test('of two failed recordings, the copy of the one that is cleared goes and the other stays', async () => {
  vi.mocked(generateGuideChunk).mockRejectedValue(new Error('Broken'));
  for (const name of ['first', 'second']) {
    await record(name);
    await expect.poll(() => notifications()[0]).toMatchObject({ message: 'Broken' });
  }
  const [second, first] = notifications();
  removeNotification(first?.id ?? '');
  await expect.poll(onDisk).toEqual(['second']);

  // Its notification gives way to a job.
  await second?.action?.run();
  expect(onDisk()).toEqual(['second']);
  removeNotification(notifications()[0]?.id ?? '');
  await expect.poll(onDisk).toEqual([]);
});

test('a recovered recording keeps its copy until it is cleared, or has its guide', async () => {
  for (const id of ['cleared', 'retried']) disk.set(id, { id, recording: recorded(id) });
  changeHub({ isDataLoadedForCurrentUser: true });
  await expect.poll(notifications).toHaveLength(2);
  const [retried, cleared] = notifications();
  addNotification({ title: 'Other' });
  removeNotification(cleared?.id ?? '');
  expect(onDisk()).toEqual(['retried']);

  vi.mocked(generateGuideChunk).mockRejectedValueOnce(new Error('Broken'));
  await retried?.action?.run();
  await expect.poll(() => notifications()[0]).toMatchObject({ message: 'Broken' });
  expect(onDisk()).toEqual(['retried']);
  await notifications()[0]?.action?.run();
  expect(currentHub().guides).toHaveLength(1);
  expect(onDisk()).toEqual([]);
});

test('a recording without pictures or a video leaves no copy', async () => {
  const { result, ...options } = sampleRecording({ clickFrames: [], file: undefined });
  arrive({ ...options, result: { ...result, file: undefined, clickFrames: [] } });
  await expect.poll(() => currentHub().topErrors).toHaveLength(1);
  expect(onDisk()).toEqual([]);
});
