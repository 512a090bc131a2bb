import type { GuideStep } from './guide';

export type StepTexts = Pick<GuideStep, 'title' | 'description'>;

/** What an edit box begins with: a text that the program itself has put there gives way to an empty one. */
export function withoutDefaults(step: StepTexts, defaults: StepTexts): StepTexts {
  const own = (text: string, standard: string) => (text.trim() === standard.trim() ? '' : text);
  return {
    title: own(step.title, defaults.title),
    description: own(step.description, defaults.description),
  };
}
