/*
 * Turns the intro and ending images into separate MP4 clips. The options are first reduced to one
 * list of slides, each with its kind, index and length in seconds. All images are written as PNG
 * files before the first encoder starts, and the encoders then run side by side. Kind and index
 * form the file names, which is how the encoder finds the image that was written for its slide.
 */
import { writeFile } from 'node:fs/promises';
import type { Compression, Mp4Options } from '#bridge/media';
import { log } from '../../shell/log';
import { decimal, frameRate } from '../ffmpeg-args';
import { decodeDataUrl, withContext } from '../files';
import type { Job } from '../job';
import { clipEncoding, silenceInput, stillImage } from './clip-format';

/**
 * Used for an intro slide without a duration of its own, and for ending slides when there is no
 * narration.
 */
const defaultSeconds = 3;
/**
 * Both the length of the fade and the time that an ending slide stays after the last track, so the
 * picture starts to fade just as that track's slot ends.
 */
const fadeSeconds = 1;

interface Slide {
  readonly kind: 'slide' | 'ending slide';
  readonly index: number;
  readonly image: string;
  readonly seconds: number;
}

/** Paths of the clips, in slide order. */
export interface SlideClips {
  readonly intro: readonly string[];
  readonly ending: readonly string[];
}

/** Encodes all intro and ending slides at the same time. The first failure rejects. */
export async function encodeSlides(
  job: Job,
  options: Mp4Options,
  compression: Compression,
): Promise<SlideClips> {
  const intro = introSlides(options);
  const ending = endingSlides(options);
  const slides = [...intro, ...ending];
  for (const slide of slides) {
    const written = writeFile(fileOf(job, slide, 'png'), decodeDataUrl(slide.image));
    await withContext(`Failed to write ${slide.kind} image ${slide.index}`, written);
  }
  // `Promise.all` keeps the order of its input, whichever clip is finished first. The split by the
  // number of intro slides depends on that.
  const clips = await Promise.all(slides.map((slide) => encodeSlide(job, slide, compression)));
  return { intro: clips.slice(0, intro.length), ending: clips.slice(intro.length) };
}

function introSlides({ introSlides: images, introSlideDurations }: Mp4Options): Slide[] {
  return images.map((image, index) => {
    // Durations are in milliseconds and matched by index. A missing list, a missing entry and 0
    // all come out as 0 here and take the default below; 2500 becomes 2.5 s.
    const seconds = (introSlideDurations?.[index] ?? 0) / 1000;
    if (seconds) log(`[video] Intro slide ${index} using duration: ${seconds}s`);
    return { kind: 'slide', index, image, seconds: seconds || defaultSeconds };
  });
}

function endingSlides({ endingSlides: images, ttsAudioTracks }: Mp4Options): Slide[] {
  const lastTrack = ttsAudioTracks?.at(-1);
  // Only the last track counts, and every ending slide gets the full length: a last track of 200
  // ms gives 1.2 s each.
  const seconds = lastTrack ? lastTrack.durationMs / 1000 + fadeSeconds : defaultSeconds;
  return (images ?? []).map((image, index) => {
    if (lastTrack) log(`[video] Ending slide using TTS duration: ${decimal(seconds)}s`);
    return { kind: 'ending slide', index, image, seconds };
  });
}

function fileOf(job: Job, { kind, index }: Slide, extension: 'png' | 'mp4'): string {
  // Intro and ending slides both count from 0, so the kind must be in the name to keep them apart:
  // the first ending image is `ending_slide_0.png`.
  return job.path(`${kind.replace(' ', '_')}_${index}.${extension}`);
}

async function encodeSlide(job: Job, slide: Slide, compression: Compression): Promise<string> {
  const { kind, index, seconds } = slide;
  // A slide of 1.2 s starts to fade at 0.2 s. One shorter than the fade would get a negative
  // start, so it begins at 0.
  const fadeStart = decimal(Math.max(0, seconds - fadeSeconds));
  const fade = kind === 'ending slide' ? `,fade=t=out:st=${fadeStart}:d=${fadeSeconds}` : '';
  const clip = fileOf(job, slide, 'mp4');
  const args = [
    ['-framerate', String(frameRate), '-i', fileOf(job, slide, 'png')],
    silenceInput,
    ['-vf', stillImage + fade, '-t', decimal(seconds)],
    clipEncoding(compression),
    ['-y', clip],
  ].flat();
  await job.run('ffmpeg', args, {
    exit: ({ code, stderr }) =>
      `ffmpeg exited with code ${code} for ${kind} ${index}. Error: ${stderr}`,
    start: (reason) => `Failed to start ffmpeg for ${kind} ${index}: ${reason}`,
  });
  return clip;
}
