/** Makes the main clip of an MP4 from a recording. */
import { writeFile } from 'node:fs/promises';
import type { Compression } from '#bridge/media';
import type { Size } from '#model/geometry';
import { log } from '../../shell/log';
import {
  frameRate,
  fullHd,
  letterbox,
  monoToStereo,
  outsideInput,
  resizableInput,
  resize,
  toBt709,
} from '../ffmpeg-args';
import { decodeDataUrl } from '../files';
import type { Job } from '../job';
import { type MediaInfo, frameSizes, probe } from '../probe';
import { addSilence, clipEncoding, stillImage } from './clip-format';

/** The area that a frame background leaves for the video. */
const framedArea: Size = { width: 1574, height: 886 };
const centered = 'overlay=(W-w)/2:(H-h)/2';

export interface Recording {
  readonly file: string;
  readonly frameBackground: string | undefined;
}

/** Brings a recording into the clip format, and returns the clip's path. */
export async function encodeRecording(
  job: Job,
  recording: Recording,
  compression: Compression,
): Promise<string> {
  const info = await probe(job, recording.file);
  const clip = await encodeWithOwnSound(job, { ...recording, ...info }, compression);
  if (info && info.audio !== 'none') return clip;
  const suffix = recording.frameBackground ? ' with frame background' : '';
  log(`[video] Main video has no audio. Generating silent track${suffix}.`);
  return addSilence(job, clip);
}

async function encodeWithOwnSound(
  job: Job,
  { file, frameBackground, audio = 'none', size }: Recording & Partial<MediaInfo>,
  compression: Compression,
): Promise<string> {
  const inputs = [frameBackground ? resizableInput(file) : outsideInput(file)];
  if (frameBackground) {
    const image = job.path('frame_bg.png');
    await writeFile(image, decodeDataUrl(frameBackground));
    log(`[video] Frame background image saved to: ${image}`);
    inputs.push(['-framerate', String(frameRate), '-i', image]);
  }

  const sound =
    audio === 'none'
      ? ['-an']
      : ['-map', '0:a:0', ...(audio === 'mono' ? ['-af', monoToStereo] : [])];
  const clip = job.path('main_video_encoded.mp4');
  const step = frameBackground ? 'frame bg video' : 'main video';
  async function encode(graph: string): Promise<string> {
    const args = [
      ...inputs,
      ['-filter_complex', graph, '-map', '[vout]'],
      sound,
      clipEncoding(compression),
      ['-y', clip],
    ].flat();
    await job.run('ffmpeg', args, {
      exit: ({ code, stderr }) => `ffmpeg ${step} failed (code ${code}): ${stderr}`,
      start: (reason) => `Failed to start ffmpeg: ${reason}`,
    });
    return clip;
  }

  if (frameBackground) return encode(framedGraph());
  // The fill costs eight times as much as all the rest, so it is left out where it would be hidden.
  if (size && fillsFrame(size)) {
    // Few recordings change their shape, so the encoding does not wait for the scan.
    const [sizes] = await Promise.all([frameSizes(job, file), encode(plainGraph())]);
    if (sizes.every(fillsFrame)) return clip;
  }
  return encode(blurredFillGraph());
}

function fillsFrame({ width, height }: Size): boolean {
  return width * fullHd.height === height * fullHd.width;
}

// In all three graphs `fps` comes late, so that the costly filters skip the frames it repeats for a still screen.

function plainGraph(): string {
  return `[0:v]${letterbox(fullHd, 'bt709')},fps=${frameRate}[vout]`;
}

function blurredFillGraph(): string {
  const cover = `${resize(fullHd, 'cover', 'bt709')},crop=${fullHd.width}:${fullHd.height}`;
  return [
    `[0:v]${toBt709},split[bg][fg]`,
    `[bg]${cover},boxblur=20:5[blurred]`,
    `[fg]${resize(fullHd, 'fit', 'bt709')}[scaled]`,
    `[blurred][scaled]${centered},fps=${frameRate}[vout]`,
  ].join(';');
}

function framedGraph(): string {
  return [
    `[0:v]${letterbox(framedArea, 'bt709', 'transparent')},fps=${frameRate}[vid]`,
    `[1:v]${stillImage}[bg]`,
    `[bg][vid]${centered}:shortest=1[vout]`,
  ].join(';');
}
