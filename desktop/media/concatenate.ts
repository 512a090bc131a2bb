/*
 * Brings every input to the same size, frame rate and colour matrix inside one FFmpeg filter
 * graph, then joins the pictures and encodes them as VP8. The job that holds the first video runs
 * the command and takes the output; the other videos contribute only their paths.
 */
import type { ConcatenationRequest, SharedFile } from '#bridge/media';
import { log } from '../shell/log';
import { frameRate, fullHd, letterbox, resizableInput, vp8Encoder } from './ffmpeg-args';
import type { FailureMessages } from './job';
import { locateFile, newVideo } from './shared-files';

const noVideos = 'No video files provided for concatenation.';

const messages: FailureMessages = {
  exit({ code, stderr }) {
    log(`[concat] FFmpeg failed with code ${code}: ${stderr}`);
    return `FFmpeg concatenation failed: ${stderr}`;
  },
  start: (reason) => `Failed to start ffmpeg: ${reason}`,
};

/** Joins videos into one Full HD WebM without sound. A single video is returned as it is. */
export async function concatenateVideos(request: ConcatenationRequest): Promise<SharedFile> {
  // A missing request or an empty list leaves first undefined, and locateFile then fails with
  // noVideos before the shortcut for a single video is reached.
  const [first, ...others] = request?.videos ?? [];
  const { path, job } = locateFile(first, noVideos);
  if (first && !others.length) return first;
  const inputs = [path, ...others.map((video) => locateFile(video, noVideos).path)];
  const output = newVideo(job, 'concatenated_output.webm', 'video/webm');
  const args = [
    inputs.flatMap(resizableInput),
    ['-filter_complex', concatGraph(inputs), '-map', '[outv]', '-an'],
    [...vp8Encoder, '-deadline', 'realtime', '-cpu-used', '5', '-crf', '20', '-b:v', '2M'],
    ['-colorspace', 'bt470bg', '-color_range', 'tv'],
    ['-y', output.path],
  ].flat();
  log(`[concat] Spawning ffmpeg with filter_complex: ${args.join(' ')}`);
  await job.run('ffmpeg', args, messages);
  log(`[concat] Successfully concatenated ${inputs.length} videos`);
  return output.share();
}

function concatGraph(inputs: readonly string[]): string {
  // VP8 knows no colour matrix but BT.601.
  const picture = `${letterbox(fullHd, 'bt601')},fps=${frameRate}`;
  // The concat filter needs inputs of equal size, so each is letterboxed first. Two inputs give
  // the chains [0:v]...[v0] and [1:v]...[v1], then [v0][v1]concat=n=2:v=1:a=0[outv].
  const chains = inputs.map((_, index) => `[${index}:v]${picture}[v${index}]`);
  const labels = inputs.map((_, index) => `[v${index}]`).join('');
  return [...chains, `${labels}concat=n=${inputs.length}:v=1:a=0[outv]`].join(';');
}
