/** A main clip whose frames a page draws. They are piped into FFmpeg as they arrive. */
import { once } from 'node:events';
import { PassThrough } from 'node:stream';
import type { Compression } from '#bridge/media';
import {
  applyPatch,
  FRAME_RATE,
  type FrameBatch,
  isValidPatch,
  VIDEO_SIZE,
  yuvLength,
} from '#model/video-frames';
import { type FailureMessages, Job } from '../job';
import { addSilence, clipEncoding } from './clip-format';

export interface EncodedClip {
  readonly file: string;
  readonly compression: Compression;
}

interface DrawnClip {
  /** The latest frame, which the next one patches. */
  readonly picture: Uint8Array;
  /** Whole frames, on their way into FFmpeg. */
  readonly frames: PassThrough;
  readonly encoded: Promise<EncodedClip>;
  readonly release: AbortController;
}

const clips = new Map<string, DrawnClip>();

/** Encodes a clip, and keeps it until an MP4 has used it or `signal` aborts. Only then does it settle. */
export async function beginClip(
  id: string,
  compression: Compression,
  signal: AbortSignal,
): Promise<void> {
  if (clips.has(id)) throw new Error('This clip has already begun.');
  const release = new AbortController();
  const frames = new PassThrough({ objectMode: true, highWaterMark: 1 });
  const lifetime = AbortSignal.any([signal, release.signal]);
  const opening = Job.open({ prefix: 'veldo-video-', signal: lifetime });
  const encoded = opening.then((job) => encode(job, frames, compression));
  const picture = new Uint8Array(yuvLength(VIDEO_SIZE));
  // Registered before the first await, since the page sends frames without waiting for this request.
  clips.set(id, { picture, frames, encoded, release });
  try {
    await encoded;
    if (!lifetime.aborted) await once(lifetime, 'abort');
  } finally {
    clips.delete(id);
    await (await opening).close();
  }
}

export async function addFrames(id: string, batch: FrameBatch): Promise<void> {
  const clip = findClip(id);
  if (clip.frames.writableEnded) throw new Error('This clip has ended.');
  if (!isValidBatch(batch)) throw new Error('The frames do not fit the clip.');
  // A failed FFmpeg takes no more frames, and the writing would never end.
  await Promise.race([writeFrames(clip, batch), clip.encoded]);
}

export async function endClip(id: string): Promise<void> {
  const clip = findClip(id);
  clip.frames.end();
  await clip.encoded;
}

/** Lends a finished clip to `work`, and removes it afterwards. */
export async function consumeClip<T>(
  id: string,
  work: (clip: EncodedClip) => Promise<T>,
): Promise<T> {
  const clip = findClip(id);
  if (!clip.frames.writableEnded) throw new Error('This clip has not ended yet.');
  try {
    return await work(await clip.encoded);
  } finally {
    clip.release.abort();
  }
}

function findClip(id: string): DrawnClip {
  const clip = clips.get(id);
  if (!clip) throw new Error('There is no such clip.');
  return clip;
}

function isValidBatch({ frames, pixels }: FrameBatch): boolean {
  const patches = frames.flat();
  const length = patches.reduce((sum, patch) => sum + yuvLength(patch), 0);
  return pixels instanceof Uint8Array && patches.every(isValidPatch) && pixels.length === length;
}

async function writeFrames({ picture, frames }: DrawnClip, batch: FrameBatch): Promise<void> {
  let offset = 0;
  for (const patches of batch.frames) {
    for (const patch of patches) {
      applyPatch(picture, patch, batch.pixels.subarray(offset));
      offset += yuvLength(patch);
    }
    // A copy, because the pipe still holds this frame while the next is patched.
    if (!frames.write(Buffer.from(picture))) {
      await new Promise((resolve) => frames.once('drain', resolve));
    }
  }
}

async function encode(
  job: Job,
  frames: PassThrough,
  compression: Compression,
): Promise<EncodedClip> {
  const file = job.path('drawn_video.mp4');
  const size = `${VIDEO_SIZE.width}x${VIDEO_SIZE.height}`;
  const args = [
    ['-f', 'rawvideo', '-pix_fmt', 'yuv420p', '-s', size],
    ['-framerate', String(FRAME_RATE), '-i', 'pipe:0'],
    ['-vf', 'setsar=1'],
    clipEncoding(compression),
    ['-y', file],
  ].flat();
  const messages: FailureMessages = {
    exit: ({ code, stderr }) => `ffmpeg main video failed (code ${code}): ${stderr}`,
    start: (reason) => `Failed to start ffmpeg: ${reason}`,
  };
  await job.run('ffmpeg', args, messages, frames);
  return { file: await addSilence(job, file), compression };
}
