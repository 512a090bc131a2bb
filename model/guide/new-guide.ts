import type { Guide } from './guide';
import { type Author, createdBy } from './history';
import { timeId } from './time-id';

/** What differs between new guides. The rest of the record has defaults. */
export interface GuideContent
  extends
    Pick<Guide, 'title' | 'steps' | 'language'>,
    Partial<Omit<Guide, 'title' | 'steps' | 'language' | 'userId' | 'history' | 'videoFiles'>> {
  /** The guide's first video, which is dated and signed like the guide. */
  readonly video?: File;
}

interface Origin {
  readonly userId: string;
  readonly author: Author;
  readonly now: Date;
}

export function newGuide(content: GuideContent, { userId, author, now }: Origin): Guide {
  const { video, ...fields } = content;
  const createdAt = now.toISOString();
  return {
    id: timeId('guide_', now.getTime()),
    userId,
    description: '',
    descriptionVisible: true,
    createdAt,
    modifiedAt: createdAt,
    frames: [],
    renderedFrames: [],
    videoDimensions: { width: 1920, height: 1080 },
    folderId: null,
    includeIndex: true,
    tags: [],
    isFavorite: false,
    history: createdBy(author, createdAt),
    includeHistoryInExport: false,
    ...(video && {
      videoFiles: [video],
      videoRecordedAt: [createdAt],
      videoAuthors: [author.userName],
    }),
    ...fields,
  };
}
