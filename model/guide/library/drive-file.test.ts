/*
 * Cuts at four UTF-8 bytes: "abcé" would need five, so the whole é is dropped.
 */
import { expect, test } from 'vitest';
import { truncateStringToByteLength } from './drive-file';

test.each([
  ['abcdef', 'abcd'],
  ['abc', 'abc'],
  ['abcé', 'abc'],
  ['a😀', 'a'],
  ['😀a', '😀'],
  ['', ''],
])('"%s" cut to four bytes is "%s"', (text, expected) => {
  expect(truncateStringToByteLength(text, 4)).toBe(expected);
});
