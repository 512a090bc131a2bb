/** The MP4 job: intro slides, main clip and ending slides, joined, with a soundtrack. */
import type { Compression, Mp4AssemblyRequest, Mp4AssemblyResult, Mp4Options } from '#bridge/media';
import { log } from '../../shell/log';
import { concatInput } from '../ffmpeg-args';
import { type Job, runJob } from '../job';
import { locateFile } from '../shared-files';
import { clipEncoding } from './clip-format';
import { consumeClip } from './drawn-clip';
import { encodeRecording } from './main-clip';
import { returnFinalFile } from './preview';
import { type SlideClips, encodeSlides } from './slides';
import { addSoundtrack } from './soundtrack';

/** Makes an MP4 whose main clip is a recording, or was drawn by the page. */
export async function assembleMp4(
  request: Mp4AssemblyRequest,
  signal?: AbortSignal,
): Promise<Mp4AssemblyResult> {
  // A drawn clip was encoded earlier, so its own compression replaces the one in the request;
  // otherwise the slides might not match it. `consumeClip` encloses the job because the clip's
  // file lies in another job's folder, which must last until the join is done. The clip is
  // released even if the assembly fails.
  if ('clipId' in request) {
    return consumeClip(request.clipId, ({ file, compression }) =>
      runJob({ prefix: 'veldo-video-', signal }, (job) =>
        assembleAround(job, { ...request, compression }, async () => file),
      ),
    );
  }
  // Located before the job opens, so a missing recording fails without creating a folder.
  const { path: file } = locateFile(request.videoFile, 'No video file data provided to convert.');
  return runJob({ prefix: 'veldo-video-', signal }, async (job) => {
    log(`Created temp directory for video processing: ${job.folder}`);
    const recording = { file, frameBackground: request.frameBackground };
    return assembleAround(job, request, (compression) =>
      encodeRecording(job, recording, compression),
    );
  });
}

/**
 * Adds slides and soundtrack to a main clip from any source.
 * @param mainClip returns the path of a clip that is encoded with `clipEncoding`
 */
async function assembleAround(
  job: Job,
  options: Mp4Options,
  mainClip: (compression: Compression) => Promise<string>,
): Promise<Mp4AssemblyResult> {
  const compression = options.compression ?? 'medium';
  log(`[video] Compression mode: ${compression}`);
  log(`[video] Received introSlideDurations: ${JSON.stringify(options.introSlideDurations)}`);
  log(`[video] Number of intro slides: ${options.introSlides.length}`);
  // Slides are finished before the main clip starts, so a bad slide fails the job without the cost
  // of encoding the recording.
  const slides = await encodeSlides(job, options, compression);
  const main = await mainClip(compression);
  const joined = await proceedToConcatenation(job, slides, main, compression);
  const { file, warnings } = await addSoundtrack(job, joined, options);
  // The last check for a cancel before the result is handed over. That has to happen within the
  // job, whose folder is removed as soon as this function settles.
  job.signal.throwIfAborted();
  const result = await returnFinalFile(file);
  return warnings.length ? { ...result, warning: warnings } : result;
}

async function proceedToConcatenation(
  job: Job,
  { intro, ending }: SlideClips,
  main: string,
  compression: Compression,
): Promise<string> {
  // Playing order. Two intro slides and one ending slide are logged as "2 intro + 1 main + 1
  // ending = 4 total".
  const clips = [...intro, main, ...ending];
  const counts = `${intro.length} intro + 1 main + ${ending.length} ending`;
  log(`[video] Concat: ${counts} = ${clips.length} total`);
  const output = job.path('final_output.mp4');
  // For "medium" the streams are copied, which works only because each clip has the same encoding.
  // Other modes encode the joined video again. "+faststart" moves the index to the front, so
  // playback can begin before the whole file is read.
  const args = [
    await concatInput(job.path('concat.txt'), clips),
    compression === 'medium' ? ['-c', 'copy'] : clipEncoding(compression),
    ['-movflags', '+faststart', '-y', output],
  ].flat();
  await job.run('ffmpeg', args, {
    exit: ({ code, stderr }) =>
      `ffmpeg exited with code ${code} during concatenation. Error: ${stderr}`,
    start: (reason) => `Failed to start ffmpeg for concatenation: ${reason}`,
  });
  return output;
}
