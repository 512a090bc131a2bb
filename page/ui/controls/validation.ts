import { type SyntheticEvent, useState } from 'react';
import type { Translate } from '#locales/translate';
import { useTranslation } from '../text/translation';

interface Problem {
  readonly text: (t: Translate) => string;
}

/**
 * What the browser finds wrong with an input whose form is submitted, in the user's language: the browser's own
 * bubbles speak the system's. The listeners belong on an element around the input.
 */
export function useValidation() {
  const { t } = useTranslation();
  const [problem, setProblem] = useState<Problem>();

  function showProblem(event: SyntheticEvent) {
    const input = event.target;
    if (!(input instanceof HTMLInputElement)) return;
    event.preventDefault();
    setProblem(problemOf(input));
    // Without its bubble the browser focuses nothing.
    if (input.form?.querySelector('input:invalid') === input) input.focus();
  }
  function updateProblem({ target }: SyntheticEvent) {
    if (problem && target instanceof HTMLInputElement) setProblem(problemOf(target));
  }
  return {
    problem: problem?.text(t),
    listeners: {
      // The event does not bubble.
      onInvalidCapture: showProblem,
      onInput: updateProblem,
      // For a value that was not typed.
      onBlur: updateProblem,
    },
  };
}

function problemOf(input: HTMLInputElement): Problem | undefined {
  const { validity, type, min, max, validationMessage } = input;
  if (validity.valid) return undefined;
  if (validity.valueMissing && !validity.badInput) return { text: (t) => t('fields.required') };
  if (type === 'email') return { text: (t) => t('fields.email') };
  if (type === 'url') return { text: (t) => t('importUrl.invalidUrl') };
  if (type !== 'number') return { text: () => validationMessage };
  return {
    text: (t) => (max ? t('fields.numberBetween', min, max) : t('fields.numberFrom', min)),
  };
}
