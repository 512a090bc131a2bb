/*
 * Puts raw text into `localStorage` and checks what a preference makes of it, then checks that a
 * refused write returns false and leaves the earlier value.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { oneOf, preference } from './preference';

const key = 'preference-test';

afterEach(() => {
  vi.restoreAllMocks();
  localStorage.removeItem(key);
});

// An empty string survives because only null and undefined give way to the default. The text
// "five" parses, but as a string where a number is expected, so 5 is returned.
test.each([
  ['a string, even an empty one', preference(key, 'default'), '', ''],
  ['a boolean', preference(key, false), 'true', true],
  ['the default for another type', preference(key, 5), '"five"', 5],
  ['the default for broken JSON', preference(key, 5), '{', 5],
  [
    'the default for an unknown choice',
    preference(key, 'list', { parse: oneOf('list', 'grid') }),
    'table',
    'list',
  ],
])('reads %s', (_what, value, stored, expected) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  localStorage.setItem(key, stored);
  expect(value.get()).toBe(expected);
});

test('a value that exceeds the quota is refused without throwing, and the old one stays', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const text = preference(key, '');
  // Twenty million characters are beyond what browsers grant `localStorage`, so `setItem` throws.
  expect([text.set('small'), text.set('x'.repeat(20_000_000))]).toEqual([true, false]);
  expect(text.get()).toBe('small');
});
