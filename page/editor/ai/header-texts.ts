/** Has the title, the description or the tags of the open guide written. What the user types meanwhile stays. */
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

/** The pictures of the old description go to the end of the new one. */
export function handleGenerateDescriptionForGuide(currentDescription: string): Promise<void> {
  const signal = currentHub().isEditingGuideDescription ? discardSignal() : undefined;
  let before = '';
  return runTask('description', {
    errorTitle: 'app.error.descriptionGenerationFailed',
    signal,
    ask(guide) {
      before = shownDescription();
      return generateGuideDescription({ ...guide, description: currentDescription }, signal);
    },
    apply(answer) {
      const description = requireText(answer) + picturesOf(before);
      if (shownDescription() !== before) return;
      // In an open box it counts as typed: Save keeps it, and Cancel takes it back.
      if (currentHub().isEditingGuideDescription) changeHub({ editGuideDescription: description });
      else changeOpenGuide((guide) => ({ ...guide, description }));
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
