/** Focusing the pictures of the open guide's steps on their clicks, and removing that focus. */
import { applyFocusChange, canRemoveFocus, type FocusChange } from '#model/guide/frames/focus';
import type { Guide } from '#model/guide/guide';
import { applyFocusToFrame, removeFocusFromFrame } from '#page/drawing/focus';
import { changeGuide, changeOpenGuide } from '#page/guides/open-guide';
import { isOpen } from '#page/guides/saving';
import { setError, setTopNotification } from '#page/hub/messages';
import { currentHub } from '#page/hub/store';
import { currentTranslation } from '#page/ui/text/translation';

type StepChange = readonly [stepId: string, change: FocusChange];

export async function handleToggleFocus(stepId: string): Promise<void> {
  await toggleFocus([stepId]);
}

export async function handleBulkToggleFocus(stepIds: readonly string[]): Promise<void> {
  if (!(await toggleFocus(stepIds))) return;
  const message = currentTranslation().t('app.notifications.bulkUpdated');
  setTopNotification({ type: 'success', message });
}

/** Returns whether something changed and nothing failed. A step that fails is reported, and the others go on. */
async function toggleFocus(stepIds: readonly string[]): Promise<boolean> {
  const { currentGuide } = currentHub();
  if (!currentGuide) return false;
  let guide: Guide = currentGuide;
  const changes: StepChange[] = [];
  let hasFailed = false;
  const report = (error: unknown) => {
    console.error('[Editor] The focus could not be changed:', error);
    setError(currentTranslation().t('app.error.title'), error);
    hasFailed = true;
  };
  // One after another, each on the result of the last: steps can share a frame.
  for (const stepId of stepIds) {
    const change = await focusChangeOf(guide, stepId).catch(report);
    if (!change) continue;
    changes.push([stepId, change]);
    guide = applyFocusChange(guide, stepId, change);
  }
  const isStored = await store(guide.id, changes).catch(report);
  return isStored === true && !hasFailed;
}

async function focusChangeOf(guide: Guide, stepId: string): Promise<FocusChange | undefined> {
  const step = guide.steps.find(({ id }) => id === stepId);
  const frame = guide.frames[step?.frameIndex ?? -1];
  if (!frame || !step?.clickPoint) return undefined;
  if (canRemoveFocus(frame)) return removeFocusFromFrame(frame, step.clickPoint);
  return frame.isFocused ? undefined : applyFocusToFrame(frame, step.clickPoint);
}

/** Applies the changes to the guide as it is now. Returns whether any of them still applied. */
async function store(id: string, changes: readonly StepChange[]): Promise<boolean> {
  const before = currentHub().currentGuide;
  if (!before || !isOpen({ id })) return false;
  const after = changes.reduce((guide, change) => applyFocusChange(guide, ...change), before);
  if (after === before) return false;
  // In memory first: if the write fails, the change stays for the guide's next save.
  changeOpenGuide(() => after);
  await changeGuide(id, (guide) => guide);
  return true;
}
