/*
 * Serves the cloud's pages and spaces from a page list that the caller owns and that creating and
 * updating change in place. The path decides the way: the old base reaches only the shared search
 * and attachment code and otherwise ends in 410, and the rest goes to the handlers for v2. Both
 * ways pass the login check first; only the tenant lookup comes before it. Refusals are thrown as
 * `ApiError`, and an undefined result means that no route matched.
 */
import { membersOf, stringOr } from '#model/json';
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

const OLD_API = '/wiki/rest/api';
export const CLOUD_API = '/wiki/api/v2';
const MAX_SPACES = 250;
const MAX_BODY_BYTES = 5_000_000;

/** Confluence Cloud, which has removed most of API v1. */
export function cloudRoute(pages: Page[], request: Received) {
  const { url } = request;
  if (url.pathname === '/_edge/tenant_info') return json({ cloudId: 'cloud-1' });
  const isOld = url.pathname.startsWith(OLD_API);
  checkLogin(request, isOld);
  if (!isOld) return route(pages, url.pathname.slice(CLOUD_API.length), request);
  // The result may be a promise, which is truthy, so a pending attachment request is returned here
  // and does not fall through to the 410.
  const answer = searchOrAttach(pages, url.pathname.slice(OLD_API.length), request);
  if (answer) return answer;
  throw new ApiError(410, 'GoneException: This deprecated endpoint has been removed.');
}

function checkLogin(request: Received, isOld: boolean): void {
  try {
    checkBasicLogin(request, confluenceLogin.email, confluenceLogin.apiToken);
  } catch (cause) {
    // The 401 of the shared check becomes 403 on the old API and 404 on v2, so a client cannot
    // tell a wrong login on v2 from a wrong path by the status. The first error stays available as
    // the cause.
    const refusal = isOld
      ? new ApiError(403, 'Current user not permitted to use Confluence')
      : new ApiError(404, 'Not Found');
    refusal.cause = cause;
    throw refusal;
  }
}

function route(pages: Page[], path: string, request: Received): Answer | undefined {
  const { method, url, body } = request;
  // Limits v2 bodies only, since attachments travel over the old API and never come here. Exactly
  // 5,000,000 bytes still pass.
  if (body.length > MAX_BODY_BYTES) throw new ApiError(413, 'Payload Too Large');
  if (path === '/spaces') return listSpaces(url.searchParams);
  if (path === '/pages') return method === 'GET' ? find(pages, url) : create(pages, request);
  const page = pages.find(({ id }) => path === `/pages/${id}`);
  return page && method === 'PUT' ? update(page, request) : undefined;
}

function listSpaces(query: URLSearchParams): Answer {
  const limit = Number(query.get('limit'));
  if (limit > MAX_SPACES) throw new ApiError(400, 'The limit is too high.');
  // A missing cursor counts as 0. With three spaces and two to an answer, the first answer links
  // to `cursor=2`, and the second holds the last space and no link.
  const start = Number(query.get('cursor'));
  const end = start + SPACES_PER_ANSWER;
  const next = `${CLOUD_API}/spaces?limit=${limit}&cursor=${end}`;
  return json({
    results: spaces.slice(start, end),
    _links: end < spaces.length ? { next } : {},
  });
}

function find(pages: readonly Page[], { origin, searchParams: query }: URL): Answer {
  const { key } = spaceWith('id', query.get('space-id'));
  // Archived pages are found too, and `fieldsOf` marks them, so a caller has to look at the status
  // before it updates a match.
  const found = pages.filter((page) => page.space === key && hasTitle(page, query.get('title')));
  return json({ results: found.map(fieldsOf), _links: { base: `${origin}/wiki` } });
}

function create(pages: Page[], request: Received): Answer {
  const fields = jsonBody(request);
  const title = stringOr(fields.title, '');
  const space = spaceWith('id', fields.spaceId).key;
  // Archived pages block their titles as well: "the OLD handbook" is refused in a space that holds
  // an archived "The old handbook".
  if (pages.some((page) => page.space === space && hasTitle(page, title)))
    throw new ApiError(
      400,
      'A page with this title already exists: A page already exists with the same TITLE in this space',
    );
  const { parentId } = fields;
  // `storageOf` throws on bad markup before `addPage` runs, so a refused body adds no page.
  const page = addPage(pages, { title, space, parentId, body: storageOf(fields.body) });
  return described(page, request.url);
}

function update(page: Page, request: Received): Answer {
  const { id, status, title, version, body } = jsonBody(request);
  if (id !== page.id || status !== 'current' || !title)
    throw new ApiError(400, 'The id, the status and the title are required.');
  const { number } = membersOf(version);
  // The client sends the number that the page will have afterwards. A page at version 3 accepts 4,
  // while 3 or 5 gets 409, which stops an update based on an outdated read.
  if (number !== page.version + 1)
    throw new ApiError(
      409,
      `Version must be incremented when updating a page. Current Version: [${page.version}]. Provided version: [${String(number)}]`,
    );
  updatePage(page, title, storageOf(body));
  return described(page, request.url);
}

/** Archived pages keep their titles, and upper and lower case are the same. */
function hasTitle(page: Page, title: string | null): boolean {
  // A null title turns into undefined here, which equals no string, so a query without a title
  // finds nothing.
  return page.title.toLowerCase() === title?.toLowerCase();
}

function fieldsOf({ id, title, version, isArchived }: Page) {
  return { id, title, version: { number: version }, status: isArchived ? 'archived' : 'current' };
}

function described(page: Page, { origin }: URL): Answer {
  const webui = `/spaces/${page.space}/pages/${page.id}`;
  return json({ ...fieldsOf(page), _links: { base: `${origin}/wiki`, webui } });
}
