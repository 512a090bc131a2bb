/*
 * Runs complete MP4 assemblies on small generated recordings and still slides, then measures the
 * finished file: its streams, length, frame count, pixel colours and loudness. Most tests go
 * through the `assemble` helper, which shares a recording as a file and completes a minimal
 * request, so a test names just what it changes. Where the route matters and not only the picture,
 * a test intercepts or replaces the ffmpeg command. The failure tests also look into the jobs'
 * folder, since a job must remove its own folder however it ends.
 */
import { mkdirSync, readFileSync, readdirSync } from 'node:fs';
import { describe, expect, test, vi } from 'vitest';
import type { RecordingAssemblyRequest } from '#bridge/media';
import {
  type Rgb,
  black,
  colorAt,
  distance,
  generate,
  inspect,
  recording,
  red,
  slide,
  volume,
  white,
} from '../testing/inspect';
import { openPageFolder, share } from '../testing/shared';
import {
  interceptFfmpeg,
  isRunning,
  isolateMediaJobs,
  jobsFolder,
  replaceTool,
  scratchFile,
  scratchPath,
} from '../testing/workspace';
import { assembleMp4 } from './assemble';
import { isPreviewFile, returnFinalFile } from './preview';

vi.mock('electron', () => import('../../shell/testing/electron'));
isolateMediaJobs();
openPageFolder();

const green: Rgb = [20, 180, 60];
const greenSlide = slide(green);
/** What compression and two conversions may change a colour by. A wrong matrix or range changes it by 15 or more. */
const tolerance = 6;

/**
 * `request` is spread last, so a test can replace the shared recording, even with `undefined`.
 * Without `video` the mono recording is used.
 */
async function assemble(request: Partial<RecordingAssemblyRequest>, video?: Buffer) {
  const bufferData = video ?? recording('mono').bufferData;
  const videoFile = await share({ bufferData, name: 'main.webm' });
  return assembleMp4({ videoFile, introSlides: [], includeMusic: false, ...request });
}

/** What the jobs have left, beside the page's own folder. */
const leftFolders = () =>
  readdirSync(jobsFolder()).filter((name) => !name.startsWith('veldo-media-'));

test('slides and a mono recording become one stereo BT.709 video', async () => {
  const { filePath: file, ...result } = await assemble({
    introSlides: [greenSlide, slide(red)],
    introSlideDurations: [500, 0],
    endingSlides: [greenSlide],
  });
  // The rest of the result is compared as a whole, so a `warning` would fail here too.
  expect(result).toEqual({ type: 'video/mp4', url: expect.stringMatching(/_preview_\d+\.mp4$/) });
  expect(isPreviewFile(file)).toBe(true);
  const { video, audio, seconds } = inspect(file);
  expect(video).toMatchObject({ codec_name: 'h264', width: 1920, height: 1080 });
  expect(video).toMatchObject({ r_frame_rate: '30/1', color_space: 'bt709', color_range: 'tv' });
  expect(audio).toMatchObject({ codec_name: 'aac', channels: 2, sample_rate: '44100' });
  // The slide of 500 ms counts 0.5 s, while the duration 0 and the ending slide without one count
  // 3 s each. With the recording's 2.05 s that makes 8.55 s.
  expect(Math.abs(seconds - (0.5 + 3 + 2.05 + 3))).toBeLessThan(0.15);

  // Green lasts until 0.5 s, red until 3.5 s, the recording until 5.55 s, and the ending slide
  // until 8.55 s. By 8.1 s that last green is expected at half its brightness.
  const colors: [number, Rgb][] = [
    [0.3, green],
    [0.7, red],
    [4, white],
    [7.4, green],
    [8.1, [10, 90, 30]],
  ];
  for (const [time, color] of colors) {
    // Brightness is changing at 8.1 s, so a small shift in time alters the colour far more than
    // compression does.
    const limit = time > 8 ? 25 : tolerance;
    expect(distance(colorAt(file, time, 960, 300), color), `at ${time} s`).toBeLessThan(limit);
  }
  // The recording starts at 3.5 s, so 4 to 5 s in the video is 0.5 to 1.5 s in the source. Turning
  // mono into stereo must not change the loudness.
  const ownVolume = volume(scratchFile(recording('mono').bufferData), 0.5, 1.5);
  expect(Math.abs(volume(file, 4, 5) - ownVolume)).toBeLessThan(1);
  expect(volume(file, 0, 3.4)).toBeLessThan(-80);
  expect(volume(file, 6, 8)).toBeLessThan(-80);
});

