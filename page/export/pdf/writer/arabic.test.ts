/*
 * Checks `joinArabicLetters` against exact presentation forms, written as escapes because joined
 * and plain letters can look alike in an editor.
 */
import { expect, test } from 'vitest';
import { joinArabicLetters } from './arabic';

test.each([
  ['initial, medial and final forms', 'بتث', '\ufe91\ufe98\ufe9a'],
  ['alef does not join the next letter', 'باب', '\ufe91\ufe8e\ufe8f'],
  ['lam and alef become one sign', 'سلام', '\ufeb3\ufefc\ufee1'],
  ['a vowel mark does not part letters', 'بّت', '\ufe91\u0651\ufe96'],
  ['a comma is no letter', 'بت،', '\ufe91\ufe96،'],
])('%s', (_title, text, joined) => {
  expect(joinArabicLetters(text)).toBe(joined);
});
