import { randomUUID } from 'node:crypto';
import type { Attachment, AttachmentRequest, ConfluenceRequest } from '#bridge/publishing';
import type { ConfluenceSettings } from '#model/account/integrations';
import { entriesOf, membersOf, stringOr, tryParseJson } from '#model/json';
import { answerText } from '#model/publish/answer-text';
import { encodeBasic } from '#model/publish/basic-auth';
import { ensureApiBase } from '#model/publish/confluence-urls';
import { imageExtension } from '#model/publish/image-extension';
import { buildSetting } from '../../shell/settings/build-settings';
import { fetchWithLogin } from '../fetch-with-login';

const BAD_REQUEST = 400;
const MEDIA_TYPE = /^[\w.+-]+\/[\w.+-]+$/;

/** Returns the answer's JSON, or null if it is none: a mistyped address may answer with a web page. */
export async function confluenceApiRequest(
  { endpoint, settings, options = {} }: ConfluenceRequest,
  signal: AbortSignal,
): Promise<unknown> {
  const headers = new Headers(options.headers);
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
  checkSettings(settings);
  const fileName = `${request.fileNameBase.replaceAll(/["\\\r\n]/g, '')}.${imageExtension(frameData.type)}`;
  const apiBase = ensureApiBase(settings.url, buildSetting('CONFLUENCE_CLOUD_DOMAIN'));
  const attachments = `${apiBase}/content/${encodeURIComponent(pageId)}/child/attachment`;
  const byName = `${attachments}?filename=${encodeURIComponent(fileName)}`;
  const post = (url: string) => send(url, settings, { ...uploadOf(fileName, frameData), signal });

  let response = await post(byName);
  if (response.status === BAD_REQUEST) {
    const id = await findAttachment(byName, settings, signal);
    if (id) response = await post(`${attachments}/${encodeURIComponent(id)}/data`);
  }
  return { response: await readAnswer(response, 'Confluence upload error'), fileName };
}

async function findAttachment(
  url: string,
  settings: ConfluenceSettings,
  signal: AbortSignal,
): Promise<string> {
  const response = await send(url, settings, { signal });
  const [attachment] = entriesOf(membersOf(tryParseJson(await response.text())).results);
  return stringOr(membersOf(attachment).id, '');
}

function uploadOf(fileName: string, { bytes, type }: AttachmentRequest['frameData']): RequestInit {
  const boundary = `----VeldoBoundary${randomUUID()}`;
  const head = [
    `--${boundary}`,
    `Content-Disposition: form-data; name="file"; filename="${fileName}"`,
    `Content-Type: ${MEDIA_TYPE.test(type) ? type.toLowerCase() : 'application/octet-stream'}`,
  ].join('\r\n');
  return {
    method: 'POST',
    headers: {
      'X-Atlassian-Token': 'no-check',
      'Content-Type': `multipart/form-data; boundary=${boundary}`,
    },
    body: Buffer.concat([
      Buffer.from(`${head}\r\n\r\n`),
      bytes,
      Buffer.from(`\r\n--${boundary}--\r\n`),
    ]),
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
  const site = URL.parse(settings.url);
  if (!site || !/^https?:$/.test(site.protocol))
    throw new Error(`The Confluence URL must begin with "https://" or "http://".`);
  if (URL.parse(endpoint)?.origin !== site.origin)
    throw new Error(`Confluence requests may only go to ${site.origin}.`);
  const headers = new Headers(init.headers);
  headers.set('Authorization', encodeBasic(settings.email, settings.apiToken));
  headers.set('Accept', 'application/json');
  return fetchWithLogin(endpoint, { ...init, headers });
}

async function readAnswer(response: Response, errorPrefix: string): Promise<unknown> {
  const text = await response.text();
  if (response.ok) return tryParseJson(text) ?? null;
  const { message, errorMessages } = membersOf(tryParseJson(text));
  const reason = stringOr(message, '') || entriesOf(errorMessages).join(', ') || answerText(text);
  throw new Error(`${errorPrefix}: ${reason} (HTTP ${response.status})`);
}
