/** The boolean options of a guide and of its steps. Unset ones fall back to `defaults`. */
import type { Guide, GuideStep, StepType } from './guide';

export type GuideSwitch = 'includeIndex' | 'descriptionVisible' | 'includeHistoryInExport';
export type StepSwitch = 'isNumbered' | 'isSubStep' | 'hiddenFromExport';

const defaults = {
  includeIndex: false,
  descriptionVisible: true,
  includeHistoryInExport: false,
  isNumbered: true,
  isSubStep: false,
  hiddenFromExport: false,
} satisfies Record<GuideSwitch | StepSwitch, boolean>;

export function isOn(guide: Guide, name: GuideSwitch): boolean {
  return guide[name] ?? defaults[name];
}

export function isStepOn(step: GuideStep, name: StepSwitch): boolean {
  return step[name] ?? defaults[name];
}

export function toggle(guide: Guide, name: GuideSwitch): Guide {
  return { ...guide, [name]: !isOn(guide, name) };
}

/** Toggles an option on each of these steps. The first step cannot become a sub-step. */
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

/** Updates one step. Returns the guide unchanged if the step no longer exists. */
export function changeStep(guide: Guide, id: string, change: Partial<GuideStep>): Guide {
  if (!guide.steps.some((step) => step.id === id)) return guide;
  return {
    ...guide,
    steps: guide.steps.map((step) => (step.id === id ? { ...step, ...change } : step)),
  };
}
