import { withoutLinks } from '../fields';
import type { Guide } from '../guide';
import { type Author, createdBy } from '../history';

/** A new guide with the content, folder, tags and marks of `source`, but its own history. */
export function duplicateGuide(
  source: Guide,
  { id, title, author, now }: { id: string; title: string; author: Author; now: string },
): Guide {
  return {
    ...withoutLinks(source, ['drive', 'knowledgeBase']),
    id,
    title,
    createdAt: now,
    modifiedAt: now,
    history: createdBy(author, now),
    includeHistoryInExport: false,
  };
}
