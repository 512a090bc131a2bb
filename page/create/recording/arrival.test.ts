/*
 * Follows recordings from a faked disk to a guide, an offer or their removal. The tests play the
 * desktop: they put a recording on `disk`, then send its id with `arrive`, or trigger a search
 * with `showLibrary` or `loseRecorder`. The results are read from the hub's notifications and
 * guides, from what is left on disk, and from `released`, which tells a recording handed to a
 * guide from one that was thrown away. The page subscribes once for all tests, so what it
 * remembers about ids outlives each of them.
 */
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * Vitest moves `vi.mock` above the imports, so whatever the factories use has to be hoisted as
 * well.
 */
const disk = vi.hoisted(() => new Map<string, FinishedRecording>());
/** The recordings that have left their video to a guide. */
const released = vi.hoisted(() => new Array<string>());
/** The recordings whose page has not ended. */
const running = vi.hoisted(() => new Map<string, Promise<void>>());
vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('#page/drawing/pictures');
vi.mock('#page/guides/store', () => import('#page/guides/testing/memory-store'));
vi.mock('#page/outside/ai');
vi.mock('#page/outside/cloud/logs/logs');
vi.mock('#page/outside/connectivity');
vi.mock('#page/outside/recordings/recordings', () => ({
  openRecording: vi.fn(async (id: string) => disk.get(id)),
  recordingsOf: async (userId: string) =>
    [...disk].filter(([, recording]) => recording.userId === userId).map(([id]) => id),
  // `delete` returns false for an id that is gone, so releasing a recording twice lists it once.
  releaseRecording: async (id: string) => void (disk.delete(id) && released.push(id)),
  removeRecording: async (id: string) => void disk.delete(id),
  // An id that is not in `running` gives undefined, so its page counts as ended at once.
  waitForEnd: async (id: string) => running.get(id),
}));
vi.mock('#page/ui/text/sanitize', () => ({}));

import type { FinishedRecording } from '#model/capture/records';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { addGuide } from '#page/guides/open-guide';
import { usedMedia } from '#page/guides/testing/memory-store';
import { addNotification, removeNotification } from '#page/hub/jobs/notifications';
import { changeHub, currentHub } from '#page/hub/store';
import { generateGuideChunk } from '#page/outside/ai';
import { openRecording } from '#page/outside/recordings/recordings';
import { admit, resetGeneration } from '../testing/generation-setup';
import { numberedFrames, sampleRecording } from '../testing/sample-recording';
import { runIntermediateRecordingGeneration } from '../captures/inserted-recording';
import { receiveRecordings } from './arrival';
import { runGuideGeneration } from './guide-from-recording';

/**
 * The callbacks that the page registers on the stubbed desktop. They are set once
 * `receiveRecordings` has run.
 */
let arrive: (id: string) => void;
let loseRecorder: () => void;
vi.stubGlobal('desktopApi', {
  onProcessRecording: (callback: typeof arrive) => void (arrive = callback),
  onRecordingLost: (callback: typeof loseRecorder) => void (loseRecorder = callback),
});
receiveRecordings();

beforeEach(() => {
  disk.clear();
  released.length = 0;
  running.clear();
  usedMedia.clear();
  resetGeneration();
  vi.mocked(openRecording).mockImplementation(async (id) => disk.get(id));
});

/**
 * Not reset between tests: the page ignores an id it already knows, so a reused one would never be
 * opened.
 */
let count = 0;
/** Puts a recording on disk, and returns its id. */
function record(name = 'take', userId = 'anna'): string {
  const id = `${name} ${++count}`;
  disk.set(id, sampleRecording({ file: new File(['video'], name) }, { userId }));
  return id;
}
/**
 * The promise runs its executor at once, so `end` is already the resolver when the caller gets the
 * returned function.
 */
function startRunning(id: string): () => void {
  let end = () => {};
  running.set(id, new Promise((resolve) => (end = resolve)));
  return () => end();
}
const withoutVideo = sampleRecording({ file: undefined });
const onDisk = () => [...disk.keys()];
const notifications = () => currentHub().notifications;
const guides = () => currentHub().guides;
/**
 * The page searches the disk only when this flag turns from false to true. A later search within a
 * test needs `loseRecorder`.
 */
const showLibrary = () => changeHub({ isDataLoadedForCurrentUser: true });
/**
 * Gives pending work time to finish where a test expects that nothing happens, which polling
 * cannot show.
 */
