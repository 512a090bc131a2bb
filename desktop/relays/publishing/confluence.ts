/*
 * Sends requests to a Confluence site with the user's login: a general API call, and the upload of
 * a picture as an attachment. Both go through `send`, which checks the settings and the target
 * before it adds the login, and end in `readAnswer`, which returns the JSON or throws with the
 * best reason it finds. An upload first asks which kind of site it is, as that decides the method
 * and whether a second attempt may be needed.
 */
import { randomUUID } from 'node:crypto';
import type { Attachment, AttachmentRequest, ConfluenceRequest } from '#bridge/publishing';
import type { ConfluenceSettings } from '#model/account/integrations';
import { entriesOf, membersOf, stringOr, tryParseJson } from '#model/json';
import { answerText } from '#model/publish/answer-text';
import { encodeBasic } from '#model/publish/basic-auth';
import { imageExtension } from '#model/publish/image-extension';
import { fetchWithLogin } from '../fetch-with-login';
import { findConfluenceSite, originOf } from './confluence-site';

const BAD_REQUEST = 400;
/**
 * The type is written into a part's header, so it has to be a bare `type/subtype`. `image/png`
 * matches; a type with parameters or a line break does not, and `filePart` replaces it.
 */
const MEDIA_TYPE = /^[\w.+-]+\/[\w.+-]+$/;

/** Of a form: its name with any further headers, and its content. */
type Part = readonly [head: string, content: Uint8Array];

/** Spares those who watch the page a mail for each picture. */
const minorEdit: Part = ['name="minorEdit"', Buffer.from('true')];

/** Returns the answer's JSON, or null if it is none: a mistyped address may answer with a web page. */
export async function confluenceApiRequest(
  { endpoint, settings, options = {} }: ConfluenceRequest,
  signal: AbortSignal,
): Promise<unknown> {
  const headers = new Headers(options.headers);
  // A content type set by the caller stands; JSON is only the default for a request with a body.
  if (options.body && !headers.has('Content-Type')) headers.set('Content-Type', 'application/json');
  const response = await send(endpoint, settings, {
    method: options.method,
    body: options.body,
    headers,
    signal,
  });
  return readAnswer(response, 'Confluence API Error');
}

/** Attaches a picture to a page, as a new version if the page has an attachment of that name. */
export async function confluenceUploadAttachment(
  request: AttachmentRequest,
  signal: AbortSignal,
): Promise<Attachment> {
  const { pageId, frameData, settings } = request;
  // `send` checks this too, but `findConfluenceSite` uses the address before the first `send`.
  checkSettings(settings);
  // These characters could end the quoted file name or the header line in `filePart`, so they are
  // dropped: `a"b` becomes `ab`, followed by the extension.
  const fileName = `${request.fileNameBase.replaceAll(/["\\\r\n]/g, '')}.${imageExtension(frameData.type)}`;
  const { apiBase, cloudApiBase } = await findConfluenceSite(settings.url, signal);
  const attachments = `${apiBase}/content/${encodeURIComponent(pageId)}/child/attachment`;
  const file = filePart(fileName, frameData);
  const upload = (method: 'POST' | 'PUT', url: string, ...fields: Part[]) =>
    send(url, settings, { method, ...formOf([file, ...fields]), signal });

  // Cloud adds a file or a version, as needed. Server refuses a name that it knows.
  let response: Response;
  if (cloudApiBase) response = await upload('PUT', attachments, minorEdit);
  else {
    const byName = `${attachments}?filename=${encodeURIComponent(fileName)}`;
    response = await upload('POST', byName);
    // A 400 can have other causes, so the name is looked up. If nothing is found, `id` is empty,
    // `response` stays the first answer, and its error is the one reported.
    const id = response.status === BAD_REQUEST && (await findAttachment(byName, settings, signal));
    if (id) response = await upload('POST', `${attachments}/${encodeURIComponent(id)}/data`);
  }
  return { response: await readAnswer(response, 'Confluence upload error'), fileName };
}

async function findAttachment(
  url: string,
  settings: ConfluenceSettings,
  signal: AbortSignal,
): Promise<string> {
  const response = await send(url, settings, { signal });
  // Only the first match counts. An empty list leads to an empty id, which the caller takes as
  // "not found".
  const [attachment] = entriesOf(membersOf(tryParseJson(await response.text())).results);
  return stringOr(membersOf(attachment).id, '');
}

function filePart(fileName: string, { bytes, type }: AttachmentRequest['frameData']): Part {
  const mediaType = MEDIA_TYPE.test(type) ? type.toLowerCase() : 'application/octet-stream';
  // `formOf` puts this text after `form-data; `, so it completes that header and, after the line
  // break, adds a second one.
  return [`name="file"; filename="${fileName}"\r\nContent-Type: ${mediaType}`, bytes];
}

function formOf(parts: readonly Part[]): RequestInit {
  // The boundary must not occur in the content, which a random UUID makes practically certain.
  const boundary = `----VeldoBoundary${randomUUID()}`;
  const body = parts.flatMap(([head, content]) => [
    Buffer.from(`--${boundary}\r\nContent-Disposition: form-data; ${head}\r\n\r\n`),
    content,
    Buffer.from('\r\n'),
  ]);
  // Confluence refuses form uploads as possible cross-site requests unless the `no-check` header
  // is present.
  return {
    headers: {
      'X-Atlassian-Token': 'no-check',
      'Content-Type': `multipart/form-data; boundary=${boundary}`,
    },
    body: Buffer.concat([...body, Buffer.from(`--${boundary}--\r\n`)]),
  };
}

function checkSettings({ url, email, apiToken }: ConfluenceSettings): void {
  if (!url || !email || !apiToken)
    throw new Error('Missing Confluence settings (email, apiToken, url).');
}

function send(
  endpoint: string,
  settings: ConfluenceSettings,
  init: RequestInit,
): Promise<Response> {
  checkSettings(settings);
  const origin = originOf(settings.url);
  // The login goes with each request, so another origin is refused before the header is made.
  // Scheme and port count as well, and a relative endpoint fails because it does not parse.
  if (URL.parse(endpoint)?.origin !== origin)
    throw new Error(`Confluence requests may only go to ${origin}.`);
  const headers = new Headers(init.headers);
  // Set after the caller's headers are copied, so that these two values replace any that the
  // caller gave.
  headers.set('Authorization', encodeBasic(settings.email, settings.apiToken));
  headers.set('Accept', 'application/json');
  return fetchWithLogin(endpoint, { ...init, headers });
}

async function readAnswer(response: Response, errorPrefix: string): Promise<unknown> {
  // A body can be read only once, and the text serves both as JSON and as the last source of a
  // reason.
  const text = await response.text();
  if (response.ok) return tryParseJson(text) ?? null;
  const { message, errorMessages, errors } = membersOf(tryParseJson(text));
  // The first source that is not empty wins: `message`, then `errorMessages`, then the titles in
  // `errors`, then the text itself. Without a `message`, the error messages "a" and "b" give "a,
  // b".
  const reason =
    stringOr(message, '') ||
    entriesOf(errorMessages).join(', ') ||
    entriesOf(errors)
      .map((error) => stringOr(membersOf(error).title, ''))
      .join(', ') ||
    answerText(text);
  throw new Error(`${errorPrefix}: ${reason} (HTTP ${response.status})`);
}
