/** Translates or restyles all texts of the open guide. */
import type { GuideTextContent } from '#model/ai/protocol';
import { hasSameContent, withContentOf } from '#model/guide/content';
import type { Guide } from '#model/guide/guide';
import { boxTexts, withTexts } from '#page/guides/edit-box-texts';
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
    ask: (guide) => changeGuideStyle(textsOf(guide), style, languageOf(guide)),
    apply(answer, asked) {
      // Taken only now, and with what is being typed, so that Undo keeps what was edited while the answer was written.
      const hub = currentHub();
      const guideUndoState = hub.currentGuide && withTexts(hub.currentGuide, boxTexts(hub));
      changeOpenGuide((guide) => withAnswer(guide, asked, answer));
      changeHub({ guideUndoState });
    },
    onFailure: handleCloseUndoBar,
  });
}

/** Puts back the content, and the language that it is in: pictures, videos, history and publication marks stay. */
export function handleUndoStyleChange(): void {
  const { guideUndoState: copy } = currentHub();
  if (copy) {
    const { id, language } = copy;
    changeIfOpen(id, (guide) => ({ ...withContentOf(guide, copy), language }));
  }
  handleCloseUndoBar();
}

export function handleCloseUndoBar(): void {
  changeHub({ guideUndoState: undefined });
}

function textsOf({ title, description = '', steps }: Guide): GuideTextContent {
  return { guideTitle: title, guideDescription: description, steps };
}

/**
 * Each text of the answer replaces the one that was sent, unless the user has changed that meanwhile. The steps are
 * found by their ids, wherever they are now.
 */
function withAnswer(guide: Guide, asked: Guide, answer: RewrittenGuide): Guide {
  if (answer.isUnreadable) throw emptyAnswerError();
  const textsById = new Map(
    asked.steps.map((sent, index) => [sent.id, { sent, written: answer.steps[index] }]),
  );
  return {
    ...guide,
    title: rewritten(guide.title, asked.title, answer.guideTitle),
    description: rewritten(guide.description, asked.description, answer.guideDescription),
    steps: guide.steps.map((step) => {
      const { sent, written } = textsById.get(step.id) ?? {};
      if (!sent || !written) return step;
      return {
        ...step,
        title: rewritten(step.title, sent.title, written.title),
        description: rewritten(step.description, sent.description, written.description),
      };
    }),
  };
}

function rewritten<Text extends string | undefined>(now: Text, sent: Text, written: string) {
  return now === sent && written.trim() ? written : now;
}
