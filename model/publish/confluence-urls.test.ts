import { expect, test } from 'vitest';
import { confluencePageUrl, confluenceSite, isCloudAddress } from './confluence-urls';

test.each([
  [' https://firm.atlassian.net/ ', '/wiki/x/1', 'https://firm.atlassian.net/wiki'],
  ['https://firm.atlassian.net/wiki', '/x/1', 'https://firm.atlassian.net/wiki'],
  ['https://firm.atlassian.net/wiki/rest/api', 'x/1', 'https://firm.atlassian.net/wiki'],
  ['https://firm.atlassian.net/wiki/spaces/A?b', 'x/1', 'https://firm.atlassian.net/wiki'],
  ['https://firm.example/confluence/', '/x/1', 'https://firm.example/confluence'],
  ['https://firm.example/rest/api', '/x/1', 'https://firm.example'],
  ['https://firm.example/atlassian.net', '/x/1', 'https://firm.example/atlassian.net'],
])('the site %s with the page %s is served from %s', (site, webui, root) => {
  const isCloud = isCloudAddress(site);
  const { apiBase, cloudApiBase } = confluenceSite(site, isCloud);
  expect([apiBase, cloudApiBase]).toEqual([
    `${root}/rest/api`,
    isCloud ? `${root}/api/v2` : undefined,
  ]);
  expect(confluencePageUrl(apiBase, webui)).toBe(`${root}/x/1`);
});
