/** Which guides the library lists, in which order, and how many each entry of the sidebar holds. */
import type { LibrarySortBy, SortDirection } from '#model/account/user';
import type { Folder, GuideDetails } from '#model/guide/guide';
import type { LibraryFilter } from '#page/hub/state';

export function matchesFilter(guide: GuideDetails, filter: LibraryFilter): boolean {
  if (guide.deletedAt) return filter.type === 'trash';
  switch (filter.type) {
    case 'all':
    case 'cloud':
      return true;
    case 'trash':
      return false;
    case 'favorites':
      return !!guide.isFavorite;
    case 'folder':
      return guide.folderId === filter.id;
    case 'tag':
      return guide.tags.includes(filter.id);
    case 'published_kb':
      return !!guide.isPublishedToKB;
    case 'uploaded_cloud':
      return !!guide.driveFileId;
    case 'no_folder':
      return !guide.folderId;
  }
}

/** "asc" is the order that people expect first: titles from A to Z, but the newest and the longest guides on top. */
export function sortGuides<T extends GuideDetails>(
  guides: readonly T[],
  sortBy: LibrarySortBy,
  direction: SortDirection,
  locale: string,
): T[] {
  const sign = direction === 'asc' ? 1 : -1;
  if (sortBy === 'title') {
    const collator = new Intl.Collator(locale);
    return guides.toSorted((a, b) => sign * collator.compare(a.title, b.title));
  }
  return guides
    .map((guide) => ({ guide, value: sortValue(guide, sortBy) }))
    .toSorted((a, b) => sign * (b.value - a.value))
    .map(({ guide }) => guide);
}

/** A guide without a readable date counts as the oldest. */
function sortValue(guide: GuideDetails, sortBy: LibrarySortBy): number {
  if (sortBy === 'steps') return guide.steps.length;
  const time = sortBy === 'date' ? guide.createdAt : (guide.modifiedAt ?? guide.createdAt);
  return Date.parse(time) || 0;
}

export function sortFolders(folders: readonly Folder[], direction: SortDirection): Folder[] {
  const sign = direction === 'asc' ? 1 : -1;
  return folders.toSorted((a, b) => sign * a.name.localeCompare(b.name));
}

export function oppositeOf(direction: SortDirection): SortDirection {
  return direction === 'asc' ? 'desc' : 'asc';
}

/** The number of guides outside the trash, by folder id. */
export function countByFolder(guides: readonly GuideDetails[]): ReadonlyMap<string, number> {
  return countBy(guides, ({ folderId }) => (folderId ? [folderId] : []));
}

export interface TagCount {
  readonly tag: string;
  readonly count: number;
}

/** The tags of the guides outside the trash, from A to Z. */
export function countTags(guides: readonly GuideDetails[], locale: string): TagCount[] {
  const collator = new Intl.Collator(locale);
  return [...countBy(guides, ({ tags }) => tags)]
    .map(([tag, count]) => ({ tag, count }))
    .toSorted((a, b) => collator.compare(a.tag, b.tag));
}

function countBy(
  guides: readonly GuideDetails[],
  keysOf: (guide: GuideDetails) => readonly string[],
): Map<string, number> {
  const counts = new Map<string, number>();
  for (const guide of guides) {
    if (guide.deletedAt) continue;
    for (const key of keysOf(guide)) counts.set(key, (counts.get(key) ?? 0) + 1);
  }
  return counts;
}
