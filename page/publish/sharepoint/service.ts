/** Publishes a guide as a modern page through Microsoft Graph, as the signed-in Microsoft user. */
import type { SharePointSettings } from '#model/account/integrations';
import type { Guide } from '#model/guide/guide';
import { timeId } from '#model/guide/time-id';
import { membersOf, stringOr, tryParseJson } from '#model/json';
import { answerText } from '#model/publish/answer-text';
import { imageExtension } from '#model/publish/image-extension';
import { addressName } from '#page/export/file-names';
import { graphOrigin } from '#page/outside/configuration';
import { fetchFromService, type RequestOptions } from '#page/outside/web-service';
import { requiredText } from '../answers';
import { bytesOf, publishedFrames } from '../frames';
import { inlinePictures } from '../inline-pictures';
import { pageHtml } from './page-html';

/** As users know it. */
const SERVICE = 'SharePoint';
const TEXT_WEB_PART = '6f9230af-2a98-4952-b205-9ede4f9ef548';
const MAX_TITLE_IN_PAGE_NAME = 80;
const MAX_TITLE_IN_IMAGE_NAME = 50;
const FORBIDDEN = 403;
const PERMISSION_HINT =
  "Hint: For delegated permissions, check that the USER has 'Contribute' permissions on the site/library and that you have consented to Sites.ReadWrite.All / Files.ReadWrite.All in Azure.";

/**
 * What resolveSiteFromUrl finds out once, and the uploads and page calls then share.
 */
interface Site {
  /** Below Graph's root. */
  readonly path: string;
  /** In the browser. */
  readonly webUrl: string;
  readonly accessToken: string;
}

/** Returns the new page's URL. The first failure ends the publication. */
export async function exportGuideWithGraphDelegated(
  guide: Guide,
  settings: SharePointSettings,
  accessToken: string,
): Promise<string> {
  // The site comes first because uploads and page are both addressed below its path. The page
  // comes last because its HTML must already hold the URLs that the uploads return.
  const site = await resolveSiteFromUrl(settings, accessToken);
  const upload = (picture: Blob, part: string) =>
    uploadImageToSiteAssetsDelegated(picture, guide.title, part, site);
  const imageUrlsByFrame = new Map<number, string>();
  // Frame indexes start at 0 and the names at 1, so frame 0 is uploaded as "step-1". The map keeps
  // the index itself, since pageHtml looks pictures up by a step's frameIndex.
  for (const [index, picture] of publishedFrames(guide))
    imageUrlsByFrame.set(index, await upload(picture, `step-${index + 1}`));
  const html = await withUploadedPictures(pageHtml(guide, imageUrlsByFrame), upload);
  return createModernPageDelegated(guide.title, html, site);
}

/** Uploads the pictures inside descriptions, and points the page at them. */
async function withUploadedPictures(
  html: string,
  upload: (picture: Blob, part: string) => Promise<string>,
): Promise<string> {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const urls = new Map<string | null, string>();
  // The name is built before the entry is added, so with an empty map the first picture is
  // "text-1" and the next source "text-2".
  for (const [source, picture] of await inlinePictures(body))
    urls.set(source, await upload(picture, `text-${urls.size + 1}`));
  for (const image of body.querySelectorAll('img')) {
    // Looked up by the attribute as written, not by the resolved image.src. Images with the same
    // source share one upload, and an image without an entry keeps its address.
    const url = urls.get(image.getAttribute('src'));
    if (!url) continue;
    image.src = url;
    image.style.maxWidth = '100%';
  }
  return body.innerHTML;
}

/**
 * Turns the address from the settings into Graph's way of naming a site by host and path. Host "h"
 * with the path "/sites/Team/" becomes "sites/h:/sites/Team".
 */
async function resolveSiteFromUrl(
  { siteUrl }: SharePointSettings,
  accessToken: string,
): Promise<Site> {
  // URL.parse returns null rather than throwing when the text is no absolute URL, for example when
  // the scheme was left out.
  const url = URL.parse(siteUrl.trim().replace(/\/$/, ''));
  if (!url) throw new Error('The SharePoint URL must begin with "https://".');
  const path = `sites/${url.hostname}:/${url.pathname.replace(/^\/+/, '')}`;
  const answer = await graph(path, accessToken);
  // Later calls name the site by its id, encoded because it fills a single path segment. The
  // address from the settings stands in if the answer has no webUrl.
  return {
    path: `sites/${encodeURIComponent(requiredText(answer, 'id', SERVICE))}`,
    webUrl: stringOr(membersOf(answer).webUrl, url.href),
    accessToken,
  };
}

