import { type SyntheticEvent, useEffect, useRef, useState } from 'react';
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
  const refused = useRef<HTMLInputElement>(undefined);
  // A value that was set by code, such as a pasted address, fires no event.
  // oxlint-disable-next-line react-hooks/exhaustive-deps -- the parent's renders bring it, and only the input can judge it
  useEffect(() => {
    if (problem && refused.current?.validity.valid) setProblem(undefined);
  });

  function showProblem(event: SyntheticEvent) {
    const input = event.target;
    if (!(input instanceof HTMLInputElement)) return;
    event.preventDefault();
    refused.current = input;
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
