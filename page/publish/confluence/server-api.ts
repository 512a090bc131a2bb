/*
 * Implements ConfluenceApi with the requests and answers of the v1 API. It differs from Cloud in
 * naming spaces by key, paging by offset and nesting the body one level deeper.
 */
import { confluencePageUrl } from '#model/publish/confluence-urls';
import { requiredText } from '../answers';
import {
  type ConfluenceApi,
  linksOf,
  pageOf,
  resultsOf,
  type Send,
  type Space,
  spaceOf,
} from './api';

/** API v1, for Confluence Server and Data Center. */
export function serverApi(apiBase: string, send: Send): ConfluenceApi {
  return {
    isCloud: false,

    async getSpaces() {
      const spaces: Space[] = [];
      let hasMore = true;
      while (hasMore) {
        // The number of spaces so far is the next offset: after a first answer with 200, the
        // second request starts at 200.
        const answer = await send(`${apiBase}/space?limit=200&start=${spaces.length}`);
        const results = resultsOf(answer);
        spaces.push(...results.map(spaceOf));
        // An empty answer ends the loop even if it links to a next one, since the offset would not
        // move and the same request would repeat forever.
        hasMore = results.length > 0 && linksOf(answer).next !== undefined;
      }
      return spaces;
    },

    async findPageByTitle({ key }, title) {
      // Without expanding the version, pageOf could fall back to 0, and an update would then send
      // 1 whatever the page's real version is.
      const query = new URLSearchParams({ type: 'page', spaceKey: key, title, expand: 'version' });
      const [page] = resultsOf(await send(`${apiBase}/content?${query}`));
      return page === undefined ? undefined : pageOf(page);
    },

    async createPage({ key }, { title, body }, parentId) {
      // Ancestors are left out entirely if no parent was chosen.
      const fields = {
        type: 'page',
        title,
        space: { key },
        body: storage(body),
        ...(parentId && { ancestors: [{ id: parentId }] }),
      };
      return pageOf(await send(`${apiBase}/content`, { method: 'POST', body: fields }));
    },

    async updatePage({ id, version }, { title, body }) {
      const updated = await send(`${apiBase}/content/${encodeURIComponent(id)}`, {
        method: 'PUT',
        body: { version: { number: version + 1 }, title, type: 'page', body: storage(body) },
      });
      // The answer's own base is what an administrator once entered, and may not be reachable from here.
      return confluencePageUrl(apiBase, requiredText(linksOf(updated), 'webui', 'Confluence'));
    },
  };
}

function storage(value: string): object {
  return { storage: { value, representation: 'storage' } };
}
