/** Whether work that ends in the background may take the window from what the user is doing. */
import type { Guide } from '#model/guide/guide';
import { isCurrentUser } from '#page/hub/jobs/display';
import { pulseBell } from '#page/hub/jobs/notifications';
import { currentHub } from '#page/hub/store';
import { desktop } from '#page/outside/desktop';
import { isTextFieldFocused } from '#page/ui/keyboard';
import { currentModal } from '#page/ui/overlays/modals';
import { isHeaderBoxOpen } from './header-boxes';
import { handleViewGuide } from './open-guide';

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

/**
 * Whether the user is present, waits for no other guide, and has no edit box, dialog, question or recording open, nor
 * the cursor in a field.
 */
export async function isIdle(userId: string): Promise<boolean> {
  if (await desktop.isRecording()) return false;
  const { view, editingStepId, isEditingGuideDescription, dialogs, guideUndoState } = currentHub();
  const isTyping =
    editingStepId !== undefined ||
    isEditingGuideDescription ||
    isHeaderBoxOpen() ||
    isTextFieldFocused();
  // "Undo" goes when its guide closes. That of a translation can stay on screen for hours, and holds up no new guide.
  const isTryingStyle = guideUndoState?.task === 'style';
  const isBusy = isTyping || isTryingStyle || dialogs.length > 0 || currentModal();
  return isCurrentUser(userId) && view !== 'loading' && !isBusy;
}
