/** Has the title, the description or the tags of the open guide written. */
import { normalizeTags } from '#model/guide/library/tags';
import { changeOpenGuide } from '#page/guides/open-guide';
import { changeHub, currentHub } from '#page/hub/store';
import {
  emptyAnswerError,
  generateGuideDescription,
  generateGuideTitle,
  generateTagsForGuide,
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

export function handleGenerateDescriptionForGuide(currentDescription: string): Promise<void> {
  return runTask('description', {
    errorTitle: 'app.error.descriptionGenerationFailed',
    ask: (guide) => generateGuideDescription({ ...guide, description: currentDescription }),
    apply(answer) {
      const description = requireText(answer);
      // In an open box it counts as typed: Save keeps it, and Cancel takes it back.
      if (currentHub().isEditingGuideDescription) changeHub({ editGuideDescription: description });
      else changeOpenGuide((guide) => ({ ...guide, description }));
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
