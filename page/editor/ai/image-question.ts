/** Questions about a step's picture. */
import { findStep } from '#model/guide/steps/steps';
import { changeStep } from '#model/guide/switches';
import { changeOpenGuide } from '#page/guides/open-guide';
import { changeHub, currentHub } from '#page/hub/store';
import { askAIAboutImage, requireText } from '#page/outside/ai';
import type { SafeHtml } from '#page/ui/text/sanitize';
import type { StepTarget } from '../commands/command';
import { languageOf } from './run-task';
import { useAi } from './state';

export function openImageQuestion({ step, picture }: StepTarget): void {
  useAi.setState({ imageQuestion: picture && { stepId: step.id, picture } });
}

export function closeImageQuestion(): void {
  useAi.setState({ imageQuestion: undefined });
}

export async function handleAskAIAboutImage(
  picture: Blob,
  question: string,
  signal: AbortSignal,
): Promise<SafeHtml> {
  const language = languageOf(currentHub().currentGuide);
  return requireText(await askAIAboutImage(picture, question, language, signal));
}

/** If the step's box is open, the answer goes there: its Save would overwrite the step. */
export function addAnswerToDescription(stepId: string, answer: SafeHtml): void {
  const withAnswer = (description = '') =>
    description ? `${description}<br/><br/>${answer}` : answer;
  const { editingStepId, editStepDescription } = currentHub();
  if (editingStepId === stepId) {
    changeHub({ editStepDescription: withAnswer(editStepDescription) });
  } else {
    changeOpenGuide((guide) =>
      changeStep(guide, stepId, { description: withAnswer(findStep(guide, stepId)?.description) }),
    );
  }
  closeImageQuestion();
}
