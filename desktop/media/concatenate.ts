import { readFile, writeFile } from 'node:fs/promises';
import type { ConcatenationRequest, EncodedVideo } from '#bridge/media';
import { log } from '../shell/log';
import { frameRate, fullHd, letterbox, resizableInput, vp8Encoder } from './ffmpeg-args';
import { requireBytes, safeFileName, withContext } from './files';
import { type CleanupMessages, type FailureMessages, runJob } from './job';

const noVideos = 'No video files provided for concatenation.';

const messages: FailureMessages = {
  exit({ code, stderr }) {
    log(`[concat] FFmpeg failed with code ${code}: ${stderr}`);
    return `FFmpeg concatenation failed: ${stderr}`;
  },
  start: (reason) => `Failed to start ffmpeg: ${reason}`,
};

const cleanup: Partial<CleanupMessages> = {
  failed: (_folder, reason) => `Error during cleanup: ${reason}`,
};

/** Joins videos into one Full HD WebM without sound. A single video is returned as it is. */
export async function concatenateVideos(
  request: ConcatenationRequest,
  signal?: AbortSignal,
): Promise<EncodedVideo> {
  const videos = request?.videos ?? [];
  if (videos.length <= 1) {
    return { bufferData: requireBytes(videos[0], noVideos), type: 'video/webm' };
  }
  return runJob({ prefix: 'veldo-concat-', signal, cleanup }, async (job) => {
    log(`Created temp directory for concatenation: ${job.folder}`);
    const inputs: string[] = [];
    for (const [index, video] of videos.entries()) {
      const input = job.path(`video_${index}_${safeFileName(video.name, 'video.webm')}`);
      await writeFile(input, requireBytes(video, noVideos));
      log(`[concat] Written video ${index}: ${input}`);
      inputs.push(input);
    }
    const output = job.path('concatenated_output.webm');
    const args = [
      inputs.flatMap(resizableInput),
      ['-filter_complex', concatGraph(inputs), '-map', '[outv]', '-an'],
      [...vp8Encoder, '-deadline', 'realtime', '-cpu-used', '5', '-crf', '20', '-b:v', '2M'],
      ['-colorspace', 'bt470bg', '-color_range', 'tv'],
      ['-y', output],
    ].flat();
    log(`[concat] Spawning ffmpeg with filter_complex: ${args.join(' ')}`);
    await job.run('ffmpeg', args, messages);
    const bufferData = await withContext('Failed to read concatenated video', readFile(output));
    log(`[concat] Successfully concatenated ${videos.length} videos`);
    return { bufferData, type: 'video/webm' };
  });
}

function concatGraph(inputs: readonly string[]): string {
  // VP8 knows no colour matrix but BT.601.
  const picture = `${letterbox(fullHd, 'bt601')},fps=${frameRate}`;
  const chains = inputs.map((_, index) => `[${index}:v]${picture}[v${index}]`);
  const labels = inputs.map((_, index) => `[v${index}]`).join('');
  return [...chains, `${labels}concat=n=${inputs.length}:v=1:a=0[outv]`].join(';');
}
