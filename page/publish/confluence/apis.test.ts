/*
 * Runs the Cloud and the Server implementation of ConfluenceApi through the same steps against two
 * local sites, so that both keep one contract. Requests go out by fetch instead of the desktop
 * process. The steps build on each other: the page created first is the one then refused as a
 * duplicate, found and replaced.
 */
import { afterAll, describe, expect, test } from 'vitest';
import { encodeBasic } from '#model/publish/basic-auth';
import { confluenceSite } from '#model/publish/confluence-urls';
import { startConfluence } from '#standin/publishing/confluence';
import type { ConfluenceApi, Send } from './api';
import { cloudApi } from './cloud-api';
import { serverApi } from './server-api';

/**
 * Started while the file loads, since the table of describe.each needs both sites before any test
 * runs.
 */
const cloud = await startConfluence('cloud');
const server = await startConfluence('server');
afterAll(() => Promise.all([cloud.close(), server.close()]));

/** In place of the desktop process. */
const sendWith =
  ({ email, apiToken }: typeof cloud.settings): Send =>
  async (url, options) => {
    const headers = {
      Authorization: encodeBasic(email, apiToken),
      'Content-Type': 'application/json',
    };
    const body = options && JSON.stringify(options.body);
    const response = await fetch(url, { ...options, body, headers, redirect: 'error' });
    // The status has to come last, because cloudApi recognizes a refused login by the end of the
    // message.
    if (!response.ok) throw new Error(`${await response.text()} (HTTP ${response.status})`);
    return response.json();
  };

function apiOf(site: typeof cloud, settings = site.settings): ConfluenceApi {
  const { apiBase, cloudApiBase } = confluenceSite(settings.url, site === cloud);
  const send = sendWith(settings);
  return cloudApiBase ? cloudApi(cloudApiBase, send) : serverApi(apiBase, send);
}

describe.each([
  ['Cloud', cloud, '/wiki/spaces/DOC/pages/3'],
  ['Server', server, '/wiki/display/DOC/3'],
])('%s', (_kind, site, path) => {
  // Has characters with a meaning in a query string: an unencoded "&" would end the title, and "+"
  // would be read as a space.
  const title = 'Über "A" & B + 100 %';
  const api = apiOf(site);

  test('a page is created, found by its title and replaced where it is', async () => {
    const spaces = await api.getSpaces();
    expect(spaces.map(({ key }) => key)).toEqual(['DOC', 'OPS', 'HR']);
    const [space] = spaces;
    if (!space) return;
    const created = await api.createPage(space, { title, body: '<p>a</p>' }, '1');
    await expect(api.createPage(space, { title, body: '' }, undefined)).rejects.toThrow(
      'A page with this title already exists',
    );
    const found = await api.findPageByTitle(space, title);
    expect(found).toEqual({ ...created, version: 1 });
    // Takes the page as createPage returned it, so its version must be right without another
    // search.
    const url = await api.updatePage(created, { title, body: '<p>b</p>' });
    expect(url).toBe(site.origin + path);
    // The parent is still "1", although the update does not send one.
    expect(site.pages.at(-1)).toMatchObject({ title, parentId: '1', version: 2, body: '<p>b</p>' });
    expect(await api.findPageByTitle(space, 'The old handbook')).toBeUndefined();
  });
});

test('Cloud: a refused login is not reported as a missing page', async () => {
  const settings = { ...cloud.settings, apiToken: 'wrong' };
  await expect(apiOf(cloud, settings).getSpaces()).rejects.toThrow(
    'The email or the API token is wrong.',
  );
});
