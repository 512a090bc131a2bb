import type { StepTexts } from './default-texts';
import type { Guide } from './guide';
import { type Author, createdBy } from './history';
import { blankStep } from './steps';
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
  author,
  now,
  step,
  folderId = null,
  ...rest
}: BlankGuideOptions): Guide {
  const createdAt = now.toISOString();
  return {
    id: timeId('guide_', now.getTime()),
    ...rest,
    description: '',
    descriptionVisible: true,
    createdAt,
    modifiedAt: createdAt,
    steps: [blankStep(step, timeId('step_', now.getTime()))],
    frames: [],
    renderedFrames: [],
    videoDimensions: { width: 1920, height: 1080 },
    folderId,
    includeIndex: false,
    includeHistoryInExport: false,
    tags: [],
    isFavorite: false,
    history: createdBy(author, createdAt),
  };
}
