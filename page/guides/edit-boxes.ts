/** The edit boxes of the open guide: one for a step, one for the description. At most one of them is open. */
import { type StepTexts, withoutDefaults } from '#model/guide/steps/default-texts';
import { closedBoxes, type GuidesState } from '#page/hub/guide-state';
import { changeHub, currentHub, onHubChange } from '#page/hub/store';
import { ask, type Answer, closeModalWithKey } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { boxTexts, pendingTexts, refreshedBoxes, settledBoxes, withTexts } from './edit-box-texts';
import { isOpen, saveCurrentGuideAndHandleHistory, updateAndSaveGuide } from './saving';

/**
 * Opens the box of a step. Embedded guides have none.
 * @param editingStepCaret where the caret goes in the description. Default: into the title
 */
export async function handleEditStepStart(
  id: string,
  editingStepCaret?: GuidesState['editingStepCaret'],
): Promise<void> {
  if (currentHub().editingStepId === id || !(await settleEditBoxes())) return;
  const step = currentHub().currentGuide?.steps.find((other) => other.id === id);
  if (!step || step.stepType === 'embedded_guide') return;
  const editingStepSnapshot = initialTexts(step);
  changeHub({
    editingStepId: id,
    editStepTitle: editingStepSnapshot.title,
    editStepDescription: editingStepSnapshot.description,
    editingStepSnapshot,
    editingStepCaret,
  });
}

function initialTexts(step: StepTexts): StepTexts {
  const { t } = currentTranslation();
  return withoutDefaults(step, {
    titles: [t('recorder.defaultStepDescription'), t('recorder.rightClickStepDescription')],
    description: t('app.steps.newStepDescription'),
  });
}

export async function handleEditGuideDescriptionStart(): Promise<void> {
  if (currentHub().isEditingGuideDescription || !(await settleEditBoxes())) return;
  const { description = '' } = currentHub().currentGuide ?? {};
  changeHub({
    isEditingGuideDescription: true,
    editGuideDescription: description,
    editingGuideDescriptionSnapshot: description,
  });
}

/** When the AI changes the guide under an open box, Save must not write the old texts back. */
onHubChange((hub, before) => {
  if (hub.currentGuide !== before.currentGuide)
    changeHub(refreshedBoxes(hub, before.currentGuide, initialTexts));
});

/**
 * Saves the open box and closes it, unless the save failed or the user kept typing meanwhile. Does nothing while
 * dictated words are still to come into it.
 */
export async function handleEditSave(): Promise<void> {
  if (currentHub().dictation) return;
  const texts = boxTexts(currentHub());
  const saved = await updateAndSaveGuide((guide) => withTexts(guide, texts), { skipHistory: true });
  if (!saved || !isOpen(saved)) return;
  changeHub(settledBoxes(currentHub(), texts));
  if (!pendingTexts(currentHub()) && !currentHub().dictation) closeEditBoxes();
}

/** Closes the boxes. What was typed since their last save is gone. */
export function closeEditBoxes(): void {
  changeHub(closedBoxes);
  discarding = new AbortController();
}

let discarding = new AbortController();

/** Aborts when the user discards the box that is open now, and with it what is still being written for it. */
export function discardSignal(): AbortSignal {
  return discarding.signal;
}

/** Closes the boxes for Cancel, Escape and "Discard". */
export function discardEditBoxes(): void {
  discarding.abort();
  closeEditBoxes();
}

/** Tab leads from the text to Cancel. Whoever only meant to indent, and goes on with Enter, is asked first. */
export async function cancelByKey(): Promise<void> {
  const hub = currentHub();
  if (pendingTexts(hub) || hub.dictation) await settleEditBoxes();
  else discardEditBoxes();
}

/**
 * Asks before words are lost that are being dictated, and then ends the dictation. False if the user stays. The
 * question is withdrawn when the words arrive, or when their transcription fails: the user then sees it in the box.
 */
export async function confirmDiscardingDictation(): Promise<boolean> {
  const { dictation } = currentHub();
  if (!dictation) return true;
  const { t } = currentTranslation();
  const key = 'discard-dictation';
  const unsubscribe = onHubChange((hub) => {
    if (hub.dictation !== dictation) closeModalWithKey(key);
  });
  const answer = await ask({
    key,
    type: 'question',
    title: t('dictation.tooltip'),
    message: message(t, 'dictation.unfinished'),
    confirmText: t('modals.unsavedChanges.discard'),
    isDestructive: true,
  });
  unsubscribe();
  if (answer !== 'confirmed') return false;
  dictation.discard();
  return true;
}

/**
 * Asks what to do with unsaved texts: "confirmed" saves them, "cancelled" discards them, and "dismissed"
 * keeps editing. Without unsaved texts it returns "confirmed" at once. A dictation is asked about first.
 */
export async function askAboutEditBoxes(): Promise<Answer> {
  if (!(await confirmDiscardingDictation())) return 'dismissed';
  if (!pendingTexts(currentHub())) return 'confirmed';
  const { t } = currentTranslation();
  return ask({
    key: 'unsaved-edits',
    type: 'question',
    title: t('modals.unsavedChanges.title'),
    message: message(t, 'modals.unsavedChanges.message'),
    confirmText: t('modals.unsavedChanges.save'),
    cancelText: t('modals.unsavedChanges.discard'),
    showDismissButton: true,
  });
}

/** Closes the open box, as for another to open. Returns false if it has to stay open. */
async function settleEditBoxes(): Promise<boolean> {
  const answer = await askAboutEditBoxes();
  if (answer === 'dismissed') return false;
  if (answer === 'confirmed')
    // Repeats if the user kept typing during the write.
    while (pendingTexts(currentHub()))
      if (!(await saveCurrentGuideAndHandleHistory())) return false;
  if (answer === 'cancelled') discardEditBoxes();
  else closeEditBoxes();
  return true;
}
