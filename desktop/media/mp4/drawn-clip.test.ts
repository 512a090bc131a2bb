/*
 * Takes a page-drawn clip through its life: begun, fed with batches of patches, ended, and then
 * used by an MP4, cancelled or failed. `beginClip` stays pending all that time, so `begin` hands
 * back its promise as `closed` together with a way to cancel. The tests share one clip id and the
 * module's map of clips, so each must wait for `closed` before the next can begin.
 */
import { existsSync, readFileSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import type { Rect } from '#model/geometry';
import { type FrameBatch, rgbaToYuv, VIDEO_SIZE } from '#model/video-frames';
import { type Rgb, colorAt, distance, inspect, red, slide } from '../testing/inspect';
import { isRunning, isolateMediaJobs, replaceTool, scratchPath } from '../testing/workspace';
import { assembleMp4 } from './assemble';
import { addFrames, beginClip, consumeClip, endClip } from './drawn-clip';

vi.mock('electron', () => import('../../shell/testing/electron'));

// This also fails a test that leaves its clip behind.
isolateMediaJobs();

const green: Rgb = [20, 180, 60];
const whole: Rect = { x: 0, y: 0, ...VIDEO_SIZE };
/**
 * Reaches exactly to the right and bottom edges: 1800 + 120 = 1920 and 1000 + 80 = 1080.
 */
const corner: Rect = { x: 1800, y: 1000, width: 120, height: 80 };

/** Fills a rectangle, and holds the picture for the remaining frames. */
function batchOf(rect: Rect, color: Rgb, frameCount: number): FrameBatch {
  // Four bytes per pixel; `Buffer.alloc` repeats the colour, made opaque, over the whole
  // rectangle.
  const rgba = Buffer.alloc(4 * rect.width * rect.height, Buffer.from([...color, 255]));
  const frames = Array.from({ length: frameCount }, (_, index) => (index === 0 ? [rect] : []));
  return { frames, pixels: rgbaToYuv(new Uint8ClampedArray(rgba), rect) };
}

function begin() {
  const request = new AbortController();
  // Turns a rejection into a value, so a cancel or failure that comes before the test awaits
  // `closed` is not an unhandled rejection.
  const closed = beginClip('clip', 'medium', request.signal).catch((error: unknown) => error);
  return { closed, cancel: () => request.abort() };
}

test('patched frames become a clip in the colours of the slides around it', async () => {
  const { closed } = begin();
  await addFrames('clip', batchOf(whole, green, 12));
  await addFrames('clip', batchOf(corner, red, 12));
  await endClip('clip');
  const request = { clipId: 'clip', introSlideDurations: [400], includeMusic: false };
  const { filePath: file } = await assembleMp4({ ...request, introSlides: [slide(green)] });

  const { video, audio, frames, seconds } = inspect(file);
  expect(video).toMatchObject({ codec_name: 'h264', color_space: 'bt709', color_range: 'tv' });
  expect(audio).toMatchObject({ codec_name: 'aac', channels: 2 });
  // The slide's 400 ms are 12 frames at 30 per second, followed by two batches of 12.
  expect(frames).toBe(36);
  expect(Math.abs(seconds - 1.2)).toBeLessThan(0.1);
  for (const time of [0.2, 0.6])
    expect(distance(colorAt(file, time, 1900, 1060), green)).toBeLessThan(3);
  // The second batch shows from 0.8 s. x = 1900 lies inside its rectangle; x = 1780 lies 20 pixels
  // left of it and must keep the green of the earlier frame.
  expect(distance(colorAt(file, 1, 1900, 1060), red)).toBeLessThan(6);
  expect(distance(colorAt(file, 1, 1780, 1060), green)).toBeLessThan(6);
  // Using the clip releases it, but it leaves the map only while closing, so this wait must
  // precede the second attempt.
  expect(await closed).toBeUndefined();
  await expect(assembleMp4({ ...request, introSlides: [] })).rejects.toThrow('no such clip');
});

test('rectangles outside the frame, off the grid or without their pixels are refused', async () => {
  const { closed, cancel } = begin();
  const { pixels } = batchOf(corner, red, 1);
  // In turn: past the right edge (1802 + 120 = 1922), above the top, on an odd column, on half a
  // pixel, and with twice the pixels that its height needs.
  for (const change of [{ x: 1802 }, { y: -2 }, { x: 1 }, { y: 0.5 }, { height: 40 }]) {
    const batch = { frames: [[{ ...corner, ...change }]], pixels };
    await expect(addFrames('clip', batch)).rejects.toThrow('do not fit');
  }
  cancel();
  await closed;
});

test('a cancel ends FFmpeg, and the batch that waits for it', async () => {
  const pidFile = scratchPath();
  replaceTool(
    'ffmpeg',
    `echo $$ > "${pidFile}.new"; mv "${pidFile}.new" "${pidFile}"; exec sleep 600`,
  );
  const { closed, cancel } = begin();
  const waiting = addFrames('clip', batchOf(whole, green, 30)).catch((error: unknown) => error);
  await vi.waitUntil(() => existsSync(pidFile), 30_000);
  cancel();
  expect(await waiting).toMatchObject({ name: 'AbortError' });
  await closed;
  expect(isRunning(Number(readFileSync(pidFile, 'utf8')))).toBe(false);
});

test('a cancel removes a finished clip that no MP4 has used', async () => {
  const { closed, cancel } = begin();
  await addFrames('clip', batchOf(whole, green, 1));
  await endClip('clip');
  // `endClip` has already succeeded, so only the wait for a consumer is left to interrupt.
  cancel();
  await closed;
  await expect(consumeClip('clip', vi.fn())).rejects.toThrow('no such clip');
});

test("FFmpeg's failure fails the waiting batch and the clip with its message", async () => {
  replaceTool('ffmpeg', 'echo disk full >&2; exit 3');
  const { closed } = begin();
  // No frames are read here either; the batch ends because it races against the encoding. No
  // cancel is needed, as a failed encoding closes the clip.
  await expect(addFrames('clip', batchOf(whole, green, 30))).rejects.toThrow('(code 3): disk full');
  expect(await closed).toMatchObject({ message: expect.stringContaining('disk full') });
});
