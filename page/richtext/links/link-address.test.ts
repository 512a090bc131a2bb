import { expect, test } from 'vitest';
import { suggestAddress, withScheme } from './link-address';

test.each([
  ['example.org', 'https://example.org'],
  ['HTTP://example.org', 'HTTP://example.org'],
  ['MailTo:a@example.org', 'MailTo:a@example.org'],
  ['javascript:alert(1)', 'https://javascript:alert(1)'],
])('the address %s is saved as %s', (typed, saved) => {
  expect(withScheme(typed)).toBe(saved);
});

test.each([
  [' www.example.org:80/a?b ', 'https://www.example.org:80/a?b'],
  ['http://example.org.', 'http://example.org.'],
  ['see example.org', ''],
  ['example', ''],
])('the selection "%s" suggests "%s"', (selected, address) => {
  expect(suggestAddress(selected)).toBe(address);
});
