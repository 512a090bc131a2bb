/*
 * Tests the import of a YouTube video and the request for its details, with a shell script in the
 * place of yt-dlp and a function in the place of the AI. FFmpeg is real, so the frames come from
 * an actual video. The last test runs the installed yt-dlp to check that it understands the
 * options the script would accept blindly.
 */
import { readFileSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { generate, inspect } from './testing/inspect';
import { isolateMediaJobs, replaceTool, scratchFile, scratchPath } from './testing/workspace';
import { getYoutubeVideoInfo, processYoutubeVideo } from './youtube';

isolateMediaJobs();

const request = { token: 'token', url: 'youtube.com/watch?v=a&list=b', language: 'eu-ES' };

/** Stands in for yt-dlp and the site. Returns a function that lists the arguments of each run. */
function playSite({ seconds = 6, info = '{"title":"Knots","description":"Tie them"}' }) {
  const video = scratchFile(generate(`color=s=64x36:r=1:d=${seconds}`, '-f', 'matroska'));
  const calls = scratchPath();
  // A first argument of `--output` marks a download; other runs print the details. In yt-dlp's
  // output template a literal percent sign is doubled, and `printf` undoes that as yt-dlp would.
  // The name of the jobs' folder contains one.
  replaceTool(
    'yt-dlp',
    `echo "$*" >> "${calls}"
    if [ "$1" = --output ]; then cp "${video}" "$(printf "$2")"; else echo '${info}'; fi`,
  );
  // Each run appends one line. Without `trim`, the last line break would count as another, empty
  // run.
  return () => readFileSync(calls, 'utf8').trim().split('\n');
}

test('the details get their defaults', async () => {
  // An empty title must count as missing, just like the fields that are absent here.
  const calls = playSite({ info: '{"title":"","uploader":"Ana"}' });
  expect(await getYoutubeVideoInfo(request.url)).toEqual({
    success: true,
    title: 'YouTube Video',
    duration: 0,
    description: '',
    thumbnail: null,
    uploader: 'Ana',
  });
  expect(calls()).toEqual([
    `--dump-single-json --no-warnings --no-download --no-playlist -- ${request.url}`,
  ]);
});

test("an import returns the AI's guide with at most 40 frames of the video", async () => {
  const calls = playSite({ seconds: 600 });
  const callProxy = vi.fn().mockResolvedValue('{"guideTitle":"Guide","frames":["own"]}');
  // The answer brings `frames` of its own, which must give way to those taken from the video.
  const { frames, ...rest } = JSON.parse(await processYoutubeVideo(callProxy, request));
  expect(rest).toEqual({
    guideTitle: 'Guide',
    videoFile: null,
    videoTitle: 'Knots',
    videoDescription: 'Tie them',
  });
  expect(frames).toHaveLength(40);
  const { video } = inspect(scratchFile(Buffer.from(frames[0], 'base64')));
  // The source is 64x36, so the frames are enlarged 16 times with their shape kept.
  expect(video).toMatchObject({ codec_name: 'mjpeg', width: 1024, height: 576 });
  const transcript = 'Video Title: Knots';
  const payload = { frames, language: 'eu-ES', transcript, isFirstChunk: true };
  expect(callProxy).toHaveBeenCalledWith('generateVideoChunk', 'token', payload, undefined);
  // The output path differs from run to run, so it is cut off before the comparison.
  expect(calls().map((call) => call.replace(/^--output .*\/yt-\d+\.mp4 /, ''))).toEqual([
    '--format 18 --no-warnings --prefer-free-formats --add-header referer:youtube.com ' +
      `--add-header user-agent:Mozilla/5.0 --no-playlist -- ${request.url}`,
    `--dump-single-json --no-warnings --no-playlist -- ${request.url}`,
  ]);
});

test('unreadable details fail their own request, but not an import', async () => {
  playSite({ info: 'no JSON' });
  expect(await getYoutubeVideoInfo(request.url)).toEqual({
    success: false,
    error: expect.stringMatching(/^Failed to parse video info JSON: /),
  });
  // This answer is an object rather than JSON text, and both must work.
  const result = JSON.parse(await processYoutubeVideo(async () => ({ steps: [] }), request));
  expect(result).toMatchObject({ steps: [], videoTitle: 'YouTube Video Guide' });
  // The default video of 6 seconds gives three frames, so the number follows the length until it
  // reaches the limit of 40.
  expect(result.frames).toHaveLength(3);
});

test.each([
  ['no JSON', /JSON/],
  [null, /no guide/],
])('the AI answer %j fails an import', async (answer, message) => {
  playSite({});
  await expect(processYoutubeVideo(async () => answer, request)).rejects.toThrow(message);
});

// It rejects this URL after it has parsed the options, and before it opens any connection.
test('the real yt-dlp accepts the options, and takes a leading dash as a URL', async () => {
  // Read as an option, this would print the version and succeed. The error about the URL shows
  // that `--` ended the options before it.
  const url = '--version';
  expect(await getYoutubeVideoInfo(url)).toEqual({
    success: false,
    error: expect.stringMatching(/^yt-dlp info failed: .*not a valid URL/s),
  });
  await expect(processYoutubeVideo(vi.fn(), { ...request, url })).rejects.toThrow(
    /^yt-dlp exited with code 1\. Error: .*not a valid URL/s,
  );
});
