/** Clips are joined by stream copy and then share one header, so all of them must be encoded alike. */
import type { Compression } from '#bridge/media';
import { bt709Tags, decimal, frameRate, fullHd, sampleRate, toBt709 } from '../ffmpeg-args';
import type { Job } from '../job';
import { probe } from '../probe';

/** Endless stereo silence, for a clip without sound of its own. */
// prettier-ignore
export const silenceInput = [
  '-f', 'lavfi', '-i', `anullsrc=channel_layout=stereo:sample_rate=${sampleRate}`,
];

/** Turns an image into an endless Full HD video. It is converted once, where "-loop 1" would do so for each frame. */
export const stillImage = [
  `scale=${fullHd.width}:${fullHd.height}`,
  toBt709,
  'setsar=1',
  'loop=loop=-1:size=1',
  `settb=1/${frameRate}`,
  'setpts=N',
].join(',');

const soundEncoding = ['-c:a', 'aac', '-ar', String(sampleRate), '-ac', '2'];

/** The output options of every clip. Its picture must already be Full HD, BT.709, limited range, with square pixels. */
export function clipEncoding(compression: Compression): string[] {
  return [
    ['-c:v', 'libx264'],
    compression === 'medium' ? ['-preset', 'ultrafast'] : [],
    ['-pix_fmt', 'yuv420p', '-r', String(frameRate)],
    bt709Tags,
    soundEncoding,
  ].flat();
}

/**
 * Gives a clip without sound silence of its own length, and returns the new clip's path. "-shortest" would be
 * simpler, but with FFmpeg 7 the silence can run on for a second after the picture.
 */
export async function addSilence(job: Job, clip: string): Promise<string> {
  const seconds = (await probe(job, clip))?.duration ?? 0;
  const output = job.path('main_video_processed.mp4');
  const args = [
    ['-i', clip, ...silenceInput, '-c:v', 'copy', ...soundEncoding],
    ['-t', decimal(seconds), '-y', output],
  ].flat();
  await job.run('ffmpeg', args, {
    exit: ({ code, stderr }) => `ffmpeg silent track failed (code ${code}): ${stderr}`,
    start: (reason) => `Failed to start ffmpeg: ${reason}`,
  });
  return output;
}
