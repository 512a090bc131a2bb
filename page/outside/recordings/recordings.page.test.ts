/*
 * Drives a `RecordingWriter` as a recording would, with pictures and parts of a video, and reads
 * the outcome back through `openRecording`, from real browser storage. The tests cover a normal
 * run, a full disk, keeping pictures without the video, and a folder that cannot be opened.
 * Writing goes on in the background, so `saved` is awaited before the disk is inspected.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { ClickFrame, RecordingResult } from '#model/capture/records';
import { WorkerPool } from '#page/drawing/pool/worker-pool';
import { removePrivateFiles } from '../private-files';
import { openRecording, recordingsOf, removeRecording, runningRecordings } from './recordings';
import { sampleConfig } from './testing/sample-config';
import { videoFolder } from './video-folder';
import { RecordingWriter } from './writer';

/** The id of a cluster, without which a video has no picture. */
const cluster = new Uint8Array([0x1f, 0x43, 0xb6, 0x75]);
const picture = (text: string): ClickFrame => ({ frame: new Blob([text]), width: 16, height: 9 });
/**
 * Carries no video: the tests hand that over through `appendVideo`.
 */
const result = (clickFrames: readonly ClickFrame[]): RecordingResult => ({
  file: undefined,
  transcript: '',
  clickFrames,
  clickCount: clickFrames.length,
  videoDimensions: { width: 16, height: 9 },
  withCamera: false,
  hasAudio: false,
});

async function namesIn(folder: string): Promise<string[]> {
  const root = await navigator.storage.getDirectory();
  const names: string[] = [];
  // A missing folder counts as empty, as does a plain file of that name.
  const handle = await root.getDirectoryHandle(folder).catch(() => undefined);
  for await (const name of handle?.keys() ?? []) names.push(name);
  return names;
}
/** The texts of a stored recording's pictures and video. */
async function contentOf(id: string) {
  // A recording that does not exist gives no pictures and an undefined video. Otherwise the four
  // bytes of the cluster id are cut off, leaving readable text.
  const { file, clickFrames } = (await openRecording(id))?.result ?? {};
  return {
    pictures: await Promise.all((clickFrames ?? []).map(({ frame }) => frame.text())),
    video: await file?.slice(cluster.length).text(),
  };
}
/** Refuses every write of pictures and video until the returned function is called. */
function fillDisk(): () => void {
  const error = new DOMException('No room', 'QuotaExceededError');
  const mocks = [
    vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
      throw error;
    }),
    vi.spyOn(WorkerPool.prototype, 'run').mockRejectedValue(error),
  ];
  // Restores just these two, so a test's silenced console stays silent.
  return () => mocks.forEach((mock) => mock.mockRestore());
}

// Mocks go first, so that the clean-up meets real storage. Recordings are removed one by one
// because `removeRecordingsOf` skips those that this page still marks as running.
afterEach(async () => {
  vi.restoreAllMocks();
  for (const id of await recordingsOf('anna')) await removeRecording(id);
});

test('a recording is on disk as the panel shows it, survives a start, and leaves nothing when discarded', async () => {
  const writer = new RecordingWriter(sampleConfig);
  const { id } = writer;
  const [one, two, three] = ['1', '2', '3'].map(picture);
  if (!one || !two || !three) throw new Error('No pictures');
  writer.appendVideo(new Blob([cluster, 'first, ']));
  writer.update([one, two, three], true);
  await writer.saved();
  const blurred = { ...three, frame: new Blob(['3 blurred']), description: 'Typed' };
  // Drops the second picture, replaces the third and puts it before the first. The stored order
  // must follow this list, not the order in which pictures were added.
  writer.update([blurred, one], true);
  writer.appendVideo(new Blob(['second']));
  await writer.saved();
  // Stands for the next launch, which must spare the folder of videos.
  await removePrivateFiles();

  expect(await contentOf(id)).toEqual({ pictures: ['3 blurred', '1'], video: 'first, second' });
  const { result: stored, ...options } = (await openRecording(id)) ?? {};
  expect(options).toMatchObject({ userId: 'anna', language: 'en', autoFocus: true });
  // Colons in the time would not match.
  expect(stored?.file?.name).toMatch(/^recording-[\dT-]+\.\d{3}Z\.webm$/);
  expect(stored).toMatchObject({ hasAudio: true, clickFrames: [{ description: 'Typed' }, {}] });
  // Other recordings may be listed too, as a mark lasts as long as the page.
  expect(await runningRecordings()).toContain(id);

  await writer.discard();
  expect(await openRecording(id)).toBeUndefined();
  expect(await namesIn(videoFolder)).toEqual([]);
});

test('what a full disk refuses stays in memory, and is written once there is room', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const states: boolean[] = [];
  const writer = new RecordingWriter(sampleConfig, (isFailing) => states.push(isFailing));
  writer.appendVideo(new Blob([cluster, 'first, ']));
  writer.update([picture('1')], false);
  await writer.saved();

  const makeRoom = fillDisk();
  writer.appendVideo(new Blob(['second']));
  // The whole video is returned although its second part was refused.
  expect(await (await writer.completeVideo()).slice(cluster.length).text()).toBe('first, second');
  await expect(writer.finish(result([picture('2')]))).rejects.toThrow('No room');
  // Both the video and the picture were refused, but the failure is reported once.
  expect(states).toEqual([true]);
  const text = await writer.useVideo((file) => file.slice(cluster.length).text());
  expect(text).toBe('first, second');

  makeRoom();
  await writer.saved();
  expect(states).toEqual([true, false]);
  // The list given to `finish` replaced the earlier one, so picture 1 is gone.
  expect(await contentOf(writer.id)).toEqual({ pictures: ['2'], video: 'first, second' });
});

test('without room for the video, the pictures can be kept alone', async () => {
  const writer = new RecordingWriter(sampleConfig);
  writer.appendVideo(new Blob([cluster, 'video']));
  await writer.completeVideo();
  await writer.finish(result([picture('1')]));
  await writer.finishWithoutVideo();
  expect(await openRecording(writer.id)).toMatchObject({ noAiDescriptions: true });
  // The video is gone from the record and, as the next line checks, from the folder.
  expect(await contentOf(writer.id)).toEqual({ pictures: ['1'], video: undefined });
  expect(await namesIn(videoFolder)).toEqual([]);
});

test('where no file can be opened, the video stays in memory until the end', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const root = await navigator.storage.getDirectory();
  await root.removeEntry(videoFolder, { recursive: true }).catch(() => {});
  // A plain file now has the folder's name, so opening the folder fails. The folder had to go
  // first, as one name cannot be both.
  await root.getFileHandle(videoFolder, { create: true });
  const writer = new RecordingWriter(sampleConfig);
  writer.appendVideo(new Blob([cluster, 'first, ']));
  writer.update([picture('1')], false);
  await writer.saved();
  // The pictures do not wait for the video.
  expect(await contentOf(writer.id)).toEqual({ pictures: ['1'], video: undefined });
  expect(log.mock.lastCall?.[0]).toMatch('no file can be opened');

  writer.appendVideo(new Blob(['second']));
  await writer.completeVideo();
  // With no folder to read from, the video comes from the record itself.
  expect(await contentOf(writer.id)).toEqual({ pictures: ['1'], video: 'first, second' });
  // Otherwise no later test could create the folder.
  await root.removeEntry(videoFolder);
});
