import type { GuideStep } from '../guide';

export type StepTexts = Pick<GuideStep, 'title' | 'description'>;

/** Returns the initial values for editing a step: the program's placeholder texts become empty. */
export function withoutDefaults(
  { title, description }: StepTexts,
  defaults: { readonly titles: readonly string[]; readonly description: string },
): StepTexts {
  const unlessDefault = (text: string, standard: readonly string[]) =>
    standard.some((other) => text.trim() === other.trim()) ? '' : text;
  return {
    title: unlessDefault(title, defaults.titles),
    description: unlessDefault(description, [defaults.description]),
  };
}