test.each([
  ['stereo-portrait', 1, [100, 100]],
  ['silent-odd', 1, [960, 4]],
  ['resized', 2, [100, 100]],
] as const)('%s gets a blurred fill in its own colours', async (name, length, [x, y]) => {
  const { filePath: file } = await assemble({ videoFile: await share(recording(name)) });
  const { video, audio, seconds } = inspect(file);
  expect(video).toMatchObject({ width: 1920, height: 1080, r_frame_rate: '30/1' });
  expect(audio).toMatchObject({ channels: 2 });
  expect(Math.abs(seconds - length)).toBeLessThan(0.15);
  // Sampling 0.3 s before the end reads the two-second recording at 1.7 s, late enough to show a
  // fill made after its change of size.
  expect(distance(colorAt(file, length - 0.3, x, y), white)).toBeLessThan(tolerance);
  expect(distance(colorAt(file, length - 0.3, 960, 900), red)).toBeLessThan(tolerance);
});

test('a 16:9 recording skips the fill, and one in BT.601 keeps its colours', async () => {
  // The pattern names the filter that only the blurred fill uses. 320 × 1080 equals 180 × 1920, so
  // this recording already has the shape of the frame.
  interceptFfmpeg('*boxblur*');
  const bufferData = generate('color=0xc81e1e:s=320x180:d=0.3', '-c:v', 'libvpx', '-f', 'webm');
  const { filePath } = await assemble({}, bufferData);
  expect(distance(colorAt(filePath, 0.1, 960, 900), red)).toBeLessThan(tolerance);
});

test.each(['mono', 'resized'] as const)('a frame background surrounds %s', async (name) => {
  const { filePath: file } = await assemble({
    videoFile: await share(recording(name)),
    frameBackground: greenSlide,
  });
  // The background image loops without end, so a count near 60 shows that the overlay stops with
  // the recording.
  expect(Math.abs(inspect(file).frames - 60)).toBeLessThan(5);
  // The framed area is 1574 wide and centred, so it starts at (1920 − 1574) / 2 = 173. The points
  // 160 and 186 lie 13 pixels to either side of that edge.
  expect(distance(colorAt(file, 0.5, 160, 900), green)).toBeLessThan(tolerance);
  expect(distance(colorAt(file, 0.5, 186, 900), red)).toBeLessThan(tolerance);
  expect(distance(colorAt(file, 1.7, 960, 300), white)).toBeLessThan(tolerance);
  // The window is narrower by then, and keeps its shape.
  const side = name === 'resized' ? green : red;
  expect(distance(colorAt(file, 1.7, 400, 900), side)).toBeLessThan(tolerance);
});

test('"max" uses no preset, and encodes the joined video again', async () => {
  // Neither the clips nor the join may match. The silent track is added with `-c:v copy`, which
  // the second pattern does not cover.
  interceptFfmpeg('*-preset*|*"-c copy"*');
  const bufferData = generate('color=black:s=320x180:d=0.2', '-f', 'matroska');
  const slides = { introSlides: [greenSlide], introSlideDurations: [200] };
  const { filePath } = await assemble({ ...slides, compression: 'max' }, bufferData);
  expect(distance(colorAt(filePath, 0.1, 9, 9), green)).toBeLessThan(tolerance);
  expect(distance(colorAt(filePath, 0.3, 9, 9), black)).toBeLessThan(tolerance);
});

describe('failures', () => {
  test('a failed slide ends the other slides', async () => {
    const pidFile = scratchPath();
    // The ending slide fails only once the other process has written its id, so there is surely a
    // running child to end. `exec` keeps that id for the sleep.
    replaceTool(
      'ffmpeg',
      `case "$*" in *ending_slide_0*) until [ -s "${pidFile}" ]; do sleep 0.02; done; echo bad >&2; exit 3;; esac
      echo $$ > "${pidFile}"; exec sleep 600`,
    );
    await expect(
      assemble({ introSlides: [greenSlide], endingSlides: [greenSlide] }),
    ).rejects.toThrow('ffmpeg exited with code 3 for ending slide 0. Error: bad');
    // The job waits for its killed children before the error gets out, so the process must be gone
    // by now.
    expect(isRunning(Number(readFileSync(pidFile, 'utf8')))).toBe(false);
  });

  // The rows fail at different depths: before a job opens, in the main clip, in the framed clip,
  // and in a slide.
  test.each([
    [{ videoFile: undefined }, 'No video file data provided to convert.'],
    [{}, 'ffmpeg main video failed (code ', Buffer.from('?')],
    [{ frameBackground: 'data:image/png;base64,AAAA' }, 'ffmpeg frame bg video failed (code '],
    [{ introSlides: ['data:image/png;base64,AAAA'] }, ' for slide 0. Error: '],
  ])('bad input %# fails the job and leaves nothing', async (request, message, video?: Buffer) => {
    await expect(assemble(request, video)).rejects.toThrow(message);
    expect(leftFolders()).toEqual([]);
  });

  test('a preview copy that cannot be written fails the job', async () => {
    const unreadable = scratchPath();
    // A directory exists at the path but cannot be copied as a file.
    mkdirSync(unreadable);
    await expect(returnFinalFile(unreadable)).rejects.toThrow('Failed to write the finished video');
    expect(leftFolders()).toEqual([]);
  });
});
