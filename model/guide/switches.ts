/** The switches of a guide and of its steps. An absent one stands as the record says. */
import type { Guide, GuideStep, StepType } from './guide';

export type GuideSwitch = 'includeIndex' | 'descriptionVisible' | 'includeHistoryInExport';
export type StepSwitch = 'isNumbered' | 'isSubStep' | 'hiddenFromExport';

const absent = {
  includeIndex: false,
  descriptionVisible: true,
  includeHistoryInExport: false,
  isNumbered: true,
  isSubStep: false,
  hiddenFromExport: false,
} satisfies Record<GuideSwitch | StepSwitch, boolean>;

export function isOn(guide: Guide, name: GuideSwitch): boolean {
  return guide[name] ?? absent[name];
}

export function isStepOn(step: GuideStep, name: StepSwitch): boolean {
  return step[name] ?? absent[name];
}

export function toggle(guide: Guide, name: GuideSwitch): Guide {
  return { ...guide, [name]: !isOn(guide, name) };
}

/** Turns a switch of each of these steps. The first step of a guide stays a main step. */
export function toggleSteps(guide: Guide, ids: ReadonlySet<string>, name: StepSwitch): Guide {
  const steps = guide.steps.map((step, index) =>
    ids.has(step.id) && (name !== 'isSubStep' || index > 0)
      ? { ...step, [name]: !isStepOn(step, name) }
      : step,
  );
  return { ...guide, steps };
}

export function setStepType(guide: Guide, id: string, stepType: StepType): Guide {
  return changeStep(guide, id, { stepType });
}

/** Changes one step. A guide that has lost it stays as it is. */
export function changeStep(guide: Guide, id: string, change: Partial<GuideStep>): Guide {
  if (!guide.steps.some((step) => step.id === id)) return guide;
  return {
    ...guide,
    steps: guide.steps.map((step) => (step.id === id ? { ...step, ...change } : step)),
  };
}