const nextTask = () => new Promise((resolve) => setTimeout(resolve, 20));

test('a failed recording stays on disk until it is cleared', async () => {
  vi.mocked(generateGuideChunk).mockRejectedValue(new Error('Broken'));
  const ids = ['first', 'second'].map((name) => record(name));
  const messages = () => notifications().map(({ message }) => message);
  arrive(ids[0] ?? '');
  await expect.poll(messages).toEqual(['Broken']);
  arrive(ids[1] ?? '');
  await expect.poll(messages).toEqual(['Broken', 'Broken']);
  // The newest notification comes first.
  const [second, first] = notifications();
  removeNotification(first?.id ?? '');
  await expect.poll(onDisk).toEqual([ids[1]]);

  // Its notification gives way to a job.
  await second?.action?.run();
  // The service still rejects, so the retry has failed too and must not have cost the recording.
  expect(onDisk()).toEqual([ids[1]]);
  removeNotification(notifications()[0]?.id ?? '');
  await expect.poll(onDisk).toEqual([]);
  // Recordings that the user discards are removed, not released, since no guide has taken their
  // video.
  expect(released).toEqual([]);
});

test.each([
  ['with', sampleRecording()],
  ['without', withoutVideo],
])('the error view of a recording %s a video closes when it is discarded', async (_, recording) => {
  vi.mocked(generateGuideChunk).mockRejectedValueOnce(new Error('Broken'));
  const id = record();
  disk.set(id, recording);
  arrive(id);
  await expect.poll(() => currentHub().view).toBe('error');
  removeNotification(notifications()[0]?.id ?? '');
  expect(currentHub()).toMatchObject({ view: 'library', error: undefined });
});

test('what an earlier run has left is offered to its user, and stays until it is cleared or has its guide', async () => {
  const [, retriedId] = [record('cleared'), record('retried'), record('foreign', 'ben')];
  showLibrary();
  await expect.poll(notifications).toHaveLength(2);
  const [retried, cleared] = notifications();
  addNotification({ title: 'Other' });
  removeNotification(cleared?.id ?? '');
  // The recording of another user is neither offered nor deleted.
  expect(onDisk()).toEqual([retriedId, expect.stringContaining('foreign')]);

  vi.mocked(generateGuideChunk).mockRejectedValueOnce(new Error('Broken'));
  await retried?.action?.run();
  await expect.poll(() => notifications()[0]).toMatchObject({ message: 'Broken' });
  expect(onDisk()).toContain(retriedId);
  // Only one rejection was set up, so this second retry succeeds.
  await notifications()[0]?.action?.run();
  expect(guides()).toHaveLength(1);
  expect(onDisk()).not.toContain(retriedId);
  expect(released).toEqual([retriedId]);
});

// The two generations run without a source to settle, so the guide is stored while the recording
// stays on disk, as after a crash between the two steps.
test.each([
  ['its video', (id: string) => usedMedia.add(id)],
  ['its steps', (id: string) => runGuideGeneration({ ...withoutVideo, id })],
  [
    'its steps inserted',
    async (id: string) => {
      await addGuide(sampleGuide({ id: 'g', userId: 'anna' }));
      const place = { guideId: 'g', afterStepId: undefined, index: 0 };
      await runIntermediateRecordingGeneration({ ...withoutVideo, id }, place);
    },
  ],
])('a recording is not offered if a guide has %s: the program died just then', async (_, store) => {
  const id = record();
  await store(id);
  // Drops what the generation itself has reported, so that the last check sees only what the
  // search adds.
  changeHub({ notifications: [] });
  showLibrary();
  await expect.poll(onDisk).toEqual([]);
  expect([released, notifications()]).toEqual([[id], []]);
});

test('a running recording is offered only when its page dies', async () => {
  const endPage = startRunning(record());
  showLibrary();
  await nextTask();
  expect(notifications()).toEqual([]);
  endPage();
  await expect.poll(notifications).toMatchObject([{ title: 'Recovered recording' }]);

  record();
  // The search skips the first recording, which is known by now, and adds an offer for the second.
  loseRecorder();
  await expect.poll(notifications).toHaveLength(2);
});

