/** The part of Cloud Storage that the program uses: uploads, metadata and download URLs. */
import { readFile } from 'node:fs/promises';
import { type Caller, isSame, type Tokens } from '../accounts/tokens';
import { type Handle, type Incoming, sendJson } from '../http';
import type { FileRules } from '../rules/file-rules';
import { ServiceError } from '../service-error';
import type { FileStore, StoredFile } from './store';
import { readUpload } from './upload';

/**
 * The bucket is the first group and the file name, still percent-encoded, the second. "/v0/b/x/o"
 * leaves the name undefined, and "/v0/b/x/o/a%2Fb.png" gives "a%2Fb.png".
 */
const route = /^\/v0\/b\/([^/]+)\/o(?:\/(.+))?$/;

export function storageService(
  store: FileStore,
  bucket: string,
  tokens: Tokens,
  rules: FileRules,
): Handle {
  const callerOf = ({ request }: Incoming): Caller =>
    tokens.callerOf(request.headers.authorization?.replace(/^Firebase /, ''));

  async function upload(incoming: Incoming): Promise<void> {
    const { request, response, url, bytes } = incoming;
    const name = url.searchParams.get('name') ?? '';
    // The body is parsed before the rules are asked, because they judge the type and size of the
    // new file. A malformed upload therefore fails before any permission check.
    const { contentType, content } = readUpload(request.headers['content-type'], bytes);
    const after = { contentType, size: content.length };
    // As in a real project, replacing a file's content counts as creating it.
    rules.authorize(callerOf(incoming), 'create', name, store.find(name), after);
    sendJson(response, 200, metadataOf(await store.save(name, contentType, content), bucket));
  }

  async function read(incoming: Incoming, name: string): Promise<void> {
    const { response, url } = incoming;
    const file = store.find(name);
    const token = Buffer.from(url.searchParams.get('token') ?? '');
    // Without a file there is no token to match, so the request goes on to the rules.
    const hasToken = file && isSame(token, Buffer.from(file.token));
    // This must come before the check for a missing file: a caller whom the rules refuse gets the
    // same error whether or not the file exists.
    if (!hasToken) rules.authorize(callerOf(incoming), 'get', name, file);
    if (!file) throw new ServiceError('NOT_FOUND', 'Not Found.');
    if (url.searchParams.get('alt') !== 'media')
      return sendJson(response, 200, metadataOf(file, bucket));
    // The whole file is read before the headers are sent, so a failed read can still be answered
    // with an error status.
    const content = await readFile(store.pathOf(file));
    response.writeHead(200, {
      'Content-Type': file.contentType,
      'Content-Length': content.length,
      'Cache-Control': 'private, max-age=0',
      // Pages of loopback origins may call the other services, so no file may run as one.
      'Content-Security-Policy': "sandbox; default-src 'none'; style-src 'unsafe-inline'",
    });
    response.end(content);
  }

  return (incoming) => {
    const { request, url } = incoming;
    const [, bucketName, name] = route.exec(url.pathname) ?? [];
    // A path that doesn't match the route leaves the bucket name undefined, so it ends here too.
    if (bucketName !== bucket)
      throw new ServiceError('NOT_FOUND', `There is nothing at ${url.pathname}.`);
    if (request.method === 'POST' && !name) return upload(incoming);
    if (request.method === 'GET' && name) return read(incoming, decodeURIComponent(name));
    // No rule allows listing, deleting or changing metadata, so they are not implemented.
    throw new ServiceError('PERMISSION_DENIED', 'Permission denied.');
  };
}

/**
 * The size is sent as a string. Both times are the same because a replaced file gets a new record,
 * and nothing else changes one.
 */
function metadataOf(file: StoredFile, bucket: string) {
  return {
    name: file.name,
    bucket,
    contentType: file.contentType,
    size: String(file.size),
    md5Hash: file.md5Hash,
    timeCreated: file.created,
    updated: file.created,
    downloadTokens: file.token,
  };
}
