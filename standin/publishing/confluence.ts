/** Confluence's content API. It refuses duplicate titles and attachments, stale versions, and malformed XML. */
import { spawnSync } from 'node:child_process';
import { entriesOf, membersOf, stringOr } from '#model/json';
import { type Answer, ApiError, json, type Received } from '../google/http';
import { checkBasicLogin, jsonBody, serve } from './serve';

const API = '/wiki/rest/api';
const login = { email: 'ann@firm.example', apiToken: 'confluence-secret' };
const space = { id: 7, key: 'DOC', name: 'Documentation' };
const QUERY = /^space="DOC" AND type=page AND title([~=])"((?:[^"\\]|\\.)*)"$/;

interface Page {
  readonly id: string;
  readonly title: string;
  readonly parentId?: unknown;
  version: number;
  body: string;
  /** Each version of each attachment, by file name. */
  readonly attachments: Map<string, Buffer[]>;
}

export async function startConfluence() {
  const pages: Page[] = [
    { id: '1', title: 'Handbook', version: 1, body: '', attachments: new Map() },
  ];

  function route(request: Received) {
    checkBasicLogin(request, login.email, login.apiToken);
    const { method, url } = request;
    if (!url.pathname.startsWith(API)) return undefined;
    const path = url.pathname.slice(API.length);
    if (path === '/space') return json({ results: [space] });
    if (path === '/content/search') return search(pages, url.searchParams);
    if (method === 'POST' && path === '/content') return create(pages, request);
    const [, id, rest] = /^\/content\/(\d+)(.*)$/.exec(path) ?? [];
    const page = pages.find((other) => other.id === id);
    if (page && method === 'PUT' && !rest) return update(page, request);
    return page && rest?.startsWith('/child/attachment') ? attach(page, request) : undefined;
  }
  const server = await serve(route, (message) => ({ message }));
  return { ...server, settings: { url: `${server.origin}/wiki`, ...login }, pages };
}

function describe({ id, title, version }: Page, withVersion = true) {
  return {
    id,
    title,
    version: withVersion ? { number: version } : undefined,
    _links: { webui: `/spaces/DOC/pages/${id}` },
  };
}

function search(pages: readonly Page[], query: URLSearchParams): Answer {
  const [, operator, escaped] = QUERY.exec(query.get('cql') ?? '') ?? [];
  if (escaped === undefined) throw new ApiError(400, 'Could not parse cql');
  const text = escaped.replaceAll(/\\(.)/g, '$1');
  const found = pages.filter(({ title }) =>
    operator === '=' ? title === text : title.startsWith(text.replace(/\*$/, '')),
  );
  return json({ results: found.map((page) => describe(page, query.get('expand') === 'version')) });
}

function create(pages: Page[], request: Received): Answer {
  const fields = jsonBody(request);
  const title = stringOr(fields.title, '');
  if (membersOf(fields.space).key !== space.key) throw new ApiError(404, 'No space with that key');
  if (pages.some((other) => other.title === title))
    throw new ApiError(
      400,
      'A page with this title already exists: A page already exists with the same TITLE in this space',
    );
  const parentId = membersOf(entriesOf(fields.ancestors)[0]).id;
  const page = {
    id: `${pages.length + 1}`,
    title,
    parentId,
    version: 1,
    body: storageOf(fields.body),
    attachments: new Map(),
  };
  pages.push(page);
  return json(describe(page));
}

function update(page: Page, request: Received): Answer {
  const { version, body } = jsonBody(request);
  if (membersOf(version).number !== page.version + 1)
    throw new ApiError(409, 'Version must be incremented on update.');
  page.body = storageOf(body);
  page.version++;
  return json(describe(page));
}

function storageOf(body: unknown): string {
  const value = stringOr(membersOf(membersOf(body).storage).value, '');
  const input = `<page xmlns:ac="urn:ac" xmlns:ri="urn:ri">${value}</page>`;
  const { status, stderr } = spawnSync('xmllint', ['--noout', '-'], { input, encoding: 'utf8' });
  if (status !== 0 || stderr) throw new ApiError(400, `Error parsing xhtml: ${stderr}`);
  return value;
}

async function attach(
  { attachments }: Page,
  { method, url, headers, body }: Received,
): Promise<Answer> {
  const idOf = (name: string) => `att${[...attachments.keys()].indexOf(name)}`;
  if (method === 'GET') {
    const name = url.searchParams.get('filename') ?? '';
    return json({ results: attachments.has(name) ? [{ id: idOf(name) }] : [] });
  }
  if (headers['x-atlassian-token'] !== 'no-check') throw new ApiError(403, 'XSRF check failed');
  const form = new Response(new Uint8Array(body), {
    headers: { 'Content-Type': headers['content-type'] ?? '' },
  });
  const file = (await form.formData()).get('file');
  if (!file || typeof file === 'string') throw new ApiError(400, 'No file was sent.');
  const versions = attachments.get(file.name);
  if (versions && !url.pathname.endsWith(`/${idOf(file.name)}/data`))
    throw new ApiError(
      400,
      `Cannot add a new attachment with same file name as an existing attachment: ${file.name}`,
    );
  attachments.set(file.name, [...(versions ?? []), Buffer.from(await file.arrayBuffer())]);
  return json({ results: [{ id: idOf(file.name) }] });
}
