import { expect, test, vi } from 'vitest';
import { extractFrames, frameTimes } from './video-frames';

const { signal } = new AbortController();

/** Like every recording, it has no duration in its header. */
async function record(): Promise<Blob> {
  const canvas = Object.assign(document.createElement('canvas'), { width: 64, height: 48 });
  const context = canvas.getContext('2d');
  const recorder = new MediaRecorder(canvas.captureStream(), { mimeType: 'video/webm' });
  const parts: Blob[] = [];
  recorder.addEventListener('dataavailable', ({ data }) => data.size > 0 && parts.push(data));
  recorder.start(50);
  while (parts.length < 5) {
    context?.fillRect(0, 0, 64, 48);
    await new Promise(requestAnimationFrame);
  }
  recorder.stop();
  await new Promise((resolve) => recorder.addEventListener('stop', resolve));
  return new Blob(parts, { type: 'video/webm' });
}

test('the times are even, and a very short video repeats its end', () => {
  expect(frameTimes(600, 4)).toEqual([0, 150, 300, 450]);
  expect(frameTimes(0.15, 4)).toEqual([0, 0.1, 0.15, 0.15]);
});

test('a short recording of unknown duration gives all its pictures', async () => {
  const { frames, ...size } = await extractFrames(await record(), 20, signal);
  expect(frames.map(({ type }) => type)).toEqual(Array(20).fill('image/png'));
  expect(size).toEqual({ width: 64, height: 48 });
});

test('a first picture that is not usable yet is waited for', async () => {
  const early = new DOMException('The image source is not usable.', 'InvalidStateError');
  const create = vi.spyOn(window, 'VideoFrame').mockImplementationOnce(function () {
    create.mockRestore();
    throw early;
  });
  expect((await extractFrames(await record(), 2, signal)).frames).toHaveLength(2);
});

test('a file that is no video fails at once', async () => {
  await expect(extractFrames(new Blob(['text']), 20, signal)).rejects.toThrow('Error al cargar');
});
