/** The job that turns a guide's recordings into an MP4 on a designed background. */
import type { Size } from '#model/geometry';
import type { Guide, GuideVideo } from '#model/guide/guide';
import { videoSize } from '#page/drawing/video-frame';
import type { ExportInput } from '#page/export/contract';
import { documentFileName } from '#page/export/file-names';
import type { Job } from '#page/hub/jobs/run-job';
import { desktop, type SharedFile } from '#page/outside/desktop';
import { type MediaFolder, withMediaFolder } from '#page/outside/media-folder';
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

/**
 * Sent with each request to join recordings.
 */
const TRANSITION_SECONDS = 0.5;
/**
 * Stands in for the measured size when recordings are joined, and when a single one yields no
 * size.
 */
const JOINED_SIZE: Size = { width: 1920, height: 1080 };

/** The index of one recording, or all of them joined in order. */
export type RecordingChoice = number | 'all';

/** What the user chose in the dialog. */
export interface RecordedVideoExportOptions extends SlideBackground {
  readonly musicConfig: VideoMusic;
  /**
   * An index counts from 0 in the guide's `videoFiles`.
   */
  readonly selectedVideoIndex: RecordingChoice;
  readonly endingText: string;
}

type JobControls = Pick<Job, 'signal' | 'notify'>;

/** Resolves when the job has ended; callers need not wait. */
export function handleGenerateVideoOriginal(
  handOver: VideoHandOver,
  options: RecordedVideoExportOptions,
): Promise<void> {
  // Remembered before the job runs, so the music choice is kept even if the job fails.
  rememberMusicConfig(options.musicConfig);
  return runVideoJob('videoOriginal', handOver, (job) =>
    generateRecordedVideo(handOver.input, options, job),
  );
}

/**
 * Draws the stills and settles the music first, then sends the recordings and requests the MP4. An
 * error thrown on the way rejects the promise given to runVideoJob.
 */
async function generateRecordedVideo(
  input: ExportInput,
  options: RecordedVideoExportOptions,
  job: JobControls,
): Promise<ProducedVideo> {
  const { t } = currentTranslation();
  const { guide } = input;
  const { selectedVideoIndex, endingText } = options;
  const recordings = chosenRecordings(guide, selectedVideoIndex);
  const { signal } = job;
  job.notify({ message: t('export.convertingToMp4') });

  const design = slideDesign(input, options);
  // The three drawings do not depend on each other, so they run side by side. The first one to
  // fail rejects them all, before a recording has been sent.
  const [introSlides, endingSlides, frameBackground] = await Promise.all([
    generateIntroSlides(guide, design, signal),
    generateEndingSlides(endingText, design, signal),
    sizeOf(recordings).then((size) => generateFrameBackground(size, design, signal)),
  ]);
  const music = await musicOptions(options.musicConfig);
  // Follows the choice, not the number of recordings. The title "My guide" gives
  // My_guide_completo.mp4 for all and My_guide.mp4 for one.
  const suffix = selectedVideoIndex === 'all' ? '_completo' : '';
  // The request refers to files sent to this folder, so the conversion is returned from inside the
  // callback. That way withMediaFolder's callback does not settle before the MP4 is done.
  return {
    mp4: await withMediaFolder(signal, async (folder) => {
      const videoFile = await sendVideo(recordings, guide.id, { folder, job });
      const request = { videoFile, introSlides, endingSlides, frameBackground, ...music };
      return desktop.videoAddIntroAndConvertToMp4(request, signal);
    }),
    fileName: documentFileName(guide.title, `${suffix}.mp4`),
  };
}

interface Preparation {
  readonly folder: MediaFolder;
  readonly job: JobControls;
}

/**
 * A slice keeps the result a list: choice 1 of a, b, c gives [b]. An index past the end gives an
 * empty list, which sendRecording later turns into an error because `recordings[0]` is undefined.
 */
function chosenRecordings({ videoFiles = [] }: Guide, choice: RecordingChoice) {
  return choice === 'all' ? videoFiles : videoFiles.slice(choice, choice + 1);
}

/** Several recordings are joined. */
async function sendVideo(
  recordings: readonly GuideVideo[],
  guideId: string,
  { folder, job }: Preparation,
): Promise<SharedFile> {
  if (recordings.length > 1) return joinRecordings(recordings, { folder, job });
  return sendRecording(folder, recordings[0], `video_${guideId}.webm`);
}

/** The size of the video that `sendVideo` returns. */
async function sizeOf([first, ...others]: readonly GuideVideo[]): Promise<Size> {
  // Must agree with sendVideo about when recordings are joined, or the frame background would not
  // fit the video. A falsy size from videoSize also leads to 1920 × 1080.
  const isSingle = first instanceof File && others.length === 0;
  return (isSingle && (await videoSize(first))) || JOINED_SIZE;
}

async function joinRecordings(
  recordings: readonly GuideVideo[],
  { folder, job }: Preparation,
): Promise<SharedFile> {
  const { t } = currentTranslation();
  job.notify({ message: t('export.concatenatingVideos') });
  const videos: SharedFile[] = [];
  // Sent one after another, so `videos` keeps the order of the guide, which is the order in the
  // request. The index keeps the fallback names of unnamed recordings apart.
  for (const [index, recording] of recordings.entries()) {
    videos.push(await sendRecording(folder, recording, `video_${index}.webm`));
  }
  const request = { videos, transitionDuration: TRANSITION_SECONDS };
  const joined = await desktop.videoConcatenateWithTransitions(request);
  // Joining had replaced the job's message. The conversion comes next, so its message is put back.
  job.notify({ message: t('export.convertingToMp4') });
  return joined;
}

async function sendRecording(
  folder: MediaFolder,
  recording: GuideVideo | undefined,
  fallbackName: string,
): Promise<SharedFile> {
  // Covers three cases: no recording at the chosen index, an entry that is not a File, and an
  // empty file. The text is translated because it ends up in the job's notification.
  if (!(recording instanceof File) || recording.size === 0) {
    throw new Error(currentTranslation().t('app.error.invalidVideoFile'));
  }
  return folder.send(recording, recording.name || fallbackName);
}
