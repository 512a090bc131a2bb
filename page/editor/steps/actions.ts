/** What the user does to one step. These change the open guide in memory; its next save writes them. */
import {
  blankStep,
  deleteStep,
  duplicateStep,
  insertSteps,
  newStepId,
} from '#model/guide/steps/steps';
import { type StepSwitch, toggleSteps } from '#model/guide/switches';
import { changeOpenGuide } from '#page/guides/open-guide';
import { changeHub, currentHub } from '#page/hub/store';
import { currentTranslation } from '#page/ui/text/translation';
import type { Insertion, StepTarget } from '../commands/command';
import { changeIfOpen } from '../open-guide';
import { confirmStepDeletion } from './confirm-deletion';
import { setSelectedSteps } from './selection';

/** Adds a blank step, scrolls to it and offers the ways to give it a picture. */
export function handleAddStep({ afterStepId }: Insertion): void {
  const { t } = currentTranslation();
  const step = blankStep({
    title: t('app.steps.newStepTitle'),
    description: t('app.steps.newStepDescription'),
  });
  changeOpenGuide((guide) => insertSteps(guide, afterStepId, [step]));
  changeHub({ scrollToStepId: step.id, imageOptionsStepId: step.id });
}

export function handleDuplicateStep(id: string): void {
  const copyId = newStepId();
  changeOpenGuide((guide) => duplicateStep(guide, id, copyId));
  changeHub({ scrollToStepId: copyId });
}

export function toggleStep(id: string, name: StepSwitch): void {
  changeOpenGuide((guide) => toggleSteps(guide, new Set([id]), name));
}

/** Asks first. After Cancel the step's menu is still open. */
export async function handleDeleteStep(
  { guideId, step }: StepTarget,
  closeMenu: () => void,
): Promise<void> {
  const answer = await confirmStepDeletion(step);
  if (answer !== 'cancelled') closeMenu();
  if (answer !== 'confirmed') return;
  changeIfOpen(guideId, (guide) => deleteStep(guide, step.id));
  setSelectedSteps(currentHub().selectedStepIds.filter((id) => id !== step.id));
}
