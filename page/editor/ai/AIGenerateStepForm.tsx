import { type FormEvent, useEffect, useRef, useState } from 'react';
import { Button } from '#page/ui/controls/Button';
import { TextArea } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { useInlineLayer } from '#page/ui/overlays/layers';
import { useTranslation } from '#page/ui/text/translation';
import type { Insertion } from '../commands/command';
import { scrollToMiddle } from '../scrolling';
import { focusOnMount } from '../use-opener';
import { useAi } from './state';
import { closeStepForm, handleGenerateStepsFromAI } from './steps-from-prompt';

const EXAMPLE_INTERVAL_MS = 3000;

/** Asks, in the slot between two cards, what steps the AI should write there. */
export function AIGenerateStepForm({ at }: { readonly at: Insertion }) {
  const { t } = useTranslation();
  const form = useRef<HTMLFormElement>(null);
  const [prompt, setPrompt] = useState(() => useAi.getState().failedPrompt);
  const example = useRotation(t('aiStepGenerator.examples'));
  useInlineLayer(form, closeStepForm);
  useEffect(() => scrollToMiddle(form.current), []);

  function handleSubmit(event: FormEvent) {
    event.preventDefault();
    void handleGenerateStepsFromAI(prompt, at);
    closeStepForm();
  }
  return (
    <form
      ref={form}
      data-guide-section
      className="card my-7 flex flex-col gap-3 border-primary p-6"
      onSubmit={handleSubmit}
    >
      <h3 className="flex items-center gap-2 text-lg font-semibold">
        <Icon name="smart_toy" className="text-[20px] text-primary" />
        {t('aiStepGenerator.title')}
      </h3>
      <p className="text-sm text-muted">{t('aiStepGenerator.description')}</p>
      <TextArea
        ref={focusOnMount}
        rows={3}
        aria-label={t('aiStepGenerator.placeholder')}
        placeholder={example}
        value={prompt}
        onChange={setPrompt}
      />
      <div className="flex justify-end gap-2">
        <Button small onClick={closeStepForm}>
          {t('common.cancel')}
        </Button>
        <Button small kind="primary" type="submit" disabled={!prompt.trim()}>
          {t('aiStepGenerator.submit')}
        </Button>
      </div>
    </form>
  );
}

function useRotation(texts: readonly string[]): string | undefined {
  const [turn, setTurn] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => setTurn((last) => last + 1), EXAMPLE_INTERVAL_MS);
    return () => clearInterval(timer);
  }, []);
  return texts[turn % texts.length];
}
