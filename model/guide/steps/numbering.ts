import type { GuideStep } from '../guide';
import { isStepOn } from '../switches';

export interface NumberedStep {
  readonly step: GuideStep;
  /** "3" or "3.2"; empty for an unnumbered step. */
  readonly numbering: string;
}

/**
 * The visible steps, numbered as Word, HTML, Markdown and PowerPoint documents do it. Unlike in `flattenGuide`,
 * an unnumbered step changes no counter, and embedded guides are not expanded.
 */
export function numberDocumentSteps(steps: readonly GuideStep[]): NumberedStep[] {
  let main = 0;
  let sub = 0;
  const nextNumber = (step: GuideStep): string => {
    if (!isStepOn(step, 'isNumbered')) return '';
    if (isStepOn(step, 'isSubStep')) return `${main}.${++sub}`;
    sub = 0;
    return `${++main}`;
  };
  return steps
    .filter((step) => !isStepOn(step, 'hiddenFromExport'))
    .map((step) => ({ step, numbering: nextNumber(step) }));
}

/** "3.2. Title", or the bare title of an unnumbered step. */
export function numberedTitle({ step, numbering }: NumberedStep): string {
  return numbering ? `${numbering}. ${step.title}` : step.title;
}
