/** Has the title, the description or the tags of the open guide written. What the user types meanwhile stays. */
import type { RefObject } from 'react';
import { hasSameTags, normalizeTags } from '#model/guide/library/tags';
import { discardSignal } from '#page/guides/edit-boxes';
import { changeOpenGuide } from '#page/guides/open-guide';
import { changeHub, currentHub } from '#page/hub/store';
import {
  emptyAnswerError,
  generateGuideDescription,
  generateGuideTitle,
  generateTagsForGuide,
  picturesOf,
  requireText,
} from '#page/outside/ai';
import type { EditingArea } from '#page/richtext/editing-area';
import { typingPause } from '#page/richtext/typing';
import { sanitizeHtml } from '#page/ui/text/sanitize';
import { runTask } from './run-task';

export function handleGenerateTitleForGuide(): Promise<void> {
  return runTask('title', {
    errorTitle: 'app.error.title',
    ask: generateGuideTitle,
    apply(answer, asked) {
      const title = answer.trim();
      if (!title) throw emptyAnswerError();
      changeOpenGuide((guide) => (guide.title === asked.title ? { ...guide, title } : guide));
    },
  });
}

/**
 * The pictures of the old description go to the end of the new one.
 * @param area where the user types, if asked from the open box
 */
export function handleGenerateDescriptionForGuide(
  currentDescription: string,
  area?: RefObject<EditingArea | undefined>,
): Promise<void> {
  const signal = currentHub().isEditingGuideDescription ? discardSignal() : undefined;
  let before = '';
  return runTask('description', {
    errorTitle: 'app.error.descriptionGenerationFailed',
    signal,
    async ask(guide) {
      before = shownDescription();
      const sent = { ...guide, description: currentDescription };
      const answer = await generateGuideDescription(sent, signal);
      if (area?.current && signal) await typingPause(area.current.element, signal);
      return answer;
    },
    apply(answer) {
      const description = requireText(answer) + picturesOf(before);
      if (shownDescription() !== before) return;
      if (!currentHub().isEditingGuideDescription)
        return changeOpenGuide((guide) => ({ ...guide, description }));
      // In an open box it counts as typed: Save keeps it, and Cancel and undo take it back.
      area?.current?.rewrite(sanitizeHtml(description));
      // The box has no area while the description is hidden.
      if (shownDescription() === before) changeHub({ editGuideDescription: description });
    },
  });
}

/** The text of the open box, or else of the guide. */
function shownDescription(): string {
  const { isEditingGuideDescription, editGuideDescription, currentGuide } = currentHub();
  return isEditingGuideDescription ? editGuideDescription : (currentGuide?.description ?? '');
}

export function handleGenerateTagsForGuide(): Promise<void> {
  return runTask('tags', {
    errorTitle: 'app.error.title',
    ask: generateTagsForGuide,
    apply(answer, asked) {
      const written = answer.filter((tag) => tag.trim());
      if (written.length === 0) throw emptyAnswerError();
      const tags = normalizeTags(written, currentHub().guides);
      changeOpenGuide((guide) => (hasSameTags(guide, asked) ? { ...guide, tags } : guide));
    },
  });
}
