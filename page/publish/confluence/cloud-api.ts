/*
 * Implements ConfluenceApi with the requests and answers of Cloud's v2 API. Each method builds a
 * URL under apiBase, has it sent by the given function and reads the answer with the helpers
 * shared with Server. Spaces are named by id here. Only getSpaces translates a refused login, and
 * the other methods pass errors on as they are.
 */
import { messageOf } from '#model/errors';
import { membersOf, stringOr } from '#model/json';
import { currentTranslation } from '#page/ui/text/translation';
import { requiredText } from '../answers';
import { type ConfluenceApi, linksOf, pageOf, resultsOf, type Send, spaceOf } from './api';

/** Cloud hides from a wrong login what there is. */
const REFUSED_LOGIN = /\(HTTP 40[14]\)$/;

/** API v2, for Confluence Cloud. */
export function cloudApi(apiBase: string, send: Send): ConfluenceApi {
  return {
    isCloud: true,

    async getSpaces() {
      const spaces = [];
      let url: string | undefined = `${apiBase}/spaces?status=current&limit=250`;
      while (url) {
        const answer: unknown = await send(url).catch(explainRefusedLogin);
        spaces.push(...resultsOf(answer).map(spaceOf));
        const { next } = linksOf(answer);
        // The link may be relative: one that starts with a slash replaces the whole path of
        // apiBase, and an absolute one is kept. Without a link the loop ends.
        url = typeof next === 'string' ? new URL(next, apiBase).href : undefined;
      }
      return spaces;
    },

    async findPageByTitle({ id }, title) {
      const query = new URLSearchParams({ 'space-id': id, title });
      const pages = resultsOf(await send(`${apiBase}/pages?${query}`));
      // An archived page keeps its title, but nobody would see what is published to it.
      const page = pages.find((other) => membersOf(other).status === 'current');
      return page === undefined ? undefined : pageOf(page);
    },

    async createPage({ id }, { title, body }, parentId) {
      // An undefined parentId disappears when the body is turned into JSON.
      const fields = { spaceId: id, status: 'current', title, parentId, body: storage(body) };
      return pageOf(await send(`${apiBase}/pages`, { method: 'POST', body: fields }));
    },

    async updatePage({ id, version }, { title, body }) {
      // The new version must follow the present one, so a page at 1 is sent as 2. The page has to
      // come from createPage or findPageByTitle, as one from a search has version 0.
      const updated = await send(`${apiBase}/pages/${encodeURIComponent(id)}`, {
        method: 'PUT',
        body: {
          id,
          status: 'current',
          title,
          version: { number: version + 1 },
          body: storage(body),
        },
      });
      const links = linksOf(updated);
      const base = stringOr(links.base, new URL('/wiki', apiBase).href);
      return base + requiredText(links, 'webui', 'Confluence');
    },
  };
}

function storage(value: string): object {
  return { representation: 'storage', value };
}

function explainRefusedLogin(cause: unknown): never {
  // "(HTTP 401)" and "(HTTP 404)" at the end count as a refused login; "(HTTP 403)" is thrown on
  // unchanged.
  if (!REFUSED_LOGIN.test(messageOf(cause))) throw cause;
  throw new Error(currentTranslation().t('confluence.publish.errorWrongLogin'), { cause });
}
