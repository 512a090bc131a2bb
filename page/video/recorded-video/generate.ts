/** The job that turns a guide's recordings into an MP4 on a designed background. */
import type { Guide, GuideVideo } from '#model/guide/guide';
import type { ExportInput } from '#page/export/contract';
import { documentFileName } from '#page/export/file-names';
import type { Job } from '#page/hub/jobs/run-job';
import { desktop } from '#page/outside/desktop';
import { currentTranslation } from '#page/ui/text/translation';
import { rememberMusicConfig } from '../music-choice';
import { musicOptions, type VideoMusic } from '../music-tracks';
import {
  generateEndingSlides,
  generateFrameBackground,
  generateIntroSlides,
  type SlideBackground,
  slideDesign,
} from '../still-slides';
import { type ProducedVideo, runVideoJob, type VideoHandOver } from '../video-job';

const TRANSITION_SECONDS = 0.5;

/** The index of one recording, or all of them joined in order. */
export type RecordingChoice = number | 'all';

/** What the user chose in the dialog. */
export interface RecordedVideoExportOptions extends SlideBackground {
  readonly musicConfig: VideoMusic;
  readonly selectedVideoIndex: RecordingChoice;
  readonly endingText: string;
}

type JobControls = Pick<Job, 'signal' | 'notify'>;

/** Resolves when the job has ended; callers need not wait. */
export function handleGenerateVideoOriginal(
  handOver: VideoHandOver,
  options: RecordedVideoExportOptions,
): Promise<void> {
  rememberMusicConfig(options.musicConfig);
  return runVideoJob('videoOriginal', handOver, (job) =>
    generateRecordedVideo(handOver.input, options, job),
  );
}

async function generateRecordedVideo(
  input: ExportInput,
  options: RecordedVideoExportOptions,
  job: JobControls,
): Promise<ProducedVideo> {
  const { t } = currentTranslation();
  const { guide } = input;
  const { selectedVideoIndex, endingText } = options;
  const { signal } = job;
  job.notify({ message: t('export.convertingToMp4') });

  const design = slideDesign(input, options);
  const [introSlides, endingSlides, frameBackground] = await Promise.all([
    generateIntroSlides(guide, design, signal),
    generateEndingSlides(endingText, design, signal),
    generateFrameBackground(design, signal),
  ]);
  const videoFile = await chosenVideo(guide, selectedVideoIndex, job);
  const music = await musicOptions(options.musicConfig);
  const request = { videoFile, introSlides, endingSlides, frameBackground, ...music };
  const suffix = selectedVideoIndex === 'all' ? '_completo' : '';
  return {
    mp4: await desktop.videoAddIntroAndConvertToMp4(request, signal),
    fileName: documentFileName(guide.title, `${suffix}.mp4`),
  };
}

async function chosenVideo(guide: Guide, choice: RecordingChoice, job: JobControls) {
  const recordings = guide.videoFiles ?? [];
  const fallbackName = `video_${guide.id}.webm`;
  if (choice === 'all' && recordings.length > 1) {
    return { bufferData: await joinRecordings(recordings, job), originalName: fallbackName };
  }
  const index = choice === 'all' ? 0 : choice;
  const { bufferData, name } = await readRecording(recordings[index], fallbackName);
  return { bufferData, originalName: name };
}

async function joinRecordings(recordings: readonly GuideVideo[], job: JobControls) {
  const { t } = currentTranslation();
  job.notify({ message: t('export.concatenatingVideos') });
  const videos = await Promise.all(
    recordings.map((recording, index) => readRecording(recording, `video_${index}.webm`)),
  );
  const request = { videos, transitionDuration: TRANSITION_SECONDS };
  const joined = await desktop.videoConcatenateWithTransitions(request, job.signal);
  job.notify({ message: t('export.convertingToMp4') });
  return joined.bufferData;
}

async function readRecording(recording: GuideVideo | undefined, fallbackName: string) {
  if (!(recording instanceof File) || recording.size === 0) {
    throw new Error(currentTranslation().t('app.error.invalidVideoFile'));
  }
  return { bufferData: await recording.bytes(), name: recording.name || fallbackName };
}
