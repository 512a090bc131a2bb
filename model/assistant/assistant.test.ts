/*
 * Checks the assistant's query statistics, word cloud, embed codes and contact address through
 * their exact results. Queries are built in memory, and the expected values sit on the edges of
 * the rules: the last millisecond of a day, a count just high enough, a percentage that ends in a
 * half. A change of a limit or of the output format therefore shows up here.
 */
import { describe, expect, test } from 'vitest';
import type { KbQuery } from '../knowledge/records';
import { assistantFormOf, brandingOf } from './configuration';
import { assistantLink, assistantPopupCode, assistantScriptCode } from './embed-codes';
import { defaultRange, inRange, matchingSearch, successRate } from './query-log';
import { stopWords } from './stop-words';
import { layOutCloud } from './word-cloud';
import { mostUsedWords } from './words';

/**
 * The query doubles as the id, so that expectations can name the entries they want.
 */
function logged(query: string, time = new Date(), resolved = false): KbQuery {
  return { id: query, query, resolved, timestamp: time.toISOString() };
}

describe('the query log', () => {
  test('a range covers whole local days, and is empty when reversed or cleared', () => {
    // Months count from zero, so 2 is March. The times are local, while the log stores them in
    // UTC; the outer two entries miss the range by a millisecond at the start and by nothing but
    // midnight at the end.
    const queries = [
      logged('after', new Date(2025, 2, 11)),
      logged('last', new Date(2025, 2, 10, 23, 59, 59, 999)),
      logged('first', new Date(2025, 2, 1)),
      logged('before', new Date(2025, 1, 28, 23, 59, 59, 999)),
    ];
    const ids = (startDate: string, endDate: string) =>
      inRange(queries, { startDate, endDate }).map(({ id }) => id);
    expect(ids('2025-03-01', '2025-03-10')).toEqual(['last', 'first']);
    expect(ids('2025-03-10', '2025-03-01')).toEqual([]);
    expect(ids('', '2025-03-10')).toEqual([]);
    // Half past midnight catches a date taken from UTC, which is still the day before in zones
    // east of it. Thirty days before 10 March is 8 February.
    expect(defaultRange(new Date(2025, 2, 10, 0, 30))).toEqual({
      startDate: '2025-02-08',
      endDate: '2025-03-10',
    });
  });

  test('the search ignores case and how accents are composed', () => {
    // The logged word has a capital O followed by a combining accent, the search a small letter,
    // so both case and composition must be evened out.
    expect(matchingSearch([logged('La SESIO\u0301N'), logged('other')], 'sión')).toHaveLength(1);
  });

  test('the success rate rounds halves up, and is 0 without queries', () => {
    // 29 of 200 is 14.5 percent, which must give 15.
    const queries = Array.from({ length: 200 }, (_, index) => logged('', new Date(), index < 29));
    expect(successRate(queries)).toBe(15);
    expect(successRate([])).toBe(0);
  });
});

describe('words', () => {
  // Repeats one query, so a word's count is its occurrences in the query times `times`.
  const wordsOf = (query: string, times: number) =>
    mostUsedWords(Array.from({ length: times }, () => ({ query }))).map(
      ({ word, count }) => `${word} ${count}`,
    );

  // Five uses are too few and six are enough. A word written twice in a query counts twice, so
  // three queries give "sesión" 6. The word "constructor" is there because a plain object used for
  // counting would already have a property of that name. Equal counts keep the order of first
  // appearance, as "zebra" before "apple" shows.
  test.each<[string, number, string[]]>([
    ['invoice', 5, []],
    ['¿Sesio\u0301n? SESIÓN', 3, ['sesión 6']],
    ["e-mail col·legi it's a_b 2025 ok 𐐨𐐨", 6, ['email 6', 'collegi 6', 'a_b 6', '2025 6']],
    ['the estás sera això\nconstructor\tсчёт', 6, ['constructor 6', 'счёт 6']],
    ['zebra apple most common common', 6, ['common 12', 'zebra 6', 'apple 6']],
  ])('%j, %i times', (query, times, expected) => {
    expect(wordsOf(query, times)).toEqual(expected);
  });

  test('only the 50 most frequent are kept, and all stop words are there', () => {
    // The extra "word59" puts it first with 12. The other 49 places go to word0 up to word48, in
    // order of appearance.
    const many = Array.from({ length: 60 }, (_, index) => `word${index}`).join(' ');
    const words = wordsOf(`${many} word59`, 6);
    expect([words.length, words[0], words.at(-1)]).toEqual([50, 'word59 12', 'word48 6']);
    // This number has to change along with the list of stop words.
    expect(stopWords.size).toBe(462);
  });

  test('the cloud sizes words by count, around the most frequent one', () => {
    // Rounding to three decimals keeps floating-point noise out of the comparison.
    const rowsOf = (...counts: number[]) =>
      layOutCloud(counts.map((count) => ({ word: '', count }))).map((row) =>
        row.map(({ fontSize, shift }) => `${fontSize.toFixed(3)} ${shift}`),
      );
    expect(rowsOf(99, 10, 7, 6)).toEqual([['1.800 5', '0.925 -6'], ['2.500 0'], ['0.800 -7']]);
    // The most frequent word has the middle row to itself, and a row without words is still
    // returned.
    expect(rowsOf(9, 6)).toEqual([['1.154 5'], ['2.500 0'], []]);
  });
});

describe('embed codes', () => {
  const portal = { baseUrl: 'https://help.example', tenantId: 't1' };

  test('name the theme only once it is chosen', () => {
    const link = 'https://help.example/assistant.html?tenantId=t1';
    // The link leaves out a light theme, whereas the script below writes it and drops the
    // attribute only for an undefined theme.
    expect(assistantLink(portal, 'light')).toBe(link);
    expect(assistantLink(portal, 'dark')).toBe(`${link}&dark=true`);
    const script = '<script src="https://help.example/assistant-embed.js" data-tenant-id="t1"';
    expect(assistantScriptCode(portal, undefined)).toBe(`${script} defer></script>`);
    expect(assistantScriptCode(portal, 'light')).toBe(
      `${script} data-theme="light" defer></script>`,
    );
  });

  test('cannot be broken out of by the text, the colour or the tenant id', () => {
    // Holds both kinds of quote and both angle brackets, each of which would end an attribute, a
    // string or a tag.
    const attack = `'"><img>`;
    const hostile = { ...portal, tenantId: attack };
    const escaped = '&#39;&quot;&gt;&lt;img&gt;';
    expect(assistantScriptCode(hostile, undefined)).toContain(`data-tenant-id="${escaped}"`);
    const [opening, ...rest] = assistantPopupCode(hostile, undefined, {
      text: attack,
      color: attack,
    }).split('\n');
    expect(opening).toContain(`style=" background-color: ${escaped}; color: white;`);
    // The address stands in a single-quoted script string, so the apostrophe must become %27 too,
    // which `encodeURIComponent` alone does not do.
    expect(opening).toContain(`tenantId=%27%22%3E%3Cimg%3E', 'AsistenteIA'`);
    expect(rest).toEqual([`  ${escaped}`, '</button>']);
  });
});

test.each([
  [' firm.example/help ', 'https://firm.example/help'],
  ['HTTP://firm.example', 'HTTP://firm.example'],
  ['mailto:help@firm.example', 'mailto:help@firm.example'],
  ['javascript:run()', 'https://javascript:run()'],
  ['  ', ''],
])('the contact address %j is saved as %j', (typed, saved) => {
  expect(brandingOf({ ...assistantFormOf(), noResultContactUrl: typed }).noResultContactUrl).toBe(
    saved,
  );
});
