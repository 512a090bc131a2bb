/** When a creation may take the window from what the user is doing, and how. */
import type { Guide } from '#model/guide/guide';
import { confirmDiscardingDictation } from '#page/guides/edit-boxes';
import { isHeaderBoxOpen } from '#page/guides/header-boxes';
import { closeGuide, handleViewGuide } from '#page/guides/open-guide';
import { isCurrentUser } from '#page/hub/jobs/display';
import { pulseBell } from '#page/hub/jobs/notifications';
import type { Job } from '#page/hub/jobs/run-job';
import { showErrorView } from '#page/hub/messages';
import type { Recovery } from '#page/hub/state';
import { changeHub, currentHub } from '#page/hub/store';
import { desktop } from '#page/outside/desktop';
import { isTextFieldFocused } from '#page/ui/keyboard';
import { currentModal } from '#page/ui/overlays/modals';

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

/**
 * Opens a new guide in the editor. Returns false if its user is gone or in the middle of something: the guide's entry
 * under the bell then leads to it.
 */
export async function openIfIdle(guide: Pick<Guide, 'id' | 'userId'>): Promise<boolean> {
  if (!(await isIdle(guide.userId))) {
    pulseBell();
    return false;
  }
  await handleViewGuide(guide, { unsavedEdits: 'save' });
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

/** Whether the user is present, and has no edit box, dialog, question or recording open, nor the cursor in a field. */
export async function isIdle(userId: string): Promise<boolean> {
  if (await desktop.isRecording()) return false;
  const { editingStepId, isEditingGuideDescription, dialogs, guideUndoState } = currentHub();
  const isTyping =
    editingStepId !== undefined ||
    isEditingGuideDescription ||
    isHeaderBoxOpen() ||
    isTextFieldFocused();
  // "Undo" of a change of style goes when its guide closes.
  const isBusy = isTyping || guideUndoState || dialogs.length > 0 || currentModal();
  return isCurrentUser(userId) && !isBusy;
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
