/** A recording that was started from the editor becomes steps of that guide, in the background. */
import type { FinishedRecording, RecordingPlace } from '#model/capture/records';
import type { Guide, GuideStep } from '#model/guide/guide';
import type { Author } from '#model/guide/history';
import { newGuide } from '#model/guide/new-guide';
import { type AddedRecording, insertRecording } from '#model/guide/steps/insert-recording';
import { timeId } from '#model/guide/time-id';
import { openGuideAction } from '#page/guides/notification-action';
import { addGuide, changeGuide, currentAuthor, handleViewGuide } from '#page/guides/open-guide';
import { isOpen, saveIfChanged } from '#page/guides/saving';
import { pulseBell } from '#page/hub/jobs/notifications';
import { waitForUser } from '#page/hub/jobs/owner';
import { type Job, type Outcome, runJob } from '#page/hub/jobs/run-job';
import { dismissError, setError } from '#page/hub/messages';
import type { Recovery } from '#page/hub/state';
import { changeHub, currentHub } from '#page/hub/store';
import { setView } from '#page/hub/views';
import { generateGuideTitle } from '#page/outside/ai';
import { currentTranslation } from '#page/ui/text/translation';
import { generateFrom } from '../course/attempts';
import { failureMessage } from '../course/create-guide';
import { showFailure } from '../course/foreground';
import { AI_COPY_QUALITY } from '../course/pictures';
import { applyAutoFocus } from '../recording/auto-focus';
import { describeRecording, needsAi } from '../recording/describe';
import { recordingFor, reopenVideo, type StoredSource } from '../recording/stored-source';

/**
 * The number of click frames per AI request. Seven clicks, for example, make requests of 5 and 2.
 */
const CHUNK_SIZE = 5;

/** Never rejects. Every outcome shows under the bell, and a failure at the top of the window too. */
export function runIntermediateRecordingGeneration(
  recording: FinishedRecording,
  place: RecordingPlace,
  source: StoredSource = {},
): Promise<void> {
  const { t } = currentTranslation();
  // One key for all attempts of this recording. A retry or a success removes its own message and
  // leaves those of other insertions.
  const errorKey = crypto.randomUUID();
  return generateFrom({
    userId: recording.userId,
    title: t('notifications.generatingIntermediateTitle', titleOf(place)),
    video: recording.result.file,
    reopenVideo: () => reopenVideo(source),
    isOnlyCopy: true,
    needsProbe: false,
    onSettled: source.onSettled,
    // Runs once per attempt. It drops the message of the previous attempt first, so an error does
    // not stay on screen while the retry is working.
    async run(attempt) {
      dismissError(errorKey);
      // Passed on as a function, so the recording is opened inside the job and a failure to open
      // it is reported like any other.
      const open = () => recordingFor(attempt, recording, source);
      const outcome = await runInsertion(open, place, errorKey, attempt.recovery);
      // A recording with neither clicks nor a video still completes, since it leaves a placeholder
      // step. The user is told separately that there was nothing in it.
      const { file, clickFrames } = recording.result;
      if (outcome.status === 'completed' && outcome.isOwnerPresent && !file && !clickFrames.length)
        setError(t('notifications.errorTitleGeneric'), t('app.error.emptyRecording'));
      if (outcome.status === 'failed' && outcome.isOwnerPresent) {
        setError(t('notifications.insertionFailed', titleOf(place)), '', { key: errorKey });
      }
      return outcome;
    },
  });
}

/**
 * Runs one attempt as a job: save the open guide, open and describe the recording, then store the
 * result. The job's callbacks turn the outcome into a notification, while the caller handles the
 * message at the top of the window.
 */
async function runInsertion(
  open: () => Promise<FinishedRecording>,
  place: RecordingPlace,
  errorKey: string,
  recovery: Recovery,
): Promise<Outcome<Guide>> {
  const { t } = currentTranslation();
  // Title and author are read before the first await. The guide may be renamed or deleted during
  // the run, and a replacement guide still needs the title.
  const title = titleOf(place);
  const author = currentAuthor();
  const outcome = await runJob({
    title: t('notifications.generatingIntermediateTitle', title),
    display: { kind: 'step', ...place },
    holdsOnlyCopy: true,
    async run(job) {
      // Unsaved edits of the target guide are written before the AI is asked. If that fails, the
      // job fails here and no request has been spent.
      if (isOpen({ id: place.guideId })) await saveIfChanged();
      const recording = await open();
      const added = await describe(recording, author, job);
      // Placed between the long work and the first write to a guide.
      job.commit();
      // When merge finds no usable guide, the result is stored as a guide of its own, so the
      // finished work is not lost.
      return (await merge(place, added)) ?? storeAsNewGuide(recording, added, title, author);
    },
    // A different id means that the recording became a new guide, which gets the wording for a new
    // guide instead of the one for an insertion.
    completed: (guide) => ({
      title:
        guide.id === place.guideId
          ? t('notifications.completedIntermediateTitle', guide.title)
          : t('notifications.completedTitle', guide.title),
      action: openGuideAction(guide.id),
    }),
    failed(cause) {
      const details = failureMessage(cause);
      const failure = {
        title: t('loader.errorTitle'),
        details,
        recovery: viaGuide(recovery, place),
      };
      return {
        title: t('notifications.errorTitle', title),
        message: details,
        action: {
          kind: 'open',
          run() {
            // The error view is about to explain the same failure, so the short message at the top
            // is no longer needed.
            dismissError(errorKey);
            return showFailure(failure);
          },
        },
      };
    },
  });
  // The bell stays still only when the finished guide is already on screen. A failure, or a result
  // in another guide, moves it.
  const isInView = outcome.status === 'completed' && isOpen(outcome.result);
  if (outcome.isOwnerPresent && !isInView) pulseBell();
  return outcome;
}

