/*
 * Runs the library's filters, sorting and counts over three shared guides and compares the
 * resulting titles, joined in order, with an expected string. Ñu has no folder and no steps, and
 * Nube is in the trash without a creation date.
 */
import { expect, test } from 'vitest';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import type { LibraryFilter } from '#page/hub/state';
import { countByFolder, countTags, matchesFilter, sortGuides } from './filtering';

/**
 * Shared by Ola and Nube, so that deletedAt alone keeps Nube out of the favourites, the folder and
 * the counts.
 */
const marks = { isFavorite: true, folderId: 'work', tags: ['Tax'] };
const guides = [
  sampleGuide({ title: 'Ola', ...marks, createdAt: '2026-03-01' }),
  sampleGuide({
    title: 'Ñu',
    tags: ['tax', 'Art'],
    createdAt: '2026-01-01',
    modifiedAt: '2026-04-01',
    steps: [],
  }),
  sampleGuide({ title: 'Nube', ...marks, createdAt: '', deletedAt: '2026-05-01' }),
];
const titles = (list: typeof guides) => list.map(({ title }) => title).join(' ');

test.each<[LibraryFilter, string]>([
  [{ type: 'all', id: null }, 'Ola Ñu'],
  [{ type: 'favorites', id: null }, 'Ola'],
  [{ type: 'folder', id: 'work' }, 'Ola'],
  [{ type: 'tag', id: 'tax' }, 'Ñu'],
  [{ type: 'no_folder', id: null }, 'Ñu'],
  [{ type: 'trash', id: null }, 'Nube'],
])('the filter %o keeps %s', (filter, expected) => {
  expect(titles(guides.filter((guide) => matchesFilter(guide, filter)))).toBe(expected);
});

// Ties keep the input order in both directions, as Ola and Nube do by steps. Spanish sorts Ñ as a
// letter after N, while English treats it as an accented N, so Ñu moves behind Nube.
test.each([
  ['dateModified', 'asc', 'en', 'Ñu Ola Nube'],
  ['date', 'asc', 'en', 'Ola Ñu Nube'],
  ['date', 'desc', 'en', 'Nube Ñu Ola'],
  ['steps', 'asc', 'en', 'Ola Nube Ñu'],
  ['steps', 'desc', 'en', 'Ñu Ola Nube'],
  ['title', 'asc', 'en', 'Ñu Nube Ola'],
  ['title', 'asc', 'es', 'Nube Ñu Ola'],
] as const)('sorting by %s, %s, in %s gives %s', (key, direction, locale, expected) => {
  expect(titles(sortGuides(guides, key, direction, locale))).toBe(expected);
});

test('counts leave out the trash, and tell the spellings of a tag apart', () => {
  expect(countByFolder(guides).get('work')).toBe(1);
  expect(countTags(guides, 'en').map(({ tag, count }) => `${tag} ${count}`)).toEqual([
    'Art 1',
    'tax 1',
    'Tax 1',
  ]);
});
