import { expect, test, vi } from 'vitest';
import { currentFrame } from '#page/drawing/video-frame';
import { isPlayable } from '#page/outside/recordings/video-folder';
import type { FrameCopy } from './frame-pixels';
import { VideoRecorder } from './video-recorder';

const size = { codedWidth: 1280, codedHeight: 720 };
const fail = (event: Event) => {
  throw new Error(`Unexpected "${event.type}"`);
};
const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

function greyFrame(brightness: number): FrameCopy {
  const { codedWidth, codedHeight } = size;
  const layout = [{ offset: 0, stride: codedWidth * 4 }];
  const data = new Uint8Array(codedWidth * codedHeight * 4).fill(brightness);
  const timestamp = performance.now() * 1000;
  return { data, init: { format: 'RGBX', ...size, timestamp, layout }, capturedAt: Date.now() };
}

/** The brightness of the video's last picture. */
async function endOf(file: Blob | undefined): Promise<number | undefined> {
  if (!file) throw new Error('There is no video.');
  const video = document.createElement('video');
  video.src = URL.createObjectURL(file);
  await new Promise((resolve, reject) => {
    video.addEventListener('error', () => reject(new Error(video.error?.message)));
    video.addEventListener('loadeddata', () => (video.currentTime = 1e101));
    video.addEventListener('seeked', resolve);
  });
  const context = new OffscreenCanvas(1, 1).getContext('2d');
  const frame = await currentFrame(video);
  context?.drawImage(frame, 0, 0);
  frame.close();
  return context?.getImageData(0, 0, 1, 1).data[0];
}

test('a video contains its last frame, however soon it ends', async () => {
  const video = new VideoRecorder([], fail);
  for (const brightness of [40, 80, 120, 160, 200]) {
    await video.add(greyFrame(brightness));
    await pause(30);
  }
  await video.finish();
  expect(Math.abs(((await endOf(await video.result)) ?? 0) - 200)).toBeLessThan(10);
});

test('a video keeps its only frame if it is paused before that is encoded', async () => {
  const video = new VideoRecorder([], fail);
  await video.add(greyFrame(200));
  await pause(5);
  video.pause();
  const startedAt = performance.now();
  await video.finish();
  expect(Math.abs(((await endOf(await video.result)) ?? 0) - 200)).toBeLessThan(10);
  // Otherwise it has given up waiting.
  expect(performance.now() - startedAt).toBeLessThan(25_000);
});

test('without a frame there is no video, and nothing to wait for', async () => {
  const video = new VideoRecorder([], fail);
  video.pause();
  await video.add(greyFrame(40));
  const startedAt = performance.now();
  await video.finish();
  expect(await video.result).toBeUndefined();
  expect(performance.now() - startedAt).toBeLessThan(5000);
});

test('a frame is handed over although the screen then stands still', async () => {
  const parts: Blob[] = [];
  const video = new VideoRecorder([], fail, {
    appendVideo: (part) => void parts.push(part),
    completeVideo: async () => new File(parts, 'take.webm'),
  });
  await video.add(greyFrame(200));
  await expect.poll(() => isPlayable(new Blob(parts))).toBe(true);
  await video.finish();
});

test('a still screen is encoded only now and then, and a change at once', async () => {
  const write = vi.spyOn(WritableStreamDefaultWriter.prototype, 'write');
  const video = new VideoRecorder([], fail);
  await video.add(greyFrame(40));
  const startedAt = performance.now();
  for (let index = 0; index < 50; index++) {
    await video.add(greyFrame(40), true);
    await pause(10);
  }
  const most = 3 + (performance.now() - startedAt) / 100;
  expect(write.mock.calls.length).toBeLessThan(most);
  write.mockRestore();
  await video.add(greyFrame(200));
  await video.finish();
  expect(Math.abs(((await endOf(await video.result)) ?? 0) - 200)).toBeLessThan(10);
});
