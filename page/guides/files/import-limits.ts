/** Guides that would stall the page for most of a minute. */
import type { Guide } from '#model/guide/guide';
import { currentTranslation } from '#page/ui/text/translation';

/** The parser stays out of the start-up bundle. */
const loadCheck = () => import('./parsing-work');

const MAX_STEPS = 10_000;

export class GuideTooLargeError extends Error {
  constructor(readonly title: string) {
    super(currentTranslation().t('notifications.guideTooLarge'));
  }
}

/** Returns the guide, or rejects with a `GuideTooLargeError`. */
export async function withinLimits(guide: Guide): Promise<Guide> {
  const texts = [guide, ...guide.steps].flatMap(({ title, description }) => [title, description]);
  if (guide.steps.length > MAX_STEPS || (await loadCheck()).isTooMuchToParse(texts))
    throw new GuideTooLargeError(guide.title);
  return guide;
}
