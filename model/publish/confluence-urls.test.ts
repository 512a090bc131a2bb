import { expect, test } from 'vitest';
import { confluencePageUrl, ensureApiBase } from './confluence-urls';

test.each([
  [' https://firm.atlassian.net/ ', '/wiki/x/1', 'https://firm.atlassian.net/wiki'],
  ['https://firm.atlassian.net/wiki', '/x/1', 'https://firm.atlassian.net/wiki'],
  ['https://firm.atlassian.net/wiki/rest/api', 'x/1', 'https://firm.atlassian.net/wiki'],
  ['https://firm.example/confluence/', '/x/1', 'https://firm.example/confluence'],
  ['https://firm.example/rest/api', '/x/1', 'https://firm.example'],
])('the site %s with the page %s is served from %s', (site, webui, root) => {
  expect(ensureApiBase(site)).toBe(`${root}/rest/api`);
  expect(confluencePageUrl(ensureApiBase(site), webui)).toBe(`${root}/x/1`);
});
