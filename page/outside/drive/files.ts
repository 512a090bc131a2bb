/** Files in Google Drive, through version 3 of its REST API. */
import type { DriveFileEntry } from '#model/guide/library/drive-file';
import { entriesOf, membersOf, stringOr, tryParseJson } from '#model/json';
import { googleHosts } from '../configuration';
import { readJson } from '../service-answer';
import { fetchFromService, type RequestOptions } from '../web-service';
import { multipartBody } from './multipart';

/** Asked before every request, since a token can expire between two of them. */
export type TokenSource = () => Promise<string>;

/**
 * Sent as the JSON part of an upload. An optional member that is undefined is left out of the
 * JSON, so an update does not touch it in Drive.
 */
export interface DriveMetadata {
  readonly name: string;
  readonly mimeType: string;
  readonly description: string;
  readonly appProperties?: Readonly<Record<string, string>>;
  readonly parents?: readonly string[];
  readonly trashed?: boolean;
}

/**
 * Carries the HTTP status, by which callers tell a missing file from other failures. It need not
 * be an error status: `uploadFile` also throws this for an ok answer without an id.
 */
export class DriveError extends Error {
  constructor(
    readonly status: number,
    reason: string,
  ) {
    super(`Google Drive API Error: ${reason}`);
  }
}

/**
 * Also true for an id that `pathOf` refuses, since that throws a 404 without asking Google.
 */
export function isFileNotFound(error: unknown): boolean {
  return error instanceof DriveError && error.status === 404;
}

const FILES = '/drive/v3/files';
const PAGE_SIZE = 100;
const USER_FIELDS = 'displayName, emailAddress';
/**
 * Drive returns only the fields named here, so whatever `readEntry` reads must be listed too.
 */
const LIST_FIELDS = `files(id, name, description, createdTime, modifiedTime, appProperties, owners(${USER_FIELDS}), lastModifyingUser(${USER_FIELDS}))`;

/** Returns the first hundred guide files of a folder, or of those only the ones with this name. */
export async function listGuidesFromDrive(
  getToken: TokenSource,
  folderId: string,
  name?: string,
): Promise<DriveFileEntry[]> {
  const ofFolder = `${quoted(folderId)} in parents and mimeType='application/json' and trashed=false`;
  // Only `undefined` lists the whole folder; an empty name is still a filter.
  const query = new URLSearchParams({
    q: name === undefined ? ofFolder : `${ofFolder} and name=${quoted(name)}`,
    fields: LIST_FIELDS,
    pageSize: String(PAGE_SIZE),
  });
  const response = await request(getToken, `${FILES}?${query}`);
  return entriesOf(membersOf(await readJson(response, 'Google Drive')).files).map(readEntry);
}

/**
 * Makes a string literal of Drive's query language, with a backslash before each quote and
 * backslash: `Ann's` becomes `'Ann\'s'`. Unescaped, the quote would end the literal early.
 */
function quoted(text: string): string {
  return `'${text.replaceAll(/['\\]/g, '\\$&')}'`;
}

/** Creates a file, or with `fileId` replaces its content and the given metadata. Returns its id. */
export async function uploadFile(
  getToken: TokenSource,
  metadata: DriveMetadata,
  content: readonly Uint8Array[],
  fileId?: string,
): Promise<string> {
  const { type, body } = multipartBody(metadata, content);
  // Id `abc` gives `/upload/drive/v3/files/abc?uploadType=multipart`. An empty `fileId` counts as
  // none, and so creates a file.
  const path = `/upload${fileId ? pathOf(fileId) : FILES}?uploadType=multipart`;
  const response = await request(getToken, path, {
    method: fileId ? 'PATCH' : 'POST',
    headers: { 'Content-Type': type },
    body,
  });
  const { id } = membersOf(tryParseJson(await response.text()));
  if (typeof id !== 'string') throw new DriveError(response.status, 'Upload failed');
  return id;
}

/**
 * Without `alt=media` Drive would answer with the file's metadata instead of its content.
 */
export async function downloadFile(getToken: TokenSource, fileId: string): Promise<Blob> {
  return (await request(getToken, `${pathOf(fileId)}?alt=media`)).blob();
}

export async function getFileName(getToken: TokenSource, fileId: string): Promise<string> {
  const response = await request(getToken, `${pathOf(fileId)}?fields=name`);
  return stringOr(membersOf(await readJson(response, 'Google Drive')).name, '');
}

/**
 * Deletes for good, past the trash. A file that is already gone rejects with a 404, which
 * `isFileNotFound` recognises.
 */
export async function deleteFileFromDrive(getToken: TokenSource, fileId: string): Promise<void> {
  await request(getToken, pathOf(fileId), { method: 'DELETE' });
}

/** An id can come from inside a downloaded file, and must not lead to another endpoint. */
function pathOf(fileId: string): string {
  // Encoding leaves dots alone, and URL parsing resolves them: `..` would turn the path into
  // `/drive/v3/`. An empty id would address the whole collection. An id such as `a/b` passes and
  // becomes `a%2Fb`, a single segment.
  if (/^\.*$/.test(fileId)) throw new DriveError(404, `File not found: ${fileId}`);
  return `${FILES}/${encodeURIComponent(fileId)}`;
}

/**
 * The calls above all go through here, so they see only ok answers, with the body still unread.
 * The token is set after the caller's headers and therefore wins over an `Authorization` among
 * them.
 */
async function request(getToken: TokenSource, path: string, options: RequestOptions = {}) {
  const headers = { ...options.headers, Authorization: `Bearer ${await getToken()}` };
  const url = googleHosts().api + path;
  const response = await fetchFromService({ name: 'google' }, url, { ...options, headers });
  if (response.ok) return response;
  // Google gives its reason in `error.message` of a JSON body. Failing that the status text
  // serves, but HTTP/2 has none, so the last resort is a text such as "Status 503".
  const { message } = membersOf(membersOf(tryParseJson(await response.text())).error);
  const fallback = response.statusText || `Status ${response.status}`;
  throw new DriveError(response.status, stringOr(message, fallback));
}

/**
 * Builds the entry member by member from unchecked JSON. A missing id or name becomes an empty
 * string, other missing texts `undefined`.
 */
function readEntry(value: unknown): DriveFileEntry {
  const file = membersOf(value);
  const { guideTitle, tags } = membersOf(file.appProperties);
  return {
    id: stringOr(file.id, ''),
    name: stringOr(file.name, ''),
    description: optionalText(file.description),
    createdTime: optionalText(file.createdTime),
    modifiedTime: optionalText(file.modifiedTime),
    appProperties: { guideTitle: optionalText(guideTitle), tags: optionalText(tags) },
    owners: entriesOf(file.owners).map(readUser),
    lastModifyingUser: readUser(file.lastModifyingUser),
  };
}

function readUser(value: unknown) {
  const { displayName, emailAddress } = membersOf(value);
  return { displayName: optionalText(displayName), emailAddress: optionalText(emailAddress) };
}

function optionalText(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined;
}
