import type { Guide } from './guide';
import type { Author } from './history';
import { newGuide } from './new-guide';
import type { StepTexts } from './steps/default-texts';
import { blankStep } from './steps/steps';
import { timeId } from './time-id';

interface BlankGuideOptions {
  readonly userId: string;
  readonly author: Author;
  readonly now: Date;
  readonly name: string;
  readonly title: string;
  /** The texts of the first step. */
  readonly step: StepTexts;
  readonly language: string;
  readonly folderId?: string | null;
}

/** Creates a guide with a single step, for writing by hand. */
export function blankGuide({
  userId,
  author,
  now,
  step,
  folderId = null,
  ...rest
}: BlankGuideOptions): Guide {
  const steps = [blankStep(step, timeId('step_', now.getTime()))];
  return newGuide({ ...rest, steps, folderId, includeIndex: false }, { userId, author, now });
}