/** Finds a recording on disk while it is still running. */
async function findRunning() {
  const id = record();
  const endPage = startRunning(id);
  showLibrary();
  await nextTask();
  return { id, endPage };
}
/** Waits until the recording has left the disk, and then for a second guide that must not come. */
async function countGuides(): Promise<number> {
  await expect.poll(onDisk).toEqual([]);
  loseRecorder();
  await nextTask();
  expect(notifications()).toMatchObject([{ title: 'Guide ready: AI guide' }]);
  return guides().length;
}

// The search already waits for the page to end, so the arriving id is only marked as finished.
// Once the page ends, that mark makes it a guide instead of an offer. The second arrival is
// ignored.
test('a recording whose id arrives before its page has ended becomes one guide', async () => {
  const { id, endPage } = await findRunning();
  arrive(id);
  arrive(id);
  endPage();
  expect(await countGuides()).toBe(1);
});

test('a recording whose id arrives when it is offered already becomes one guide', async () => {
  const { id, endPage } = await findRunning();
  endPage();
  await expect.poll(notifications).toHaveLength(1);
  // Accepts the open offer on the user's behalf. The offer stops watching its notification before
  // removing it, or the recording would be deleted as discarded.
  arrive(id);
  arrive(id);
  expect(await countGuides()).toBe(1);
});

test('a retry reads the recording from disk again, since a full disk makes its old pictures unreadable', async () => {
  const id = record();
  vi.mocked(generateGuideChunk).mockRejectedValueOnce(new Error('Broken'));
  arrive(id);
  await expect.poll(notifications).toMatchObject([{ message: 'Broken' }]);
  // The retry must find these three pictures, and not those it was first opened with.
  disk.set(id, sampleRecording({ clickFrames: numberedFrames(3) }));
  await notifications()[0]?.action?.run();
  expect(guides()).toMatchObject([{ steps: [{}, {}, {}] }]);
});

test('an inserted recording stays on disk until it is in its guide or discarded, and is read anew', async () => {
  await addGuide(sampleGuide({ id: 'g', userId: 'anna', steps: [] }));
  const insertAt = { guideId: 'g', afterStepId: undefined, index: 0 };
  const ids = [record(), record()];
  vi.mocked(generateGuideChunk)
    .mockRejectedValueOnce(new Error('Broken'))
    .mockRejectedValueOnce(new Error('Broken'));
  for (const id of ids) {
    disk.set(id, sampleRecording({}, { insertAt }));
    arrive(id);
    await expect.poll(() => notifications()[0]?.message).toBe('Broken');
    // Overwrites the message, so that the next round's poll waits for its own failure and not for
    // this one.
    changeHub({ notifications: notifications().map((entry) => ({ ...entry, message: 'Seen' })) });
  }
  expect(onDisk()).toEqual(ids);
  const [discarded, inserted] = notifications();
  removeNotification(discarded?.id ?? '');
  await expect.poll(onDisk).toEqual([ids[0]]);
  expect(released).toEqual([]);

  disk.set(ids[0] ?? '', sampleRecording({ clickFrames: numberedFrames(3) }, { insertAt }));
  await inserted?.action?.run();
  // Runs the retry of an error that the hub shows after the action; without one, this does
  // nothing.
  currentHub().error?.recovery?.onRetry?.();
  await expect.poll(() => released).toEqual([ids[0]]);
  expect(guides()).toMatchObject([{ id: 'g', steps: [{}, {}, {}] }]);
});

// A recording found on disk is dropped before it is offered if it has neither video nor clicks.
// One that just arrived goes on to the generation, which reports it.
test('an empty recording leaves nothing, and is reported only if it was just finished', async () => {
  const empty = sampleRecording({ clickFrames: [], file: undefined });
  disk.set('left', empty);
  showLibrary();
  await expect.poll(onDisk).toEqual([]);
  expect([notifications(), currentHub().topErrors]).toEqual([[], []]);
  disk.set('finished', empty);
  arrive('finished');
  await expect.poll(() => currentHub().topErrors).toHaveLength(1);
  expect(onDisk()).toEqual([]);
});

// A failed read makes the page forget the id, also as finished. The next search therefore takes it
// up again, and offers it instead of making a guide.
test('a recording that cannot be read is reported, and offered later', async () => {
  const id = record();
  vi.mocked(openRecording).mockRejectedValueOnce(new Error('Broken disk'));
  arrive(id);
  await expect.poll(() => currentHub().topErrors).toHaveLength(1);
  admit('anna');
  loseRecorder();
  await expect.poll(notifications).toMatchObject([{ title: 'Recovered recording' }]);
});
