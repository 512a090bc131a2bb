/** The job that turns a guide into an MP4 of slides. */
import { flattenGuide } from '#model/guide/steps/flatten';
import type { ExportInput } from '#page/export/contract';
import { documentFileName } from '#page/export/file-names';
import { waitForUser } from '#page/hub/jobs/owner';
import type { Job } from '#page/hub/jobs/run-job';
import { desktop } from '#page/outside/desktop';
import { currentTranslation } from '#page/ui/text/translation';
import { rememberMusicConfig } from '../music-choice';
import { musicOptions } from '../music-tracks';
import { summarizeSlides, toSlide, withLatestPictures } from '../step-slides';
import { generateEndingSlides, generateIntroSlides, slideDesign } from '../still-slides';
import { type ProducedVideo, runVideoJob, type VideoHandOver } from '../video-job';
import { withClip } from './clip';
import { alignNarration, narrate, type Narration } from './narration';
import type { SlideVideoOptions } from './options';

/** Resolves when the job has ended; callers need not wait. */
export function handleGenerateVideo(
  handOver: VideoHandOver,
  options: SlideVideoOptions,
): Promise<void> {
  // Runs before the job starts, so the choice is kept even if the job fails or is cancelled.
  rememberMusicConfig(options.musicConfig);
  return runVideoJob('video', handOver, (job) => generateVideo(handOver.input, options, job));
}

/**
 * The order matters: speech comes first because it sets the slide lengths, then the slides are
 * built, and only then is the clip drawn and joined with intro, ending and sound. An abort or a
 * failed clip rejects the promise.
 */
export async function generateVideo(
  input: ExportInput,
  options: SlideVideoOptions,
  job: Pick<Job, 'userId' | 'signal' | 'report' | 'notify'>,
): Promise<ProducedVideo> {
  const { t } = currentTranslation();
  const { signal } = job;
  const { endingText, ttsSettings, compression, includeSubtitles } = options;
  const entries = flattenGuide(input.guide, input.allGuides);
  const design = slideDesign(input, options);
  const music = await musicOptions(options.musicConfig);

  let narration: Narration | undefined;
  if (ttsSettings) {
    job.notify({ message: t('tts.generatingNarration') });
    narration = await narrate({ input, entries, endingText }, ttsSettings, signal);
    // Without warnings the join gives an empty string, which becomes `undefined`, so the next call
    // replaces the progress message with none.
    const warning = narration.warnings.join(' ') || undefined;
    job.notify({ message: warning });
    // Drawing takes minutes: the user may want to cancel rather than wait for a silent video.
    if (warning) job.report({ warning });
  }
  // `narration.steps` has one track for each entry in the same order, so the index pairs them.
  // Without narration the duration is `undefined`.
  let slides = entries.map((entry, index) =>
    toSlide(entry, options, narration?.steps[index]?.durationMs),
  );
  if (!narration && options.summarizeLongDescriptions) {
    // Lets each summary wait until the user who started the job is signed in again.
    const waitForOwner = () => waitForUser(job.userId, signal);
    slides = await summarizeSlides(slides, input.language, signal, waitForOwner);
  }
  // Stays after speech and summaries: a picture blackened while those ran must be black in the
  // video.
  slides = await withLatestPictures(slides, entries, input, signal);

  // `withClip` calls this once all frames are in and removes the clip afterwards, so the
  // conversion has to be awaited through the returned promise.
  async function assemble(clipId: string) {
    job.notify({ message: t('export.convertingToMp4') });
    const introSlides = await generateIntroSlides(input.guide, design, signal);
    const endingSlides = await generateEndingSlides(endingText, design, signal);
    // The slide count reveals a logo slide: three intro slides for two spoken tracks put a silent
    // 3000 ms slot in front.
    const tracks = narration && alignNarration(narration, introSlides.length);
    const request = { clipId, introSlides, endingSlides, compression, ...music, ...tracks };
    return desktop.videoAddIntroAndConvertToMp4(request, signal);
  }
  // With two steps and an ending text the total is 3, and `onSlide` reports 0 and 1.
  const total = slides.length + (endingText ? 1 : 0);
  const onSlide = (current: number) => job.report({ progress: { current, total } });
  const show = { slides, design, includeSubtitles };
  return {
    mp4: await withClip(show, { compression, signal, onSlide }, assemble),
    fileName: documentFileName(
      input.guide.title,
      hasSpeech(narration) ? '_narrated.mp4' : '_slides.mp4',
    ),
    warnings: narration?.warnings,
  };
}

/** False also if every text failed to be spoken. */
function hasSpeech({ intro = [], steps = [], ending = [] }: Partial<Narration> = {}): boolean {
  // The defaults let an absent narration count as one without speech, and silent slots have empty
  // audio.
  return [...intro, ...steps, ...ending].some(({ audioBase64 }) => audioBase64 !== '');
}
