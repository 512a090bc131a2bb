import type { StepTexts } from './default-texts';
import type { Guide } from './guide';
import { type Author, createdBy } from './history';
import { timeId } from './time-id';

interface Beginning {
  readonly userId: string;
  readonly author: Author;
  readonly now: Date;
  readonly name: string;
  readonly title: string;
  /** Of its one step. */
  readonly step: StepTexts;
  readonly language: string;
}

/** A guide to be written by hand, with one step to begin with. */
export function blankGuide({ author, now, step, ...rest }: Beginning): Guide {
  const createdAt = now.toISOString();
  return {
    id: timeId('guide_', now.getTime()),
    ...rest,
    description: '',
    descriptionVisible: true,
    createdAt,
    modifiedAt: createdAt,
    steps: [
      {
        id: timeId('step_', now.getTime()),
        ...step,
        clickPoint: null,
        isNumbered: true,
        stepType: 'normal',
        isSubStep: false,
      },
    ],
    frames: [],
    renderedFrames: [],
    videoDimensions: { width: 1920, height: 1080 },
    folderId: null,
    includeIndex: false,
    includeHistoryInExport: false,
    tags: [],
    isFavorite: false,
    history: createdBy(author, createdAt),
  };
}
