import { messageOf } from '#model/errors';
import { blankStep, insertSteps } from '#model/guide/steps/steps';
import { timeId } from '#model/guide/time-id';
import { changeOpenGuide } from '#page/guides/open-guide';
import { isOpen } from '#page/guides/saving';
import { runJob } from '#page/hub/jobs/run-job';
import { changeHub, currentHub } from '#page/hub/store';
import { generateStepsFromPrompt } from '#page/outside/ai';
import { currentTranslation } from '#page/ui/text/translation';
import type { Insertion } from '../commands/command';
import { languageOf, showAiError } from './run-task';
import { useAi } from './state';

export function openStepForm(at: Insertion): void {
  useAi.setState({ aiGenerationForm: at });
}

export function closeStepForm(): void {
  useAi.setState({ aiGenerationForm: undefined, failedPrompt: '' });
}

/** Has steps written and inserts them. The slot shows a waiting card meanwhile. */
export async function handleGenerateStepsFromAI(prompt: string, at: Insertion): Promise<void> {
  const { guideId: id, afterStepId } = at;
  if (!isOpen({ id })) return;
  const { t } = currentTranslation();
  const language = languageOf(currentHub().currentGuide);
  const outcome = await runJob({
    title: t('aiStepGenerator.title'),
    display: { kind: 'step', guideId: id, afterStepId },
    async run({ signal }) {
      const answer = await generateStepsFromPrompt(prompt, language, signal);
      if (answer.length === 0) throw new Error(t('aiService.noSteps'));
      if (!isOpen({ id })) return;
      const steps = answer.map((texts) => blankStep(texts, newAiStepId()));
      changeOpenGuide((guide) => insertSteps(guide, afterStepId, steps));
      changeHub({ scrollToStepId: steps[0]?.id });
    },
    completed: () => undefined,
    failed: (cause) => ({
      title: t('aiService.stepsFailed'),
      message: messageOf(cause),
      read: true,
    }),
  });
  if (outcome.status === 'failed' && isOpen({ id })) {
    useAi.setState({ failedPrompt: prompt });
    showAiError('aiService.stepsFailed', outcome.cause);
  }
}

function newAiStepId(): string {
  return `${timeId('step_ai_')}_${Math.random()}`;
}
