/** The part of Drive v3 that keeps files in folders. Contents are files on disk. */
import { randomUUID } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { entriesOf, membersOf, stringOr } from '#model/json';
import { account } from './accounts';
import { type Answer, ApiError, json, type Received } from './http';
import { readUpload } from './multipart';

export const FOLDER_TYPE = 'application/vnd.google-apps.folder';
/** For key and value together. */
const MAX_PROPERTY_BYTES = 124;
const DEFAULT_PAGE_SIZE = 100;
const defaultFields = ['id', 'name', 'mimeType'];
const user = { displayName: account.name, emailAddress: account.email };

/**
 * Records are not changed in place: `put` stores a new object under the same id, so one obtained
 * earlier keeps its old values.
 */
export interface StoredFile {
  readonly id: string;
  readonly name: string;
  readonly mimeType: string;
  readonly parents: readonly string[];
  readonly description?: string;
  readonly appProperties?: Readonly<Record<string, unknown>>;
  readonly trashed?: boolean;
  readonly createdTime: string;
  readonly modifiedTime: string;
}

export class Drive {
  /**
   * A map keeps insertion order, so listings run from the first created file to the last, and
   * changing a file does not move it.
   */
  readonly files = new Map<string, StoredFile>();
  readonly #directory: string;

  constructor(directory: string) {
    this.#directory = directory;
  }

  /** Creates or changes a file behind the program's back. */
  put(file: Partial<StoredFile>, content?: string | Buffer): StoredFile {
    const now = new Date().toISOString();
    const id = file.id ?? randomUUID();
    const defaults = { name: 'Untitled', mimeType: 'application/json', parents: [] };
    const before = this.files.get(id) ?? { ...defaults, createdTime: now };
    // The order of the spreads matters. Given members override the earlier ones, even the
    // modification time, and `id` comes last because an upload of a new file passes an `id` member
    // that is undefined.
    const stored = { ...before, modifiedTime: now, ...file, id };
    this.files.set(id, stored);
    // A change without content leaves the bytes on disk as they were. A file that never had
    // content, such as a folder, makes `contentOf` throw.
    if (content !== undefined) writeFileSync(this.#pathOf(id), content);
    return stored;
  }

  contentOf(id: string): Buffer {
    return readFileSync(this.#pathOf(id));
  }

  filesOfType(prefix: string): StoredFile[] {
    return [...this.files.values()].filter((file) => file.mimeType.startsWith(prefix));
  }

  async route(request: Received): Promise<Answer | undefined> {
    const { pathname, searchParams: query } = request.url;
    const [, upload = '', id] =
      pathname.match(/^(\/upload)?\/drive\/v3\/files(?:\/([^/]+))?$/) ?? [];
    // An unknown id ends in a 404 here, whatever the method, so below this line an undefined
    // `file` means that the path named none.
    const file = id === undefined ? undefined : this.#find(decodeURIComponent(id));
    // Joins method and prefix into one key: a POST to the upload path gives "POST/upload", which
    // creates, while "PATCH/upload" needs an existing file.
    const action = request.method + upload;
    if (action === 'GET' && !file) return this.#list(query);
    if (action === (file ? 'PATCH/upload' : 'POST/upload')) return this.#upload(request, file);
    if (action === 'GET' && file) {
      if (query.get('alt') !== 'media') return json(select(file, query.get('fields')));
      const headers = { 'Content-Type': file.mimeType };
      return { status: 200, headers, body: this.contentOf(file.id) };
    }
    if (action !== 'DELETE' || !file) return undefined;
    this.files.delete(file.id);
    return { status: 204 };
  }

  #list(query: URLSearchParams): Answer {
    const matches = parseQuery(query.get('q') ?? '');
    // Takes the inner list out of the wrapper: "files(id,name)" becomes "id,name". Any other form
    // gives null, and `select` falls back to the default fields.
    const fields = query.get('fields')?.match(/^files\((.*)\)$/)?.[1] ?? null;
    const page = [...this.files.values()]
      .filter(matches)
      .slice(0, Number(query.get('pageSize') ?? DEFAULT_PAGE_SIZE));
    return json({ files: page.map((file) => select(file, fields)) });
  }

  async #upload(request: Received, existing: StoredFile | undefined): Promise<Answer> {
    const { metadata, media } = await readUpload(request);
    if (existing && 'parents' in metadata)
      throw new ApiError(403, 'The parents field is not directly writable in update requests.');
    // New properties are merged over the stored ones, so an update that sends one key keeps the
    // others. The limit below is checked on the merged set.
    const properties = { ...existing?.appProperties, ...membersOf(metadata.appProperties) };
    for (const [key, value] of Object.entries(properties)) {
      // Counts bytes, not characters. A key of 4 ASCII letters leaves 120 bytes, enough for 60
      // letters "ñ" at two bytes each; 61 make 126 and are refused.
      if (Buffer.byteLength(key + stringOr(value, '')) > MAX_PROPERTY_BYTES)
        throw new ApiError(403, 'Properties and app properties are limited to 124 bytes in UTF-8.');
    }
    // Each parent must exist, or `#find` throws a 404. This and the other checks come before
    // `put`, so a refused upload stores nothing.
    const parents = entriesOf(metadata.parents).map((id) => this.#find(stringOr(id, '')).id);
    const file = this.put(
      {
        id: existing?.id,
        name: stringOr(metadata.name, existing?.name ?? 'Untitled'),
        mimeType: stringOr(metadata.mimeType, media.type),
        description: stringOr(metadata.description, existing?.description ?? ''),
        appProperties: properties,
        parents: existing?.parents ?? parents,
        ...(typeof metadata.trashed === 'boolean' && { trashed: metadata.trashed }),
      },
      media.content,
    );
    return json(select(file, request.url.searchParams.get('fields')));
  }

  #find(id: string): StoredFile {
    const file = this.files.get(id);
    if (!file) throw new ApiError(404, `File not found: ${id}.`);
    return file;
  }

