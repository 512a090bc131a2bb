/** How the editor numbers steps: on its cards, in its index and inside an embedded guide. */
import type { GuideStep } from '../guide';
import { isStepOn } from '../switches';
import { type NumberedStep, numberDocumentSteps } from './numbering';

/** The number on each step's card, by step id. It is empty for unnumbered and hidden steps. */
export function stepNumbers(steps: readonly GuideStep[]): ReadonlyMap<string, string> {
  const numbers = new Map(steps.map((step) => [step.id, '']));
  for (const { step, numbering } of numberDocumentSteps(steps)) numbers.set(step.id, numbering);
  return numbers;
}

export interface IndexEntry extends NumberedStep {
  readonly subEntries: readonly NumberedStep[];
}

/** The numbered main steps with their numbered sub-steps. Those of an unnumbered main step are left out. */
export function guideIndex(steps: readonly GuideStep[]): readonly IndexEntry[] {
  const entries: IndexEntry[] = [];
  let subEntries: NumberedStep[] = [];
  for (const { step, numbering } of numberDocumentSteps(steps)) {
    if (isStepOn(step, 'isSubStep')) {
      if (numbering) subEntries.push({ step, numbering });
    } else {
      subEntries = [];
      if (numbering) entries.push({ step, numbering: `${numbering}.`, subEntries });
    }
  }
  return entries;
}

/** Labels all the steps of an embedded guide in one flat sequence, hidden ones and sub-steps too. */
export function numberEmbeddedSteps(
  steps: readonly GuideStep[],
  parentNumber: string,
): readonly NumberedStep[] {
  let count = 0;
  return steps.map((step) => ({
    step,
    numbering: isStepOn(step, 'isNumbered') ? `${parentNumber}.${++count}` : '•',
  }));
}
