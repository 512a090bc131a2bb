/** What a Confluence site holds, and what both kinds of it do alike. */
import { spawnSync } from 'node:child_process';
import { membersOf, stringOr } from '#model/json';
import { type Answer, ApiError, json, type Received } from '../google/http';

/**
 * Captures the space key and the text, with the text still escaped. A backslash takes the next
 * character with it, so an escaped quote does not end the text, and the `*` before the closing
 * quote is required.
 */
const QUERY = /^space="(\w+)" AND type=page AND title~"((?:[^"\\]|\\.)*)\*"$/;

export const confluenceLogin = { email: 'ann@firm.example', apiToken: 'confluence-secret' };
export const spaces = [
  { id: '7', key: 'DOC', name: 'Documentation' },
  { id: '8', key: 'OPS', name: 'Operations' },
  { id: '9', key: 'HR', name: 'People' },
];

/** An answer may hold fewer than were asked for. */
export const SPACES_PER_ANSWER = 2;

/**
 * One object per page, shared by the list and the handlers and changed in place. Only the title,
 * the version and the body can be reassigned; attachments change inside their map.
 */
export interface Page {
  readonly id: string;
  readonly space: string;
  /**
   * Kept as the request sent it, without a check that such a page exists.
   */
  readonly parentId?: unknown;
  readonly isArchived?: boolean;
  title: string;
  version: number;
  /** In storage format. */
  body: string;
  /** Each version of each attachment, by file name. */
  readonly attachments: Map<string, Buffer[]>;
}

/**
 * Compares strictly, so the number 7 does not find the id '7'. An unknown space throws 404, and
 * callers can use the result unchecked.
 */
export function spaceWith(name: 'id' | 'key', value: unknown) {
  const space = spaces.find((other) => other[name] === value);
  if (!space) throw new ApiError(404, `No space with the ${name} ${String(value)}`);
  return space;
}

export function addPage(
  pages: Page[],
  fields: Pick<Page, 'title' | 'space' | 'body' | 'parentId' | 'isArchived'>,
): Page {
  // The id is the position in the list counted from 1, which stays unique as long as pages are
  // only ever added.
  const page = { ...fields, id: `${pages.length + 1}`, version: 1, attachments: new Map() };
  pages.push(page);
  return page;
}

export function updatePage(page: Page, title: unknown, body: string): void {
  page.title = stringOr(title, '');
  page.body = body;
  // Both callers have already required the sent number to be the current version plus one, so this
  // step arrives at exactly that number.
  page.version++;
}

/** Reads the body of a request, and refuses malformed XML. */
export function storageOf(body: unknown): string {
  const { value, representation } = membersOf(body);
  if (representation !== 'storage') throw new ApiError(400, 'Unknown representation');
  const text = stringOr(value, '');
  // The wrapper supplies the single root that XML demands, so `<p>a</p><p>b</p>` parses, and it
  // declares the prefixes `ac` and `ri`, which would otherwise be reported as undefined.
  const input = `<page xmlns:ac="urn:ac" xmlns:ri="urn:ri">${text}</page>`;
  const { status, stderr } = spawnSync('xmllint', ['--noout', '-'], { input, encoding: 'utf8' });
  // Output on stderr counts as a refusal even with status 0, because xmllint can report a
  // namespace error and still exit with 0.
  if (status !== 0 || stderr) throw new ApiError(400, `Error parsing xhtml: ${stderr}`);
  return text;
}

/** Answers searches and requests for attachments, by their path below the base of API v1. */
export function searchOrAttach(
  pages: readonly Page[],
  path: string,
  request: Received,
): Answer | undefined | Promise<Answer> {
  if (path === '/content/search') return search(pages, request.url.searchParams);
  // Without a match the id is undefined, which no page has, and the result is undefined too. The
  // pattern is open at the end, so a longer path such as `/content/1/child/attachment/att0/data`
  // also leads to page 1.
  const id = /^\/content\/(\d+)\/child\/attachment\b/.exec(path)?.[1];
  const page = pages.find((other) => other.id === id);
  return page && attach(page, request);
}

/** The text matches where any word of a title begins. Archived pages are never found. */
function search(pages: readonly Page[], query: URLSearchParams): Answer {
  const [, key, escaped] = QUERY.exec(query.get('cql') ?? '') ?? [];
  // Compared with undefined because an empty text is a valid match: it finds each page of the
  // space that is not archived.
  if (escaped === undefined) throw new ApiError(400, 'Could not parse cql');
  const text = escaped.replaceAll(/\\(.)/g, '$1').toLowerCase();
  const found = pages.filter(
    ({ space, title, isArchived }) =>
      !isArchived && space === key && ` ${title.toLowerCase()}`.includes(` ${text}`),
  );
  return json({ results: found.map(({ id, title }) => ({ id, title })) });
}

async function attach(
  { attachments }: Page,
  { method, url, headers, body }: Received,
): Promise<Answer> {
  // The id comes from the position in the map, `att0` for the first file. Setting an existing key
  // keeps its position, so a new version does not change any id.
  const idOf = (name: string) => `att${[...attachments.keys()].indexOf(name)}`;
  if (method === 'GET') {
    const name = url.searchParams.get('filename') ?? '';
    return json({ results: attachments.has(name) ? [{ id: idOf(name) }] : [] });
  }
  if (headers['x-atlassian-token'] !== 'no-check') throw new ApiError(403, 'XSRF check failed');
  // Wrapping the bytes in a `Response` borrows its multipart parser, which needs the original
  // content type for the boundary.
  const form = new Response(new Uint8Array(body), {
    headers: { 'Content-Type': headers['content-type'] ?? '' },
  });
  const file = (await form.formData()).get('file');
  if (!file || typeof file === 'string') throw new ApiError(400, 'No file was sent.');
  const versions = attachments.get(file.name);
  // A new version of a known file needs a PUT or the data path of that same file. A plain POST
  // with a known name is refused.
  const addsVersion = method === 'PUT' || url.pathname.endsWith(`/${idOf(file.name)}/data`);
  if (versions && !addsVersion)
    throw new ApiError(
      400,
      `Cannot add a new attachment with same file name as an existing attachment: ${file.name}`,
    );
  // The newest version goes last. This has to come before the `idOf` below, which finds a new name
  // only once it is in the map.
  attachments.set(file.name, [...(versions ?? []), Buffer.from(await file.arrayBuffer())]);
  return json({ results: [{ id: idOf(file.name) }] });
}
