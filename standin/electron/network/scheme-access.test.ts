/*
 * Checks which combinations of cookie and `sec-fetch` headers open the custom schemes: the right
 * cookie is necessary but not sufficient.
 */
import { expect, test } from 'vitest';
import { accessCookie, mayAccessSchemes } from './scheme-access';

const { name, value } = accessCookie('http://main.app.localhost/');
/**
 * The unrelated cookie in front shows that the secret is found among several.
 */
const cookie = `other=1; ${name}=${value}`;

test.each([
  ["a window's page", cookie, 'none', 'document', true],
  ['its scripts', cookie, 'same-origin', 'script', true],
  ['another process', `${name}=guess`, 'same-origin', 'document', false],
  ['a web page', undefined, 'cross-site', 'script', false],
  ['a page on another local port', cookie, 'same-site', 'script', false],
])('access for %s', (_who, sent, site, destination, allowed) => {
  const headers = { cookie: sent, 'sec-fetch-site': site, 'sec-fetch-dest': destination };
  expect(mayAccessSchemes(headers)).toBe(allowed);
});