async function uploadImageToSiteAssetsDelegated(
  picture: Blob,
  guideTitle: string,
  part: string,
  site: Site,
): Promise<string> {
  // Only the title is cut, before the part and the extension are added, so a long title cannot
  // push either of them out of the name.
  const title = addressName(guideTitle).slice(0, MAX_TITLE_IN_IMAGE_NAME);
  const name = `${timeId(`guide-${title}-${part}-`)}.${imageExtension(picture.type)}`;
  // The colons enclose a path relative to the root of the site's drive, and "/content" makes the
  // request body the file itself.
  const path = `${site.path}/drive/root:/SiteAssets/${encodeURIComponent(name)}:/content`;
  // Calls send rather than graph, so that a failure can be reported as a failed upload.
  const response = await send(path, site.accessToken, {
    method: 'PUT',
    headers: { 'Content-Type': picture.type || 'application/octet-stream' },
    body: await bytesOf(picture),
  });
  // A response body can be read only once. This branch throws after reading it, which leaves the
  // read below for successful answers.
  if (!response.ok)
    throw new Error(
      `Upload image failed: ${response.status} ${response.statusText} ${reasonIn(await response.text())}`,
    );
  return requiredText(tryParseJson(await response.text()), 'webUrl', SERVICE);
}

async function createModernPageDelegated(title: string, html: string, site: Site): Promise<string> {
  // The Accept header given here replaces the default that graph sets.
  const page = await graph(`${site.path}/pages`, site.accessToken, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Accept: 'application/json;odata.metadata=none' },
    body: JSON.stringify(pageBody(title, html)),
  });
  // Graph may create a draft whatever was asked for, and only its author sees a draft.
  if (membersOf(membersOf(page).publishingState).level !== 'published') {
    // The id is needed only on this path, so a page that is already published may lack it without
    // an error.
    const id = encodeURIComponent(requiredText(page, 'id', SERVICE));
    await graph(`${site.path}/pages/${id}/microsoft.graph.sitePage/publish`, site.accessToken, {
      method: 'POST',
    });
  }
  // Graph may give a path below the site: "SitePages/x.aspx".
  return new URL(requiredText(page, 'webUrl', SERVICE), `${site.webUrl.replace(/\/$/, '')}/`).href;
}

function pageBody(title: string, innerHtml: string): object {
  // One section holds one column, which holds one web part with the whole HTML.
  const column = { id: '1', width: 12, webparts: [{ id: TEXT_WEB_PART, innerHtml }] };
  // Cut before timeId and the extension are applied, so that the title alone is shortened.
  const name = addressName(title).slice(0, MAX_TITLE_IN_PAGE_NAME);
  return {
    '@odata.type': '#microsoft.graph.sitePage',
    name: `${timeId(`${name}-`)}.aspx`,
    title,
    pageLayout: 'article',
    publishingState: { level: 'published' },
    canvasLayout: {
      horizontalSections: [{ layout: 'oneColumn', id: '1', emphasis: 'none', columns: [column] }],
    },
  };
}

/** Returns the answer's JSON, or undefined if it has none. */
async function graph(
  path: string,
  accessToken: string,
  options: RequestOptions = {},
): Promise<unknown> {
  // The caller's headers are spread after the default and win over it.
  const headers = { Accept: 'application/json', ...options.headers };
  const response = await send(path, accessToken, { ...options, headers });
  // Read as text first, because both outcomes need it: success parses it, and failure searches it
  // for a reason.
  const text = await response.text();
  if (response.ok) return tryParseJson(text);
  const hint = response.status === FORBIDDEN ? `\n${PERMISSION_HINT}` : '';
  throw new Error(`Graph ${response.status} ${response.statusText}: ${reasonIn(text)}${hint}`);
}

/** What an error answer says, without the JSON around it. */
function reasonIn(text: string): string {
  // An answer like {"error":{"message":"Access denied"}} gives "Access denied". A message at the
  // top level is the second choice and the text itself the last. The || operator lets an empty
  // message fall through to the next choice, which ?? would not.
  const { error, message } = membersOf(tryParseJson(text));
  return stringOr(membersOf(error).message, '') || stringOr(message, '') || answerText(text);
}

/**
 * The one way to Graph for JSON calls and uploads alike. The path must come without a leading
 * slash. Authorization is set after the caller's headers, so none of them can replace the token.
 */
function send(path: string, accessToken: string, options: RequestOptions): Promise<Response> {
  const headers = { ...options.headers, Authorization: `Bearer ${accessToken}` };
  return fetchFromService({ name: 'graph' }, `${graphOrigin()}/v1.0/${path}`, {
    ...options,
    headers,
  });
}
