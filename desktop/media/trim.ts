/*
 * Cuts the stretch between two times out of a shared video and joins what is left into a new MP4
 * in the same job's folder. A probe of the input decides the picture size and whether sound is
 * mapped, and a second probe of the output confirms that a picture remains. The page gets its URL
 * only after both the run and that check have succeeded.
 */
import { type EncodedVideo, NOTHING_LEFT_AFTER_TRIM, type TrimRequest } from '#bridge/media';
import { messageOf } from '#model/errors';
import type { Size } from '#model/geometry';
import { log } from '../shell/log';
import {
  bt709Tags,
  decimal,
  frameRate,
  fullHd,
  letterbox,
  resizableInput,
  sampleRate,
} from './ffmpeg-args';
import type { FailureMessages, Job } from './job';
import { probe } from './probe';
import { locateFile, newVideo } from './shared-files';

const messages: FailureMessages = {
  exit: ({ code, stderr }) => `ffmpeg process exited with code ${code}. Error: ${stderr}`,
  start: (reason) => `Failed to start ffmpeg process: ${reason}`,
};

/** Removes a stretch from a video and returns the rest as MP4. */
export async function trimVideo(request: TrimRequest): Promise<EncodedVideo> {
  const message = 'No video file data provided for trimming.';
  const { path, job } = locateFile(request?.videoFile, message);
  const { videoFile, startTime, endTime } = request;
  // Each comparison with NaN is false, so `>=` alone would let it through. Equal times are refused
  // too, as they would remove nothing.
  if (!Number.isFinite(startTime) || !Number.isFinite(endTime) || startTime >= endTime) {
    throw new Error(`Invalid trim times provided: start=${startTime}, end=${endTime}`);
  }
  const output = newVideo(job, videoFile.name, 'video/mp4');
  try {
    await cut(job, path, output.path, request);
    return output.share();
  } catch (error) {
    log(messageOf(error));
    throw error;
  }
}

async function cut(job: Job, input: string, output: string, request: TrimRequest): Promise<void> {
  const info = await probe(job, input);
  // If the probe finds nothing, sound is assumed and the size falls back to full HD.
  const hasAudio = info?.audio !== 'none';
  const { width, height } = info?.size ?? fullHd;
  log(`[trim] Probe: audio=${hasAudio}, resolution=${width}x${height}`);
  // The yuv420p format stores colour at half the width and height, so both sides must be even:
  // 641x480 becomes 642x480.
  const size = { width: width + (width % 2), height: height + (height % 2) };
  log(`[trim] Using fixed even dimensions: ${size.width}x${size.height}`);
  log(
    hasAudio
      ? 'Video has audio stream. Trimming both video and audio.'
      : 'Video has no audio stream. Trimming video only.',
  );

  // `[outa]` exists only in the graph with sound, so this choice and the one in `trimGraph` must
  // rest on the same flag.
  const audio = hasAudio ? ['-map', '[outa]', '-c:a', 'aac', '-ar', String(sampleRate)] : ['-an'];
  const args = [
    resizableInput(input),
    ['-filter_complex', trimGraph(request, size, hasAudio), '-map', '[outv]'],
    audio,
    ['-c:v', 'libx264', '-preset', 'ultrafast', '-pix_fmt', 'yuv420p', '-r', String(frameRate)],
    bt709Tags,
    ['-y', output],
  ].flat();
  log(`[trim] Spawning ffmpeg with args: ${args.join(' ')}`);
  await job.run('ffmpeg', args, messages);

  // FFmpeg reports success even then, and the result would replace the recording.
  if (!(await probe(job, output))?.size) throw new Error(NOTHING_LEFT_AFTER_TRIM);
  log('ffmpeg trimming process completed successfully.');
}

/**
 * For a cut from 2 to 5 in a video of 10 seconds, the first branch keeps 0 to 2 and the second 5
 * to 10. `setpts` restarts each at zero, and `concat` joins them to 7 seconds.
 */
function trimGraph({ startTime, endTime }: TrimRequest, size: Size, hasAudio: boolean): string {
  // Chromium records a frame only when the screen changes. Without `fps`, still stretches at the cut are lost.
  const picture = `${letterbox(size, 'bt709')},fps=${frameRate}`;
  const before = `end=${decimal(startTime)}`;
  const after = `start=${decimal(endTime)}`;
  const video = [
    `[0:v]${picture},split[first][second]`,
    `[first]trim=${before},setpts=PTS-STARTPTS[v1]`,
    `[second]trim=${after},setpts=PTS-STARTPTS[v2]`,
  ];
  if (!hasAudio) return [...video, '[v1][v2]concat=n=2:v=1:a=0[outv]'].join(';');
  return [
    ...video,
    `[0:a]atrim=${before},asetpts=PTS-STARTPTS[a1]`,
    `[0:a]atrim=${after},asetpts=PTS-STARTPTS[a2]`,
    '[v1][a1][v2][a2]concat=n=2:v=1:a=1[outv][outa]',
  ].join(';');
}
