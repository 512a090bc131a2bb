/** Selecting steps, and acting on the selected ones. */
import { deleteSteps } from '#model/guide/steps/steps';
import { type StepSwitch, toggleSteps } from '#model/guide/switches';
import { changeOpenGuide } from '#page/guides/open-guide';
import { changeHub, currentHub } from '#page/hub/store';
import { resetOutsideView } from '#page/hub/views';
import type { GuideTarget } from '../commands/command';
import { changeIfOpen } from '../open-guide';
import { confirmDeletion, confirmStepDeletion } from './confirm-deletion';

resetOutsideView('viewer', () => setSelectedSteps([]));

export function setSelectedSteps(selectedStepIds: readonly string[]): void {
  changeHub({ selectedStepIds });
}

export function handleToggleStepSelection(id: string): void {
  const { selectedStepIds: ids } = currentHub();
  setSelectedSteps(ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id]);
}

export function invertSelection({ guide }: GuideTarget): void {
  const selected = new Set(currentHub().selectedStepIds);
  setSelectedSteps(guide.steps.map((step) => step.id).filter((id) => !selected.has(id)));
}

export function toggleSelectedSteps(name: StepSwitch): void {
  const ids = new Set(currentHub().selectedStepIds);
  changeOpenGuide((guide) => toggleSteps(guide, ids, name));
}

export async function handleBulkDelete({ guide }: GuideTarget): Promise<void> {
  const ids = new Set(currentHub().selectedStepIds);
  const [step, ...others] = guide.steps.filter(({ id }) => ids.has(id));
  if (!step) return;
  const answer = others.length
    ? await confirmDeletion(
        'modals.confirmDelete.bulkStepsTitle',
        'modals.confirmDelete.bulkStepsMessage',
        ids.size,
      )
    : await confirmStepDeletion(step);
  if (answer !== 'confirmed') return;
  changeIfOpen(guide.id, (latest) => deleteSteps(latest, ids));
  setSelectedSteps([]);
}
