/*
 * Serves the self-hosted kind of site from the caller's page list, which creating and updating
 * change in place. A path outside the API is redirected to the login page before credentials
 * matter; inside it, the login is checked first. Spaces and pages are then handled here, and other
 * requests except PUT go on to the shared search and attachment code. Refusals are thrown as
 * `ApiError` for the caller to format.
 */
import { entriesOf, membersOf, stringOr } from '#model/json';
import { type Answer, ApiError, json, type Received } from '../google/http';
import {
  addPage,
  confluenceLogin,
  type Page,
  searchOrAttach,
  SPACES_PER_ANSWER,
  spaces,
  spaceWith,
  storageOf,
  updatePage,
} from './confluence-pages';
import { checkBasicLogin, jsonBody } from './serve';

const API = '/wiki/rest/api';

/** Confluence Server or Data Center. Whatever it does not know leads to its login page. */
export function serverRoute(pages: Page[], request: Received) {
  const { method, url } = request;
  if (!url.pathname.startsWith(`${API}/`))
    return { status: 302, headers: { Location: `${url.origin}/wiki/login.action` } };
  checkBasicLogin(request, confluenceLogin.email, confluenceLogin.apiToken);
  const path = url.pathname.slice(API.length);
  if (path === '/space') return listSpaces(url.searchParams);
  if (path === '/content') return method === 'GET' ? find(pages, url) : create(pages, request);
  // Every PUT that gets past this line is taken for a page update. A PUT on an attachment path
  // therefore ends in 405, and a new version of an attachment has to be a POST to its data path.
  if (method !== 'PUT') return searchOrAttach(pages, path, request);
  const page = pages.find(({ id }) => path === `/content/${id}`);
  if (!page) throw new ApiError(405, 'Method Not Allowed');
  return update(page, request);
}

function listSpaces(query: URLSearchParams): Answer {
  // A missing start counts as 0, so the first answer holds spaces 0 and 1 and links to `start=2`.
  const start = Number(query.get('start'));
  const end = start + SPACES_PER_ANSWER;
  // Ids are numbers here, 7 where the cloud sends '7', so a client has to cope with both types.
  const results = spaces.slice(start, end).map((space) => ({ ...space, id: Number(space.id) }));
  // This path leaves out the `/wiki` that the request path has, unlike the cloud's link, so a
  // client must add it before following the link.
  const next = `/rest/api/space?limit=${query.get('limit')}&start=${end}`;
  return json({ results, _links: end < spaces.length ? { next } : {} });
}

function find(pages: readonly Page[], { searchParams: query }: URL): Answer {
  const found = pages.filter(
    ({ space, title, isArchived }) =>
      !isArchived && space === query.get('spaceKey') && title === query.get('title'),
  );
  const hasVersion = query.get('expand') === 'version';
  return json({
    results: found.map(({ id, title, version }) => ({
      id,
      title,
      ...(hasVersion && { version: { number: version } }),
    })),
  });
}

function create(pages: Page[], request: Received): Answer {
  const fields = jsonBody(request);
  const title = stringOr(fields.title, '');
  const { key } = spaceWith('key', membersOf(fields.space).key);
  // Unlike `find`, this counts archived pages. Creating "The old handbook" next to an archived
  // page of that name fails, although a lookup just before returned no result.
  if (pages.some((page) => page.space === key && page.title === title))
    throw new ApiError(
      400,
      `A page with this title already exists: A page already exists with the title ${title} in the space with key ${key}`,
    );
  // Only the first ancestor is read, and it becomes the parent.
  const parentId = membersOf(entriesOf(fields.ancestors)[0]).id;
  const body = storageOf(membersOf(fields.body).storage);
  return described(addPage(pages, { title, space: key, parentId, body }));
}

function update(page: Page, request: Received): Answer {
  const { version, title, body } = jsonBody(request);
  // Same rule as in the cloud: a page at version 1 takes only 2. Both this check and `storageOf`
  // throw before the page changes, so a refused update leaves it as it was.
  if (membersOf(version).number !== page.version + 1)
    throw new ApiError(
      409,
      `Version must be incremented on update. Current version is: ${page.version}`,
    );
  updatePage(page, title, storageOf(membersOf(body).storage));
  return described(page);
}

function described({ id, title, space, version }: Page): Answer {
  return json({
    id,
    title,
    version: { number: version },
    _links: { base: 'http://confluence.internal', webui: `/display/${space}/${id}` },
  });
}