/**
 * Turns a recording into steps, pictures and an optional video, without touching a guide. Clicks
 * are described in chunks, and a recording without clicks yields one placeholder step with no
 * frames.
 */
async function describe(
  recording: FinishedRecording,
  author: Author,
  job: Job,
): Promise<AddedRecording> {
  const { file, clickFrames } = recording.result;
  const hasClicks = clickFrames.length > 0;
  const described = hasClicks
    ? await describeRecording(recording, job, {
        stepIdPrefix: 'step_inter_',
        chunkSize: CHUNK_SIZE,
        quality: AI_COPY_QUALITY,
        asksForHeader: false,
        audioTooLargeMessage: 'notifications.audioTooLargeMessageIntermediate',
      })
    : { steps: [placeholderStep()], frames: [], renderedFrames: [] };
  // Applied before the merge, while the result holds this recording's pictures alone. The guide's
  // existing pictures are therefore never refocused.
  const { steps, frames, renderedFrames } = recording.autoFocus
    ? await applyAutoFocus(described, job)
    : described;
  // A name needs a video to carry it and click steps to derive it from, and it is skipped when the
  // recording does without AI.
  const isNamedByAi = file && hasClicks && needsAi(recording);
  const name = isNamedByAi ? await askForName(steps, recording.language, job) : undefined;
  const recordedAt = new Date().toISOString();
  // Without a file there is no video entry. A missing name is passed on as undefined and filled in
  // during the insertion.
  const video = file && { file, name, recordedAt, author: author.userName };
  return { steps, frames, renderedFrames, video };
}

/**
 * Marks the spot in the guide where the user has to describe by hand what was recorded.
 */
function placeholderStep(): GuideStep {
  return {
    id: timeId('step_inter_noclick_'),
    title: 'Paso intermedio añadido',
    description: '<p>Por favor, describe esta parte del proceso.</p>',
    isNumbered: true,
    stepType: 'normal',
  };
}

async function askForName(
  steps: readonly GuideStep[],
  language: string,
  job: Job,
): Promise<string | undefined> {
  // Outside the try block, so a rejection here ends the job instead of passing for a missing name.
  await waitForUser(job.userId, job.signal);
  try {
    return await generateGuideTitle({ title: '', description: '', steps, language }, job.signal);
  } catch (cause) {
    console.warn('Could not generate AI title for video, using fallback:', cause);
    // The steps are already done at this point, so a failed title request costs only the name and
    // not the insertion.
    return undefined;
  }
}

/** Returns undefined if the guide has been deleted. In the trash, the recording would be lost with it. */
async function merge(place: RecordingPlace, added: AddedRecording): Promise<Guide | undefined> {
  // Works on the latest version of the guide, so edits made while the AI was busy are kept and the
  // place is looked up among the current steps. A guide in the trash is returned unchanged.
  const guide = await changeGuide(place.guideId, (latest) =>
    latest.deletedAt ? latest : insertRecording(latest, place, added),
  );
  if (!guide || guide.deletedAt) return undefined;
  // Only the guide on screen can scroll to the new step.
  if (isOpen(guide)) changeHub({ scrollToStepId: added.steps[0]?.id });
  return guide;
}

/**
 * Starts from a guide without steps and inserts at position 0, so steps, frames and video take the
 * same path as in an existing guide.
 */
function storeAsNewGuide(
  { userId, language, result }: FinishedRecording,
  added: AddedRecording,
  title: string,
  author: Author,
): Promise<Guide> {
  const empty = newGuide(
    { title, steps: [], language, videoDimensions: result.videoDimensions },
    { userId, author, now: new Date() },
  );
  return addGuide(insertRecording(empty, { afterStepId: undefined, index: 0 }, added));
}

/** The run has no card of its own, so a new attempt leads from the error view back to the guide. */
function viaGuide(recovery: Recovery, { guideId: id }: RecordingPlace): Recovery {
  // The view is changed before the attempt starts, so the user is back in the guide while it runs
  // in the background. If the guide is no longer listed or is in the trash, the library is shown
  // instead.
  async function leaveErrorView(start: (() => void) | undefined): Promise<void> {
    const isListed = currentHub().guides.some((guide) => guide.id === id && !guide.deletedAt);
    if (isListed) await handleViewGuide({ id });
    else setView('library');
    start?.();
  }
  // The other recovery actions, such as the download of the video, are kept as they are.
  return {
    ...recovery,
    onRetry: () => void leaveErrorView(recovery.onRetry),
    onCreateGuideNoVideo: () => void leaveErrorView(recovery.onCreateGuideNoVideo),
  };
}

function titleOf({ guideId }: RecordingPlace): string {
  const { currentGuide, guides } = currentHub();
  // The open guide comes first, so its title wins over the list entry with the same id. It may be
  // missing, hence the optional access.
  const guide = [currentGuide, ...guides].find((candidate) => candidate?.id === guideId);
  return guide?.title ?? currentTranslation().t('app.steps.newGuideTitle');
}
