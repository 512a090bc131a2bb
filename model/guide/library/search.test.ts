/*
 * Checks what a query matches, and when the cached texts and results of a GuideSearch may be
 * reused. The tests share one guide, whose fields are joined as lower-case lines.
 */
import { expect, test, vi } from 'vitest';
import { sampleGuide } from '../testing/sample-guide';
import { GuideSearch } from './search';

const stripTags = (html: string) => html.replaceAll(/<[^>]*>/g, '');

const guide = sampleGuide({
  title: 'Año nuevo',
  tags: ['Billing'],
  description: '<p>Send <b>it</b></p>',
  steps: [{ id: 'one', title: 'Open', description: '<a href="secret">Press Save</a>' }],
});

// "año " matches inside the title, but "nuevo " does not, because a line break follows that word.
// "secret" stands only in a link's attribute, which stripTags removes.
test.each([
  ['AÑO', true],
  ['ano', false],
  ['bill', true],
  ['send it', true],
  ['open', true],
  ['press s', true],
  ['secret', false],
  ['año ', true],
  ['nuevo ', false],
  ['nuevobilling', false],
  [' ', false],
])('searching for "%s" finds the guide: %s', (query, isFound) => {
  expect(new GuideSearch(stripTags).find([guide], query)).toEqual(isFound ? [guide] : []);
});

test('a reloaded guide is parsed again only if its texts have changed', () => {
  const parse = vi.fn(stripTags);
  const search = new GuideSearch(parse);
  search.textOf(guide);
  parse.mockClear();
  expect(search.find([structuredClone(guide)], 'save')).toHaveLength(1);
  expect(parse).not.toHaveBeenCalled();
  const edited = { ...guide, steps: [{ id: 'one', title: 'Open', description: 'Press Print' }] };
  expect(search.find([edited], 'save')).toEqual([]);
});

test('a result is reused only for queries that it decides, and never after an edit', () => {
  const search = new GuideSearch(stripTags);
  // The order matters: the miss of "opex" also decides "opexx" but not "open", and the hit of
  // "open" then decides "ope".
  const counts = ['opex', 'opexx', 'open', 'ope', 'pen p', 'print'].map(
    (query) => search.find([guide], query).length,
  );
  expect(counts).toEqual([0, 0, 1, 1, 0, 0]);
  // The new texts replace the cache entry, and with it the remembered miss of "print" and hit of
  // "open".
  const edited = { ...guide, title: 'Print', steps: [] };
  expect(search.find([edited], 'print')).toHaveLength(1);
  expect(search.find([edited], 'open')).toHaveLength(0);
});
