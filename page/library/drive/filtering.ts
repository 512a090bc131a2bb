import type { LibrarySortBy, SortDirection } from '#model/account/user';
import { type DriveFileEntry, driveTitleOf } from '#model/guide/library/drive-file';
import { isBlankQuery } from '#model/guide/library/search';

/** Looks in title, tags and description. A file's name is only an id. */
export function searchDriveFiles(files: readonly DriveFileEntry[], query: string) {
  if (isBlankQuery(query)) return files;
  const lowerCase = query.toLowerCase();
  return files.filter(({ appProperties, description }) =>
    [appProperties?.guideTitle, appProperties?.tags, description].some((text) =>
      text?.toLowerCase().includes(lowerCase),
    ),
  );
}

/** Sorts like `sortGuides`. A listing has no step counts, so that order goes by modification. */
export function sortDriveFiles(
  files: readonly DriveFileEntry[],
  sortBy: LibrarySortBy,
  direction: SortDirection,
  locale: string,
): DriveFileEntry[] {
  const sign = direction === 'asc' ? 1 : -1;
  if (sortBy === 'title') {
    const collator = new Intl.Collator(locale);
    return files.toSorted((a, b) => sign * collator.compare(driveTitleOf(a), driveTitleOf(b)));
  }
  const timeOf = (file: DriveFileEntry) =>
    Date.parse((sortBy === 'date' ? file.createdTime : file.modifiedTime) ?? '') || 0;
  return files.toSorted((a, b) => sign * (timeOf(b) - timeOf(a)));
}
