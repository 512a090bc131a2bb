import type { Guide } from '../guide';
import { type Author, createdBy } from '../history';

/** Fields that tie a guide to its copies in Drive and in the knowledge base. */
const remoteFields = [
  'driveFileId',
  'driveVideoFileId',
  'lastSynced',
  'isPublishedToKB',
  'publishedCategoryId',
  'publishedSubcategoryId',
  'kbIsUnlisted',
  'kbExcludeFromAI',
  'sizeInBytes',
  'views',
  'helpfulVotes',
  'totalVotes',
] as const satisfies readonly (keyof Guide)[];

/** A new guide with the content, folder, tags and marks of `source`, but its own history. */
export function duplicateGuide(
  source: Guide,
  { id, title, author, now }: { id: string; title: string; author: Author; now: string },
): Guide {
  const copy = {
    ...source,
    id,
    title,
    createdAt: now,
    modifiedAt: now,
    history: createdBy(author, now),
    includeHistoryInExport: false,
  };
  for (const field of remoteFields) delete copy[field];
  return copy;
}
