/** Deleting, cutting and exporting a video, and making a step of its frame. */
import { messageOf } from '#model/errors';
import type { GuideVideo } from '#model/guide/guide';
import { blankStep, insertPictureStep } from '#model/guide/steps/steps';
import { timeId } from '#model/guide/time-id';
import { captureVideoFrame } from '#page/drawing/video-frame';
import { handleExport } from '#page/export/dispatch';
import { handleDeleteVideo, indexOfVideo, replaceVideo } from '#page/guides/operations/videos';
import { isOpen } from '#page/guides/saving';
import { runJob } from '#page/hub/jobs/run-job';
import { setError, setTopNotification } from '#page/hub/messages';
import { changeHub, currentHub } from '#page/hub/store';
import { desktop, NOTHING_LEFT_AFTER_TRIM } from '#page/outside/desktop';
import { loadVideo, withMediaFolder } from '#page/outside/media-folder';
import { showModal } from '#page/ui/overlays/modals';
import { playShutterSound } from '#page/ui/shutter';
import { plain } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { changeIfOpen } from '../open-guide';
import { confirmDeletion } from '../steps/confirm-deletion';
import { formatStretch } from './labels';
import { usePlayer } from './player-state';
import type { TrimRange } from './trim-range';

/** Asks first. Returns whether the user has confirmed. */
export async function confirmAndDeleteVideo(guideId: string, video: GuideVideo): Promise<boolean> {
  const answer = await confirmDeletion(
    'modals.confirmDelete.videoTitle',
    'stepGuide.confirmDeleteVideo',
  );
  // Read only after the answer, since the guide can change or close while the question is open.
  const { currentGuide } = currentHub();
  if (answer !== 'confirmed' || !currentGuide || !isOpen({ id: guideId })) return false;
  // Looked up by the video itself, because its position may have shifted meanwhile. If it is gone,
  // nothing is deleted, but the answer still counts as confirmed.
  const index = indexOfVideo(currentGuide, video);
  // Not awaited: true tells the caller of the answer, not that the deletion is finished.
  if (index >= 0) void handleDeleteVideo(index);
  return true;
}

export function exportRecordings(): void {
  void handleExport('videoOriginal');
}

/** Asks first: in other programs, such marks often enclose what stays. */
export async function confirmAndTrimVideo(
  guideId: string,
  video: GuideVideo,
  range: TrimRange,
): Promise<void> {
  const answer = await confirmDeletion(
    'settings.kb.deleteGuideTitle',
    'userManagement.deleteAccount.warningDesc',
    formatStretch(range),
  );
  if (answer === 'confirmed') await handleTrimVideo(guideId, video, range);
}

/** Removes a stretch from a video. The result replaces this very video, wherever it is by then. */
export async function handleTrimVideo(
  guideId: string,
  video: GuideVideo,
  { start, end }: TrimRange,
): Promise<void> {
  const { t } = currentTranslation();
  // Marks that meet, such as 5 to 5, hold nothing to cut. A range over the whole video passes this
  // check, and its refusal comes back as a failure of the cut.
  if (!(video instanceof File) || start >= end) {
    return showTrimError(t('videoEditor.invalidTrimRange'));
  }
  // Set before the job starts and cleared once it has settled, whatever the outcome. `resetPlayer`
  // leaves this flag alone, so it survives the closing of the player.
  usePlayer.setState({ isTrimming: true });
  const outcome = await runJob({
    title: t('videoEditor.processingTrim'),
    display: { kind: 'bell' },
    run: () => trimVideo(guideId, video, { start, end }),
    // The message on screen is enough.
    completed: () => undefined,
    // The job and the dialog below take their text from the same function, so both give the same
    // reason.
    failed: (cause) => ({ title: t('videoEditor.trimError'), message: trimFailure(cause) }),
  });
  usePlayer.setState({ isTrimming: false });
  if (outcome.status === 'failed') showTrimError(trimFailure(outcome.cause));
  if (outcome.status === 'completed')
    setTopNotification({ message: t('videoEditor.trimSuccess'), type: 'success' });
}

/**
 * Sends the video to the media folder, has the desktop cut it there, and reads the result back
 * while the folder is still in use. The new file keeps the old name. An error at any step rejects,
 * which the job reports as failed.
 */
async function trimVideo(guideId: string, video: File, { start, end }: TrimRange): Promise<void> {
  const { name } = video;
  const file = await withMediaFolder(undefined, async (folder) => {
    const videoFile = await folder.send(video, name);
    const cut = await desktop.videoTrim({ videoFile, startTime: start, endTime: end });
    return loadVideo(cut, name);
  });
  // `video` is still the object from before the cut, and serves to find the entry to replace. If
  // that was deleted meanwhile, the result is dropped and the error below tells the user.
  if (await replaceVideo(guideId, video, file)) return;
  throw new Error(currentTranslation().t('videoEditor.videoGone'));
}

function trimFailure(cause: unknown): string {
  const { t } = currentTranslation();
  const message = messageOf(cause) || t('common.unknownError');
  // Searches within the message rather than comparing it, so the marker is also found with other
  // text around it.
  return message.includes(NOTHING_LEFT_AFTER_TRIM) ? t('videoEditor.nothingLeft') : message;
}

function showTrimError(text: string): void {
  const title = currentTranslation().t('videoEditor.trimError');
  showModal({ type: 'error', title, message: plain(text) });
}

/** Pauses the player, and appends a step that shows its frame. */
export async function handleAddStepFromFrame(
  guideId: string,
  player: HTMLVideoElement,
): Promise<void> {
  const { t } = currentTranslation();
  // Paused first, so that the picture does not move on while it is being captured.
  player.pause();
  try {
    const picture = await captureVideoFrame(player);
    // The capture takes time, in which the user may have left the guide. The picture is then
    // dropped, without a sound or a message.
    if (!isOpen({ id: guideId })) return;
    handleAddStepWithFrame(guideId, picture);
    playShutterSound();
    const message = t('stepGuide.actions.addStepFromFrameSuccess');
    setTopNotification({ message, type: 'success' });
  } catch (error) {
    console.error('[Editor] Failed to read the frame of the video:', error);
    setError(t('app.error.capture'), error);
  }
}

/**
 * The step gets its id before it is inserted, so that the hub can be told to scroll to it
 * afterwards. In a guide without steps, the id of the last one is undefined.
 */
function handleAddStepWithFrame(guideId: string, picture: Blob): void {
  const { t } = currentTranslation();
  const title = t('app.steps.newStepFromVideoTitle');
  const description = t('app.steps.newStepFromVideoDescription');
  const step = blankStep({ title, description }, timeId('step_vid_'));
  changeIfOpen(guideId, (guide) => insertPictureStep(guide, guide.steps.at(-1)?.id, step, picture));
  changeHub({ scrollToStepId: step.id });
}
