/*
 * Pins down which fields the search reads and what each sort order means, with two files written
 * out as their ids joined together.
 */
import { expect, test } from 'vitest';
import type { DriveFileEntry } from '#model/guide/library/drive-file';
import { searchDriveFiles, sortDriveFiles } from './filtering';

/**
 * File "a" has no app properties and no modification time, to cover the fallbacks.
 */
const files: DriveFileEntry[] = [
  { id: 'a', name: 'zebra.json', description: 'Monthly', createdTime: '2026-02-01' },
  {
    id: 'b',
    name: 'b.json',
    appProperties: { guideTitle: 'Éxito', tags: 'SAP,month' },
    createdTime: '2026-01-01',
    modifiedTime: '2026-03-01',
  },
];
const ids = (found: readonly DriveFileEntry[]) => found.map(({ id }) => id).join('');

// "zebra" occurs only in a file name, which is not searched, so it finds nothing.
test.each([
  ['MONTH', 'ab'],
  ['éxito', 'b'],
  ['zebra', ''],
  [' ', 'ab'],
])('searching for "%s" finds "%s"', (query, expected) => {
  expect(ids(searchDriveFiles(files, query))).toBe(expected);
});

// Ascending by date puts the newest first: "a" from February, then "b" from January. By steps, the
// missing modification time of "a" counts as 0, so "b" leads.
test.each([
  ['title', 'asc', 'ba'],
  ['title', 'desc', 'ab'],
  ['date', 'asc', 'ab'],
  ['steps', 'asc', 'ba'],
] as const)('by %s, %s: %s', (sortBy, direction, expected) => {
  expect(ids(sortDriveFiles(files, sortBy, direction, 'es'))).toBe(expected);
});
