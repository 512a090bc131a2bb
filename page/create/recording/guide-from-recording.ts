/** A finished recording becomes a new guide. */
import type { FinishedRecording } from '#model/capture/records';
import type { GuideContent } from '#model/guide/new-guide';
import { isOpen } from '#page/guides/saving';
import { waitForUser } from '#page/hub/jobs/owner';
import type { Job } from '#page/hub/jobs/run-job';
import { setError } from '#page/hub/messages';
import { advanceTutorial } from '#page/hub/tutorial';
import { currentTranslation } from '#page/ui/text/translation';
import { generateFrom } from '../course/attempts';
import { createGuide } from '../course/create-guide';
import { getCompressionQuality } from '../course/pictures';
import { runVideoImportGeneration } from '../sources/video';
import { applyAutoFocus } from './auto-focus';
import { describeRecording } from './describe';
import { recordingFor, reopenVideo, type StoredSource } from './stored-source';

/**
 * The most pictures in one request to the AI service: 16 clicks make a chunk of 15 and one of 1.
 */
const CHUNK_SIZE = 15;

/** Never rejects: every outcome shows in the window or under the bell. */
export async function runGuideGeneration(
  recording: FinishedRecording,
  source: StoredSource = {},
): Promise<void> {
  const { file, clickFrames } = recording.result;
  // Leaves before an attempt is set up, since the steps below are made from clicks and would come
  // out empty.
  if (clickFrames.length === 0) return generateWithoutClicks(recording, source);
  const { t } = currentTranslation();
  const title = t('notifications.generatingTitle', file?.name ?? t('app.steps.newGuideTitle'));
  return generateFrom({
    userId: recording.userId,
    title,
    video: file,
    // Called only when the video is needed. Without a stored source it yields undefined.
    reopenVideo: () => reopenVideo(source),
    isOnlyCopy: true,
    needsProbe: !recording.noAiDescriptions,
    onSettled: source.onSettled,
    async run(attempt) {
      const outcome = await createGuide({
        title,
        // The recording is fetched inside the job, so that each attempt reads it anew and a retry
        // without AI gets its own variant of it.
        async run(job) {
          advanceTutorial('GENERATING');
          return contentOf(await recordingFor(attempt, recording, source), job);
        },
        finish: recording.autoFocus ? applyAutoFocus : undefined,
        inActiveFolder: true,
        startsByItself: attempt.startsByItself,
        holdsOnlyCopy: true,
        reportsOverEditor: true,
        retry: attempt.retry,
        recovery: attempt.recovery,
      });
      // The tutorial moves on only if the new guide is the one on show, as its next step concerns
      // the open guide.
      if (outcome?.status === 'completed' && isOpen(outcome.result)) advanceTutorial('EXPORT_MENU');
      return outcome;
    },
  });
}

/** The pictures are taken from the video, as for an imported one. */
async function generateWithoutClicks(
  recording: FinishedRecording,
  source: StoredSource,
): Promise<void> {
  const { userId, language, noAiDescriptions } = recording;
  const { file } = recording.result;
  if (file) {
    // An imported video has the same needs from here on, but this file exists nowhere else, so it
    // is marked as the only copy.
    return runVideoImportGeneration({
      file,
      userId,
      language,
      isOnlyCopy: true,
      withoutAi: noAiDescriptions,
      reopenVideo: () => reopenVideo(source),
      onSettled: source.onSettled,
    });
  }
  // Reported before the wait, so that the stored recording is settled even while its user is away:
  // with neither pictures nor video, a retry could not help.
  source.onSettled?.('discarded');
  await waitForUser(userId);
  // Read after the wait, so that the message is in the language that is set when it appears.
  const { t } = currentTranslation();
  setError(t('notifications.errorTitleGeneric'), t('app.error.emptyRecording'));
}

/**
 * Turns the described pictures into the content of a guide. Without AI there is no first answer,
 * so the description is empty and the tags are undefined.
 */
async function contentOf(recording: FinishedRecording, job: Job): Promise<GuideContent> {
  const { t } = currentTranslation();
  const { file, clickFrames, videoDimensions } = recording.result;
  const { firstAnswer, ...described } = await describeRecording(recording, job, {
    stepIdPrefix: 'step_',
    chunkSize: CHUNK_SIZE,
    quality: getCompressionQuality(clickFrames.length),
    asksForHeader: true,
    audioTooLargeMessage: 'notifications.audioTooLargeMessage',
  });
  // Three cases: the title that the AI gave, the name of a new guide if it gave an empty one, and
  // the name of a new document if it was not asked.
  const title = firstAnswer
    ? firstAnswer.guideTitle || t('app.steps.newGuideTitle')
    : t('app.steps.newDocumentTitle');
  // The video and its name are added together or not at all, so one is never listed without the
  // other.
  return {
    ...described,
    name: file?.name ?? title,
    title,
    description: firstAnswer?.guideDescription ?? '',
    tags: firstAnswer?.tags,
    language: recording.language,
    videoDimensions,
    ...(file && { video: file, videoNames: [title] }),
  };
}
