/** Translates or restyles all texts of the open guide. */
import type { GuideTextContent } from '#model/ai/protocol';
import { hasSameContent } from '#model/guide/content';
import type { Guide } from '#model/guide/guide';
import { rebaseGuide } from '#model/guide/rebase';
import { changeGuide, changeOpenGuide } from '#page/guides/open-guide';
import type { GuideChange } from '#page/guides/saving';
import type { Rewriting } from '#page/hub/guide-state';
import { changeHub, currentHub } from '#page/hub/store';
import {
  changeGuideStyle,
  emptyAnswerError,
  type RewrittenGuide,
  translateGuide,
} from '#page/outside/ai';
import { changeIfOpen } from '../open-guide';
import { languageOf, runTask, showAiError } from './run-task';

export const guideStyles = [
  'simplify',
  'technical',
  'informal',
  'formal',
  'neutral',
  'very_informal',
] as const;

/** Also into the language that the guide is marked with: its texts may be in another one. */
export function handleTranslateGuide(language: string): Promise<void> {
  return runTask('translation', {
    errorTitle: 'app.error.translationFailed',
    ask: (guide) => translateGuide(textsOf(guide), language),
    async apply(answer, asked) {
      rewrite('translation', (guide) => ({ ...withAnswer(guide, asked, answer), language }));
      await saveLanguage();
    },
  });
}

export function handleStyleChange(style: (typeof guideStyles)[number]): Promise<void> {
  return runTask('style', {
    errorTitle: 'aiService.styleFailed',
    ask: (guide) => changeGuideStyle(textsOf(guide), style, languageOf(guide)),
    apply(answer, asked) {
      rewrite('style', (guide) => withAnswer(guide, asked, answer));
    },
  });
}

/** Changes the texts of the open guide, and offers to take that back. */
function rewrite(task: Rewriting['task'], change: GuideChange): void {
  const { currentGuide: before, guideUndoState: earlier } = currentHub();
  if (!before) return;
  const after = change(before);
  if (hasSameContent(before, after) && before.language === after.language) return;
  changeOpenGuide(() => after);
  changeHub({ guideUndoState: { task, before, after, earlier } });
}

/** Takes back the last rewriting, but nothing that the user has done since, and offers the one before. */
export function handleUndoStyleChange(): void {
  const { guideUndoState: last } = currentHub();
  if (!last) return;
  const { before, after, earlier } = last;
  changeHub({ guideUndoState: earlier });
  changeIfOpen(after.id, (guide) => rebaseGuide(after, before, guide));
  void saveLanguage().catch((cause: unknown) => showAiError('app.error.autoSave', cause));
}

/** A save point writes only changed content, and the language does not count as that. */
async function saveLanguage(): Promise<void> {
  const { currentGuide: guide, lastWrittenGuide: written } = currentHub();
  if (guide && written && guide.language !== written.language && hasSameContent(guide, written))
    await changeGuide(guide.id, (latest) => latest);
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
