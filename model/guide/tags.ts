import type { GuideDetails } from './guide';

/**
 * Writes tags as the guides write them already, where only the case differs: the first spelling wins. Repeats
 * are dropped. Guides in the trash count, or restoring one would bring a second spelling.
 */
export function normalizeTags(
  tags: readonly string[] | undefined,
  guides: readonly Pick<GuideDetails, 'tags'>[],
): readonly string[] {
  const spellings = new Map<string, string>();
  for (const tag of guides.flatMap((guide) => guide.tags)) {
    const plain = tag.toLowerCase();
    if (!spellings.has(plain)) spellings.set(plain, tag);
  }
  return [...new Set(tags?.map((tag) => spellings.get(tag.toLowerCase()) ?? tag))];
}
