import type { GuideDetails } from '../guide';

/**
 * Matches the case of tags to existing ones (the first spelling wins) and removes duplicates.
 * Trashed guides count too, or restoring one would introduce a second spelling.
 */
export function normalizeTags(
  tags: readonly string[] | undefined,
  guides: readonly Pick<GuideDetails, 'tags'>[],
): readonly string[] {
  const spellings = new Map<string, string>();
  for (const tag of guides.flatMap((guide) => guide.tags)) {
    const lowerCase = tag.toLowerCase();
    if (!spellings.has(lowerCase)) spellings.set(lowerCase, tag);
  }
  return [...new Set(tags?.map((tag) => spellings.get(tag.toLowerCase()) ?? tag))];
}

export function hasSameTags(one: Pick<GuideDetails, 'tags'>, other: Pick<GuideDetails, 'tags'>) {
  return joinTags(one.tags) === joinTags(other.tags);
}

/** The text in which tags are edited. */
export function joinTags(tags: readonly string[]): string {
  return tags.join(', ');
}

/** The tags in a comma-separated text, trimmed and without empty ones. */
export function splitTags(text: string): readonly string[] {
  return text
    .split(',')
    .map((tag) => tag.trim())
    .filter(Boolean);
}
