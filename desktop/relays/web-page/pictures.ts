/** Downloads the pictures of a web page. */
import { type IncomingMessage, net } from 'electron';
import type { WebPageContent } from '#bridge/relays';
import { messageOf } from '#model/errors';
import { log } from '../../shell/log';
import { isOnlyPrivate, isPrivate, isWebAddress } from './addresses';

type Picture = WebPageContent['images'][number];
/**
 * Either a finished picture or the next address to ask; `download` tells them apart by the key
 * `redirect`.
 */
type Answer = Picture | { readonly redirect: string };

const MAX_PICTURES = 15;
const MAX_BYTES = 10 * 1024 * 1024;
const MAX_REDIRECTS = 5;
const TIMEOUT_MS = 15_000;
const TOO_LARGE = 'It is too large.';
/** A `data:` URL is the picture itself. */
const MAX_LOGGED_LENGTH = 200;

/** Fetches the first addresses one after another. Failures and pictures with the same bytes are left out. */
export async function fetchPictures(
  addresses: readonly string[],
  pageUrl: string,
  signal: AbortSignal,
): Promise<readonly Picture[]> {
  // Only a page that is itself entirely private may show private pictures. A page whose name does
  // not resolve counts as not private, so the stricter rule applies.
  const allowsPrivate = await isOnlyPrivate(pageUrl);
  const pictures: Picture[] = [];
  // Repeated addresses are removed before the cut, so they do not use up places. Addresses that
  // fail do: no later one takes their place.
  for (const address of [...new Set(addresses)].slice(0, MAX_PICTURES)) {
    // Each picture gets its own 15 seconds, which its redirects share.
    const limit = AbortSignal.any([signal, AbortSignal.timeout(TIMEOUT_MS)]);
    try {
      const picture = address.startsWith('data:')
        ? await decodeDataUrl(address)
        : await download(address, allowsPrivate, limit);
      // Only the bytes count: the first copy stays, even if a later one names another type.
      const isRepeated = pictures.some(({ data }) => Buffer.compare(data, picture.data) === 0);
      if (!isRepeated) pictures.push(picture);
    } catch (error) {
      // If the caller has cancelled, the whole loop ends. A timeout aborts only `limit`, so it
      // costs just this picture.
      signal.throwIfAborted();
      log(`Skipped the image ${address.slice(0, MAX_LOGGED_LENGTH)}: ${messageOf(error)}`);
    }
  }
  return pictures;
}

/** Node's `fetch` reads `data:` URLs, and Electron's does not. */
async function decodeDataUrl(address: string): Promise<Picture> {
  const response = await fetch(address);
  const data = new Uint8Array(await response.arrayBuffer());
  // Measures the decoded bytes, not the length of the URL.
  if (data.length > MAX_BYTES) throw new Error(TOO_LARGE);
  return { data, mimeType: imageType(response.headers.get('content-type')) };
}

/** Follows redirects by itself, to check each address before it is asked. */
async function download(first: string, allowsPrivate: boolean, signal: AbortSignal) {
  let url = first;
  // Allows six requests: the first one and five redirects. A sixth redirect in a row ends in the
  // error below.
  for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects++) {
    if (!isWebAddress(url)) throw new Error('It is not at a web address.');
    // Checked again for every address on the way, as a public one may redirect to a private one.
    if (!allowsPrivate && (await isPrivate(url))) throw new Error('It is at a private address.');
    const answer = await get(url, signal);
    if (!('redirect' in answer)) return answer;
    url = answer.redirect;
  }
  throw new Error('It is redirected too often.');
}

async function get(url: string, signal: AbortSignal): Promise<Answer> {
  // The signal may have been aborted during the address check, and a listener added afterwards
  // would not be called.
  signal.throwIfAborted();
  // With `manual`, Electron reports a redirect and does not follow it unless told to. `omit` keeps
  // cookies out of the request.
  const request = net.request({ url, redirect: 'manual', credentials: 'omit' });
  try {
    return await new Promise<Answer>((resolve, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason));
      request.on('error', reject);
      request.on('redirect', (_status, _method, redirect) => resolve({ redirect }));
      // Resolving with the promise of `read` adopts its outcome, so the `finally` block below runs
      // only after the body has been read or refused.
      request.on('response', (response) => resolve(read(response, signal)));
      request.end();
    });
  } finally {
    // Drops the connection of a redirect that is not followed, and the rest of a body that is too
    // large.
    request.abort();
  }
}

function read(response: IncomingMessage, signal: AbortSignal): Promise<Picture> {
  return new Promise((resolve, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason));
    response.on('error', reject);
    const { statusCode, headers } = response;
    // Thrown inside the promise's executor, this and the error from `imageType` reject the promise
    // before any of the body is collected.
    if (statusCode < 200 || statusCode > 299) throw new Error(`Status ${statusCode}.`);
    const mimeType = imageType(headers['content-type']?.toString());

    const chunks: Buffer[] = [];
    let size = 0;
    response.on('data', (chunk) => {
      size += chunk.length;
      // Counts what has really arrived, without relying on a length header. Past the limit nothing
      // more is kept, and the rejection makes `get` abort the request.
      if (size > MAX_BYTES) reject(new Error(TOO_LARGE));
      else chunks.push(chunk);
    });
    response.on('end', () => resolve({ data: new Uint8Array(Buffer.concat(chunks)), mimeType }));
  });
}

/** Throws if the header names something other than an image. */
function imageType(header: string | null | undefined): string {
  // `image/png;x=y` becomes `image/png`. A missing or empty header is taken for a JPEG.
  const type = header?.split(';')[0]?.trim().toLowerCase() || 'image/jpeg';
  if (!type.startsWith('image/')) throw new Error(`It is of the type ${type}.`);
  return type;
}
