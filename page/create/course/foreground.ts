/** When a creation may take the window from what the user is doing, and how. */
import { confirmDiscardingDictation } from '#page/guides/edit-boxes';
import { isIdle } from '#page/guides/idle';
import { closeGuide } from '#page/guides/open-guide';
import { isCurrentUser } from '#page/hub/jobs/display';
import { pulseBell } from '#page/hub/jobs/notifications';
import type { Job } from '#page/hub/jobs/run-job';
import { showErrorView } from '#page/hub/messages';
import type { Recovery } from '#page/hub/state';
import { changeHub, currentHub } from '#page/hub/store';
import { desktop } from '#page/outside/desktop';

/**
 * Saves and closes the open guide, edit boxes included, and shows the card of a job that was started
 * `inBackground`. Returns false if the guide stays open: the job then goes on without its card. One that
 * `startsByItself` shows it only to an idle user.
 */
export async function takeForeground(job: Job, startsByItself = false): Promise<boolean> {
  const isFree = startsByItself
    ? await isIdle(job.userId)
    : !(await desktop.isRecording()) && !holdsUnsavable() && isCurrentUser(job.userId);
  if (!isFree || !(await closeGuide('library', { unsavedEdits: 'save' }))) {
    pulseBell();
    return false;
  }
  changeHub({ error: undefined });
  job.show();
  return true;
}

export interface Failure {
  readonly title: string;
  readonly details: string;
  readonly recovery?: Recovery;
}

/** Shows the error view, after saving and closing the open guide. If that fails, the guide stays. */
export async function showFailure({ title, details, recovery }: Failure): Promise<void> {
  if (!(await confirmDiscardingDictation())) return;
  if (currentHub().currentGuide && !(await closeGuide('library', { unsavedEdits: 'save' }))) return;
  showErrorView(title, details, recovery);
}

/**
 * A dialog such as the image editor would close with its guide, and what it holds cannot be saved from here. Neither
 * can a dictation.
 */
function holdsUnsavable(): boolean {
  const { currentGuide, dialogs, dictation } = currentHub();
  if (!currentGuide) return false;
  return dictation !== undefined || dialogs.some(({ guideId }) => guideId === currentGuide.id);
}
