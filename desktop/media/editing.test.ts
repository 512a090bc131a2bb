/*
 * Runs trimming, conversion and concatenation through FFmpeg and inspects the files that come out.
 * The helpers trim, convert and join first pass their inputs through share, because the jobs take
 * shared files and not raw bytes. pathOf then turns a result into a path that inspect and colorAt
 * can read. Durations, frame counts and colours are mostly compared with a tolerance, since
 * encoding shifts them slightly.
 */
import { readFileSync } from 'node:fs';
import { describe, expect, test, vi } from 'vitest';
import type { MediaFile } from '#bridge/media';
import { concatenateVideos } from './concatenate';
import { convertToWebm } from './convert';
import { black, colorAt, distance, generate, inspect, recording, red } from './testing/inspect';
import { openPageFolder, pathOf, share } from './testing/shared';
import { isolateMediaJobs, scratchFile } from './testing/workspace';
import { trimVideo } from './trim';

// Vitest hoists this call above the imports, so modules that load Electron get the replacement
// from the shell's testing folder.
vi.mock('electron', () => import('../shell/testing/electron'));
isolateMediaJobs();
openPageFolder();

const garbage: MediaFile = { bufferData: Buffer.from('no video'), name: 'a.webm' };

async function trim(file: MediaFile, startTime: number, endTime: number) {
  return pathOf(await trimVideo({ videoFile: await share(file), startTime, endTime }));
}

const convert = async (file: MediaFile, isFromCamera?: boolean) =>
  convertToWebm({ videoFile: await share(file), isFromCamera });
const join = async (...files: MediaFile[]) =>
  concatenateVideos({ videos: await Promise.all(files.map(share)) });

describe('trim', () => {
  test('keeps both sides of the cut, with their sound', async () => {
    // The times mark what is removed, not what is kept: cutting 0.5 to 1.5 takes out one second,
    // and about 1.05 seconds remain. The name holds a parent folder, a leading dash and a colon,
    // none of which may upset the job.
    const file = await trim({ ...recording('mono'), name: '../-clip:1.mp4' }, 0.5, 1.5);
    const { video, audio, seconds } = inspect(file);
    expect(video).toMatchObject({ codec_name: 'h264', width: 640, height: 360 });
    expect(audio).toMatchObject({ codec_name: 'aac', sample_rate: '44100' });
    expect(Math.abs(seconds - 1.05)).toBeLessThan(0.1);
    // The part before the cut lasts 0.5 seconds, so 0.8 samples the picture after it.
    expect(distance(colorAt(file, 0.8, 300, 300), red)).toBeLessThan(6);
  });

  test('rounds an odd size up, and adds no sound', async () => {
    const { video, audio } = inspect(await trim(recording('silent-odd'), 0, 0.8));
    expect(video).toMatchObject({ width: 1716, height: 944 });
    expect(audio).toBeUndefined();
  });

  test('keeps a still stretch that spans the cut, at 30 frames per second', async () => {
    const { video, frames } = inspect(await trim(recording('still'), 2, 3));
    expect(video?.avg_frame_rate).toBe('30/1');
    // Five seconds remain after the cut of one second, which makes 150 frames at a constant rate.
    // A stretch without changes must still be filled with frames.
    expect(Math.abs(frames - 5 * 30)).toBeLessThan(5);
  });

  test('fits a window that was resized, and loses none of it', async () => {
    const file = await trim(recording('resized'), 0.2, 0.6);
    expect(Math.abs(inspect(file).frames - 1.6 * 30)).toBeLessThan(5);
    // With 0.4 seconds removed, 1.3 here is 1.7 in the recording. Black at x = 10 and red at x =
    // 160 show a picture that was fitted between side bars, not cropped or stretched.
    expect(distance(colorAt(file, 1.3, 10, 150), black)).toBeLessThan(6);
    expect(distance(colorAt(file, 1.3, 160, 150), red)).toBeLessThan(6);
  });

  test.each([
    [recording('mono'), 0, 60, 'Nothing would be left'],
    [recording('still'), 0, 60, 'Nothing would be left'],
    [recording('mono'), 1, 1, 'Invalid trim times provided: start=1, end=1'],
    [recording('mono'), '0', 1, 'Invalid trim times provided: start=0, end=1'],
    [garbage, 0, 1, /^ffmpeg process exited with code \d+\. Error: .*Invalid data/s],
  ])('fails for bad input %#', async (file, start, end, message) => {
    // The cast lets the string '0' past the compiler, because trimVideo has to refuse it at run
    // time even though it would convert to a valid number.
    await expect(trim(file, start as number, end)).rejects.toThrow(message);
  });
});

