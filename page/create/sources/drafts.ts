/** From what the AI service has written to the steps and frames of a new guide. */
import type { Guide, GuideStep } from '#model/guide/guide';
import type { GuideContent } from '#model/guide/new-guide';
import { timeId } from '#model/guide/time-id';
import type { AiGuideDraft, AiStepDraft } from '#page/outside/ai';
import { requireReadable } from '../course/chunks';

/**
 * A `frameIndex` that names none of the pictures is left out: it would show a picture that is added later.
 * Each step's id is the prefix, the time and its position.
 */
export function stepsAndFrames(
  idPrefix: string,
  drafts: readonly AiStepDraft[],
  pictures: readonly Blob[] = [],
): Pick<Guide, 'steps' | 'frames' | 'renderedFrames'> {
  const idBase = timeId(idPrefix);
  return {
    steps: drafts.map(({ title, description, frameIndex }, index): GuideStep => ({
      id: `${idBase}_${index}`,
      title,
      description,
      ...(frameIndex !== undefined && pictures[frameIndex] && { frameIndex }),
      clickPoint: null,
      isNumbered: true,
      stepType: 'normal',
    })),
    frames: pictures.map((sourceImage) => ({ sourceImage, annotations: [] })),
    renderedFrames: pictures,
  };
}

/** Throws if the answer was unreadable. */
export function headerOf(
  draft: AiGuideDraft,
  fallbackTitle: string,
): Pick<GuideContent, 'title' | 'description' | 'tags'> {
  requireReadable(draft);
  const { guideTitle, guideDescription, tags } = draft;
  return { title: guideTitle || fallbackTitle, description: guideDescription, tags };
}
