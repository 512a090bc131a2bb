/** Has the title, the description or the tags of the open guide written. */
import { normalizeTags } from '#model/guide/library/tags';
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
    apply(answer) {
      const title = answer.trim();
      if (!title) throw emptyAnswerError();
      changeOpenGuide((guide) => ({ ...guide, title }));
    },
  });
}

/** The pictures of the old description go to the end of the new one. */
export function handleGenerateDescriptionForGuide(currentDescription: string): Promise<void> {
  const signal = currentHub().isEditingGuideDescription ? discardSignal() : undefined;
  return runTask('description', {
    errorTitle: 'app.error.descriptionGenerationFailed',
    signal,
    ask: (guide) => generateGuideDescription({ ...guide, description: currentDescription }, signal),
    apply(answer) {
      const text = requireText(answer);
      const withPictures = (old = '') => text + picturesOf(old);
      // In an open box it counts as typed: Save keeps it, and Cancel takes it back.
      const { isEditingGuideDescription, editGuideDescription } = currentHub();
      if (isEditingGuideDescription) {
        changeHub({ editGuideDescription: withPictures(editGuideDescription) });
      } else {
        changeOpenGuide((guide) => ({ ...guide, description: withPictures(guide.description) }));
      }
    },
  });
}

export function handleGenerateTagsForGuide(): Promise<void> {
  return runTask('tags', {
    errorTitle: 'app.error.title',
    ask: generateTagsForGuide,
    apply(answer) {
      const written = answer.filter((tag) => tag.trim());
      if (written.length === 0) throw emptyAnswerError();
      changeOpenGuide((guide) => ({ ...guide, tags: normalizeTags(written, currentHub().guides) }));
    },
  });
}