describe('conversion to WebM', () => {
  test.each(['folder/movie.avi', 'movie.webm'])('%s becomes movie.webm', async (name) => {
    // Both names get the same AVI bytes, so the second shows that the extension does not decide
    // how the input is read.
    const bufferData = generate('testsrc=s=64x48:d=0.3[out0];sine=d=0.3[out1]', '-f', 'avi');
    const result = await convert({ bufferData, name });
    expect(result).toMatchObject({ name: 'movie.webm', type: 'video/webm' });
    const { video, audio } = inspect(pathOf(result));
    expect([video?.codec_name, audio?.codec_name]).toEqual(['vp8', 'opus']);
  });

  test('takes 5.1 sound', async () => {
    // Six channels go in, and the layout filter of the conversion mixes them down to the two that
    // are expected.
    const output = ['-c:a', 'pcm_s16le', '-ac', '6', '-f', 'matroska'];
    const bufferData = generate('testsrc=s=64x48:d=0.3[out0];sine=d=0.3[out1]', ...output);
    const webm = pathOf(await convert({ bufferData, name: 'a.mkv' }));
    expect(inspect(webm).audio).toMatchObject({ channels: 2 });
  });

  test('of a video that is cut off, the rest is converted, unless it is from a camera', async () => {
    const video = generate('testsrc=s=64x48:d=2', '-f', 'avi');
    // Half of the bytes leave a video that breaks off. Without the camera options FFmpeg keeps
    // what it could read; with them, "-xerror" turns the damage into a failure.
    const cutOff = { bufferData: video.subarray(0, video.length / 2), name: 'a.avi' };
    expect(inspect(pathOf(await convert(cutOff))).seconds).toBeLessThan(1.5);
    await expect(convert(cutOff, true)).rejects.toThrow('corrupt input packet');
    // The whole video passes the strict options without losing a frame: testsrc makes 25 per
    // second by default, so two seconds are 50.
    expect(inspect(pathOf(await convert({ ...cutOff, bufferData: video }, true))).frames).toBe(50);
  });

  test('joined clips whose sound overlaps are no damage', async () => {
    // Packets numbered above 20 have 5000 ticks taken off their timestamps, so the sound steps
    // back over what came before. The backslash must reach FFmpeg, where it keeps the comma from
    // separating two filters; hence String.raw.
    const overlap = ['-c:a', 'aac', '-bsf:a', String.raw`setts=ts=TS-gt(N\,20)*5000`];
    const source = 'testsrc=s=64x48:d=2[out0];sine=d=2[out1]';
    const bufferData = generate(source, ...overlap, '-f', 'matroska');
    expect(inspect(pathOf(await convert({ bufferData, name: 'a.mkv' }, true))).frames).toBe(50);
  });

  test('a playlist that poses as a video cannot bring in another file', async () => {
    const other = scratchFile(generate('testsrc=s=64x48:d=0.3', '-f', 'mpegts'), 'other.ts');
    const playlist = `#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\n${other}\n#EXT-X-ENDLIST\n`;
    const file = { bufferData: Buffer.from(playlist), name: 'holiday.avi' };
    // FFmpeg may recognise the playlist and reject its format, or find no permitted format that
    // fits. Either counts as a refusal.
    await expect(convert(file)).rejects.toThrow(/not on whitelist|Invalid data/);
  });

  test('fails for a file that is no video', async () => {
    await expect(convert(garbage)).rejects.toThrow('El proceso de ffmpeg terminó con el código');
  });
});

describe('concatenation', () => {
  test('joins videos of different sizes in their colours, without sound', async () => {
    const file = pathOf(await join(recording('resized'), recording('stereo-portrait')));
    const { video, audio, frames } = inspect(file);
    expect(video).toMatchObject({ width: 1920, height: 1080, r_frame_rate: '30/1' });
    expect(audio).toBeUndefined();
    expect(Math.abs(frames - 3 * 30)).toBeLessThan(6);
    // At 2.5 seconds the portrait clip is showing: red in the middle, with a black bar at x = 100.
    expect(distance(colorAt(file, 2.5, 960, 900), red)).toBeLessThan(6);
    expect(distance(colorAt(file, 2.5, 100, 900), black)).toBeLessThan(6);
  });

  test('returns a single video unchanged, and fails for none or a broken one', async () => {
    // Even garbage comes back intact when it is alone, because no FFmpeg runs. Given twice, it
    // reaches FFmpeg and fails.
    expect(readFileSync(pathOf(await join(garbage)))).toEqual(garbage.bufferData);
    await expect(join()).rejects.toThrow('No video files provided');
    await expect(join(garbage, garbage)).rejects.toThrow('FFmpeg concatenation failed: ');
  });
});
