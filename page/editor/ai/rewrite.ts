/** Translates or restyles all texts of the open guide. */
import type { GuideTextContent } from '#model/ai/protocol';
import { hasSameContent, withContentOf } from '#model/guide/content';
import type { Guide } from '#model/guide/guide';
import { changeGuide, changeOpenGuide } from '#page/guides/open-guide';
import { changeHub, currentHub } from '#page/hub/store';
import {
  changeGuideStyle,
  emptyAnswerError,
  type RewrittenGuide,
  translateGuide,
} from '#page/outside/ai';
import { changeIfOpen } from '../open-guide';
import { languageOf, runTask } from './run-task';

export const guideStyles = [
  'simplify',
  'technical',
  'informal',
  'formal',
  'neutral',
  'very_informal',
] as const;

export function handleTranslateGuide(language: string): Promise<void> {
  return runTask('translation', {
    errorTitle: 'app.error.translationFailed',
    ask: (guide) => translateGuide(textsOf(guide), language),
    async apply(answer, asked) {
      changeOpenGuide((guide) => ({ ...withAnswer(guide, asked, answer), language }));
      // A save point writes only changed content, and the language does not count as that.
      const { currentGuide, lastWrittenGuide } = currentHub();
      if (currentGuide && lastWrittenGuide && hasSameContent(currentGuide, lastWrittenGuide)) {
        await changeGuide(asked.id, (guide) => guide);
      }
    },
  });
}

export function handleStyleChange(style: (typeof guideStyles)[number]): Promise<void> {
  return runTask('style', {
    errorTitle: 'aiService.styleFailed',
    ask(guide) {
      changeHub({ guideUndoState: guide });
      return changeGuideStyle(textsOf(guide), style, languageOf(guide));
    },
    apply(answer, asked) {
      // The copy is gone if the guide was closed and opened again meanwhile.
      const guideUndoState = currentHub().guideUndoState ?? currentHub().currentGuide;
      changeOpenGuide((guide) => withAnswer(guide, asked, answer));
      changeHub({ guideUndoState });
    },
    onFailure: handleCloseUndoBar,
  });
}

/** Puts back the content only: videos, history and publication marks gained since stay. */
export function handleUndoStyleChange(): void {
  const { guideUndoState: copy } = currentHub();
  if (copy) changeIfOpen(copy.id, (guide) => withContentOf(guide, copy));
  handleCloseUndoBar();
}

export function handleCloseUndoBar(): void {
  changeHub({ guideUndoState: undefined });
}

function textsOf({ title, description = '', steps }: Guide): GuideTextContent {
  return { guideTitle: title, guideDescription: description, steps };
}

/** Each entry of the answer goes to the step that was sent in its place, wherever that is now. */
function withAnswer(guide: Guide, asked: Guide, answer: RewrittenGuide): Guide {
  if (answer.isUnreadable) throw emptyAnswerError();
  const textsById = new Map(asked.steps.map(({ id }, index) => [id, answer.steps[index]]));
  return {
    ...guide,
    title: unlessBlank(answer.guideTitle) ?? guide.title,
    description: unlessBlank(answer.guideDescription) ?? guide.description,
    steps: guide.steps.map((step) => {
      const texts = textsById.get(step.id);
      if (!texts) return step;
      return {
        ...step,
        title: unlessBlank(texts.title) ?? step.title,
        description: unlessBlank(texts.description) ?? step.description,
      };
    }),
  };
}

function unlessBlank(text: string): string | undefined {
  return text.trim() ? text : undefined;
}
