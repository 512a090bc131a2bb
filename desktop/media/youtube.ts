/*
 * Runs yt-dlp inside `runJob` for two purposes: to return a video's details, or to download the
 * video, take frames from it and have the AI service turn them into a guide. Both go through
 * `readInfo` and `ytDlpArgs`, so the reading of the output and the handling of the URL are the
 * same. They differ in failure: the details come back with `success: false`, while an import logs
 * the error and throws it again. An import must keep its order, since the frames need the
 * downloaded file and the payload needs both the frames and the title.
 */
import type { YoutubeInfoResult } from '#bridge/media';
import type { CallProxy } from '#model/ai/protocol';
import { messageOf } from '#model/errors';
import { stringOr } from '#model/json';
import { log } from '../shell/log';
import { buildSetting } from '../shell/settings/build-settings';
import { extractFramesFromVideoToTemp } from './extract-frames';
import { escapePlaceholders } from './files';
import { type FailureMessages, type Job, runJob } from './job';

const defaultDomain = 'youtube.com';
/** YouTube's id of the 360p MP4 format. */
const mp4At360p = '18';
const frameCount = 40;
/**
 * `--dump-single-json` makes yt-dlp print one JSON document, which `readInfo` parses as a whole.
 * It also implies a simulated run, so `readTexts` gets by without `--no-download`.
 */
const infoOptions = ['--dump-single-json', '--no-warnings'];

const infoMessages: FailureMessages = {
  exit: ({ stderr }) => `yt-dlp info failed: ${stderr}`,
  start: (reason) => reason,
};

const downloadMessages: FailureMessages = {
  exit: ({ code, stderr }) => `yt-dlp exited with code ${code}. Error: ${stderr}`,
  start: (reason) => `Failed to start yt-dlp: ${reason}`,
};

export interface YoutubeImport {
  readonly token: string;
  readonly url: string;
  readonly language: string;
}

/** Reads a video's details without downloading it. Never rejects. */
export async function getYoutubeVideoInfo(
  url: string,
  signal?: AbortSignal,
): Promise<YoutubeInfoResult> {
  log(`[youtube:getInfo] Getting info for URL: ${url}`);
  try {
    const info = await runJob({ prefix: 'yt-', signal }, (job) =>
      readInfo(job, [...infoOptions, '--no-download'], url),
    );
    const title = info.title ?? 'YouTube Video';
    log(`[youtube:getInfo] Video info retrieved: title="${title}", duration=${info.duration}s`);
    // `title` comes after the spread, so that the default replaces a null title from `info`.
    return { success: true, ...info, title };
  } catch (error) {
    log(`[youtube:getInfo] Error: ${messageOf(error)}`);
    return { success: false, error: messageOf(error) };
  }
}

/** Downloads a video and has the AI service write a guide from its frames. Returns both as JSON. */
export async function processYoutubeVideo(
  callProxy: CallProxy,
  { token, url, language }: YoutubeImport,
  signal?: AbortSignal,
): Promise<string> {
  log(`[youtube:process] Starting processing for URL: ${url}`);
  const cleanup = {
    failed: (_: string, reason: string) => `[youtube:process] Error deleting temp file: ${reason}`,
  };
  try {
    return await runJob({ prefix: 'yt-', signal, cleanup }, async (job) => {
      const video = await download(job, url);
      const frames = await extractFramesFromVideoToTemp(video, frameCount, job.signal);
      log(`[youtube:process] Extracted ${frames.length} frames.`);
      // This is a second run of yt-dlp, as the download prints no JSON. It comes after the frames,
      // so a failed download ends the import before it.
      const texts = await readTexts(job, url);
      const transcript = `Video Title: ${texts.videoTitle}`;
      const payload = { frames, language, transcript, isFirstChunk: true };
      const guide = parseGuide(await callProxy('generateVideoChunk', token, payload, signal));
      log(`[youtube:process] Deleting temporary video file: ${video}`);
      // Later members win: if the guide has its own `frames` or `videoTitle`, the values known
      // here replace them.
      return JSON.stringify({ ...guide, frames, videoFile: null, ...texts });
    });
  } catch (error) {
    log(`[youtube:process] Error: ${messageOf(error)}`);
    throw error;
  }
}

/** A link copied from a playlist means its video. After "--" not even a leading dash makes the URL an option. */
function ytDlpArgs(options: readonly string[], url: string): string[] {
  return [...options, '--no-playlist', '--', url];
}

async function download(job: Job, url: string): Promise<string> {
  const video = job.path(`yt-${Date.now()}.mp4`);
  // yt-dlp reads `--output` as a template with `%(...)s` fields, hence the escaping of a path that
  // is meant literally. `flat` turns the groups into the plain argument list that a process takes.
  const options = [
    ['--output', escapePlaceholders(video), '--format', mp4At360p],
    ['--no-warnings', '--prefer-free-formats'],
    ['--add-header', `referer:${buildSetting('YOUTUBE_DOMAIN') ?? defaultDomain}`],
    ['--add-header', 'user-agent:Mozilla/5.0'],
  ].flat();
  await job.run('yt-dlp', ytDlpArgs(options, url), downloadMessages);
  return video;
}

async function readInfo(job: Job, options: readonly string[], url: string) {
  const { stdout } = await job.run('yt-dlp', ytDlpArgs(options, url), infoMessages);
  try {
    // The destructuring belongs in the `try`: the output `null` is valid JSON but throws here, and
    // is then reported like malformed output.
    const { title, duration, description, thumbnail, uploader } = JSON.parse(stdout);
    // Members of the wrong type fall back instead of failing. An empty title becomes null, so that
    // the `??` of both callers applies: `""` ends as "YouTube Video" in one and "YouTube Video
    // Guide" in the other.
    return {
      title: stringOr(title, '') || null,
      duration: typeof duration === 'number' ? duration : 0,
      description: stringOr(description, ''),
      thumbnail: stringOr(thumbnail, '') || null,
      uploader: stringOr(uploader, '') || null,
    };
  } catch (cause) {
    throw new Error(`Failed to parse video info JSON: ${messageOf(cause)}`, { cause });
  }
}

/** The guide can be written without the title and description, so a failure is only logged. */
async function readTexts(job: Job, url: string) {
  const info = await readInfo(job, infoOptions, url).catch((error: unknown) => {
    // An abort must end the import. Without this line it would pass for a missing title, and the
    // job would go on to the AI call.
    job.signal.throwIfAborted();
    log(`[youtube:process] Failed to get video info: ${messageOf(error)}`);
    return undefined;
  });
  return {
    videoTitle: info?.title ?? 'YouTube Video Guide',
    videoDescription: info?.description ?? '',
  };
}

function parseGuide(result: unknown): object {
  const guide: unknown = typeof result === 'string' ? JSON.parse(result) : result;
  // `typeof null` is "object" too, so null needs the second test. An array passes.
  if (typeof guide !== 'object' || !guide) throw new Error('The AI service returned no guide.');
  return guide;
}
