import type { GuideStep } from '../guide';

export type StepTexts = Pick<GuideStep, 'title' | 'description'>;

/** Returns the initial values for editing a step: default placeholder texts become empty. */
export function withoutDefaults(step: StepTexts, defaults: StepTexts): StepTexts {
  const unlessDefault = (text: string, standard: string) =>
    text.trim() === standard.trim() ? '' : text;
  return {
    title: unlessDefault(step.title, defaults.title),
    description: unlessDefault(step.description, defaults.description),
  };
}
