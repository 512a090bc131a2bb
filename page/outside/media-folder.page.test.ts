/*
 * Sends Blobs into a media folder over a stubbed bridge that records the parts it gets, and loads
 * a finished video from its URL. Each sending test calls `stubDesktop` first, which puts the stub
 * in place and removes it when the test ends.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { loadVideo, withMediaFolder } from './media-folder';
import { mediaFolder } from './testing/media-folder';

/**
 * With parts below 10 MiB this takes at least three, and the five extra bytes leave a remainder
 * for any part size in whole MiB.
 */
const size = 20 * 1024 * 1024 + 5;

function stubDesktop() {
  const received = new Uint8Array(size);
  const lengths: number[] = [];
  // Each part is copied to the position it was sent with, so a lost or misplaced one shows in
  // `received`.
  const writeToMediaFile = vi.fn(async (_id: string, position: number, part: Uint8Array) => {
    received.set(part, position);
    lengths.push(part.length);
  });
  const cancelRequest = vi.fn();
  vi.stubGlobal('desktopApi', { ...mediaFolder, writeToMediaFile, cancelRequest });
  onTestFinished(() => void vi.unstubAllGlobals());
  return { received, lengths, writeToMediaFile, cancelRequest };
}

test('a video crosses in parts that make the whole, and its folder closes with the work', async () => {
  const { received, lengths, cancelRequest } = stubDesktop();
  // The pattern repeats every 251 bytes, a prime, so a part that is off by a power of two does not
  // match by chance.
  const bytes = Uint8Array.from({ length: size }, (_, index) => index % 251);
  const sent = await withMediaFolder(undefined, async (folder) => {
    const file = await folder.send(new Blob([bytes]), 'a.webm');
    // The closing of the folder is seen as a `cancelRequest`: none while the work runs, and one
    // after it.
    expect(cancelRequest).not.toHaveBeenCalled();
    return file;
  });
  expect(sent).toEqual({ fileId: 'a.webm', name: 'a.webm' });
  expect(received.every((value, index) => value === index % 251)).toBe(true);
  expect(lengths.length).toBeGreaterThan(1);
  expect(Math.max(...lengths)).toBeLessThan(10 * 1024 * 1024);
  expect(cancelRequest).toHaveBeenCalledOnce();
});

test('a cancel stops the sending, and a full disk ends it with its reason', async () => {
  const { writeToMediaFile } = stubDesktop();
  const controller = new AbortController();
  const send = (signal?: AbortSignal) =>
    withMediaFolder(signal, (folder) => folder.send(new Blob([new Uint8Array(size)]), 'a'));
  // The first write aborts the signal and itself succeeds, so the rejection can only come from the
  // signal.
  writeToMediaFile.mockImplementationOnce(async () => controller.abort());
  await expect(send(controller.signal)).rejects.toMatchObject({ name: 'AbortError' });
  writeToMediaFile.mockRejectedValue(new Error('ENOSPC: no space left on device'));
  await expect(send()).rejects.toThrow('no space left');
});

test('memory that is collected during a transfer does not end it', async () => {
  const { lengths } = stubDesktop();
  const { gc } = globalThis;
  if (!gc) throw new Error('The browser was started without --expose-gc.');
  // Collects about every millisecond, so that an object which the transfer needs but nothing holds
  // would vanish midway.
  const collecting = setInterval(gc, 1);
  onTestFinished(() => clearInterval(collecting));
  const video = new Blob([new Uint8Array(size)]);
  for (let transfer = 0; transfer < 10; transfer++) {
    await withMediaFolder(undefined, (folder) => folder.send(video, 'a.webm'));
  }
  expect(lengths.reduce((sum, length) => sum + length)).toBe(10 * size);
});

test('a finished video is loaded as a file; one that is gone is an error', async () => {
  const url = URL.createObjectURL(new Blob(['video']));
  const video = { fileId: 'a', name: 'a.mp4', type: 'video/mp4', url } as const;
  const file = await loadVideo(video, 'Own name.webm');
  expect(file).toMatchObject({ name: 'Own name.webm', type: 'video/mp4', size: 5 });
  // A revoked URL can no longer be fetched, which stands for a video that is gone.
  URL.revokeObjectURL(url);
  await expect(loadVideo(video, 'a')).rejects.toThrow('could not be loaded');
});
