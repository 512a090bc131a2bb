/*
 * Lets FFmpeg write numbered JPEG files into a job's folder, then reads them back in order as
 * Base64. The reading takes place inside the callback of runJob, while the job still has its
 * folder.
 */
import { readFile, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { log } from '../shell/log';
import { outsideInput } from './ffmpeg-args';
import { escapePlaceholders } from './files';
import { type FailureMessages, runJob } from './job';

/**
 * At one frame for every two seconds, 40 frames cover the first 80 seconds.
 */
const defaultFrameCount = 40;

const messages: FailureMessages = {
  exit: ({ code, stderr }) => `ffmpeg exited with code ${code}. Error: ${stderr}`,
  start: (reason) => `Failed to start ffmpeg: ${reason}`,
};

/** Returns a frame for every two seconds from the start of a video, as Base64 JPEG, 1024 pixels wide. */
export function extractFramesFromVideoToTemp(
  videoPath: string,
  frameCount = defaultFrameCount,
  signal?: AbortSignal,
): Promise<string[]> {
  return runJob({ prefix: 'frames-', signal }, async (job) => {
    const args = [
      outsideInput(videoPath),
      ['-vf', 'fps=1/2,scale=1024:-1', '-vframes', String(frameCount), '-q:v', '2'],
      [join(escapePlaceholders(job.folder), 'frame-%03d.jpg')],
    ].flat();
    log(`[extractFrames] Running ffmpeg with args: ${JSON.stringify(args)}`);
    await job.run('ffmpeg', args, messages);
    // readdir promises no order. Three padded digits make the order of the names that of time up
    // to frame 999; "frame-1000.jpg" would sort before "frame-101.jpg".
    const names = (await readdir(job.folder)).filter((name) => name.endsWith('.jpg')).toSorted();
    if (!names.length) throw new Error('No frames were extracted from the video');
    return Promise.all(names.map((name) => readFile(job.path(name), 'base64')));
  });
}