  #pathOf(id: string): string {
    // Encoding turns a slash within an id into "%2F", so that the id stays a single file name.
    return join(this.#directory, encodeURIComponent(id));
  }
}

/** Only the requested members are returned. */
function select(file: StoredFile, fields: string | null): object {
  // Drops nested selections and spaces: "id, owners(displayName)" becomes "id" and "owners", and
  // `owners` is then returned whole.
  const names = fields?.replaceAll(/\(.*?\)|\s/g, '').split(',') ?? defaultFields;
  const members = Object.entries({ ...file, owners: [user], lastModifyingUser: user });
  return Object.fromEntries(members.filter(([name]) => names.includes(name)));
}

/** Understands terms on parents, type, trash and name, joined by "and". */
function parseQuery(query: string): (file: StoredFile) => boolean {
  // A quoted text in which a quote or backslash must follow a backslash. The group captures it
  // still escaped, and `unescape` below removes the backslashes.
  const literal = String.raw`'((?:[^'\\]|\\['\\])*)'`;
  const term = new RegExp(
    `(?:${literal} in parents|mimeType ?= ?${literal}|trashed ?= ?(true|false)|name ?= ?${literal})(?: and |$)`,
    'gy',
  );
  const terms = [...query.matchAll(term)];
  // The sticky flag makes each match begin where the last one ended, so matching stops at the
  // first unknown term. For "trashed = false and size > 1" only "trashed = false and " is matched,
  // the joined text falls short of the query, and the answer is a 400. A query without terms
  // matches every file.
  if (terms.map(([text]) => text).join('') !== query) throw new ApiError(400, 'Invalid Value');
  const unescape = (text: string) => text.replaceAll(/\\(.)/g, '$1');
  return (file) =>
    terms.every(([, parent, type, trashed, name]) => {
      // Each term fills exactly one of the four groups. Comparing with undefined, not testing for
      // truth, lets an empty quoted text count as a value.
      if (parent !== undefined) return file.parents.includes(unescape(parent));
      if (type !== undefined) return file.mimeType === unescape(type);
      if (name !== undefined) return file.name === unescape(name);
      return String(file.trashed ?? false) === trashed;
    });
}
