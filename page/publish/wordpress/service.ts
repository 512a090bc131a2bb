/** WordPress's REST API v2, with an application password. */
import type { WordPressSettings } from '#model/account/integrations';
import { entriesOf, membersOf, stringOr, tryParseJson } from '#model/json';
import { answerText } from '#model/publish/answer-text';
import { encodeBasic } from '#model/publish/basic-auth';
import { documentFileName } from '#page/export/file-names';
import { getHtmlContent } from '#page/export/html/generate';
import { openSecret } from '#page/outside/cloud/sealing';
import { unexpectedAnswerError } from '#page/outside/service-answer';
import { fetchFromService, type RequestOptions } from '#page/outside/web-service';
import { reasonOf } from '#page/ui/text/network-failure';
import { plainText } from '#page/ui/text/plain-text';
import { currentTranslation } from '#page/ui/text/translation';
import { requiredText, wrongAddressError } from '../answers';
import { bytesOf } from '../frames';
import { readInlinePicture } from '../inline-pictures';
import type { Publication, PublishSource, ReportProgress } from '../publication';

const NO_CONTENT = 204;
/** File systems take names of 255 bytes, and WordPress adds to them. */
const MAX_TITLE_IN_FILE_NAME = 50;

export interface Category {
  readonly id: number;
  readonly name: string;
}

/**
 * Makes one request for up to 100 categories. A single entry without a numeric id rejects the
 * whole list.
 */
export async function fetchCategories(settings: WordPressSettings): Promise<Category[]> {
  return entriesOf(await apiFetch('categories?per_page=100', settings)).map(categoryOf);
}

export async function createCategory(name: string, settings: WordPressSettings): Promise<Category> {
  return categoryOf(
    await apiFetch('categories', settings, { method: 'POST', body: JSON.stringify({ name }) }),
  );
}

/**
 * Reads both a listed and a newly created category. The id must be a number, since posts refer to
 * categories by it, while a missing name only becomes empty text.
 */
function categoryOf(answer: unknown): Category {
  const { id, name } = membersOf(answer);
  if (typeof id !== 'number') throw unexpectedAnswerError('WordPress');
  // WordPress returns names as HTML: "R&amp;D".
  return { id, name: plainText(stringOr(name, '')) };
}

/** Creates a new post. A picture that cannot be uploaded stays inline, which only some accounts may post. */
export async function publishPost(
  source: PublishSource,
  categoryIds: readonly number[],
  settings: WordPressSettings,
  onStatusUpdate: ReportProgress,
): Promise<Publication> {
  const { title } = source.guide;
  onStatusUpdate('Generating HTML content...');
  const html = await getHtmlContent(source, {
    forPublication: true,
    withoutCopyLinks: true,
    withDrawnMarkers: true,
    withVideoAddresses: true,
  });
  // The loops below change this parsed document in place. The post takes its HTML from it
  // afterwards, so every change must be finished by then.
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  // Themes scale only the pictures of their own blocks; others overflow the column.
  for (const { style } of body.querySelectorAll('img'))
    Object.assign(style, { maxWidth: '100%', height: 'auto' });
  for (const paragraph of body.querySelectorAll<HTMLElement>(
    '.rte-content :is(p, h1, h2, h3, td, th)',
  ))
    paragraph.dir = 'auto';
  // Themes centre the column by the margins of its blocks, so what is in a sub-step is indented instead.
  for (const subStep of body.querySelectorAll<HTMLElement>('.step-container[style]')) {
    // Only the direct div children take the margin, so nested ones are not indented twice.
    for (const part of subStep.querySelectorAll<HTMLElement>(':scope > div'))
      part.style.marginLeft = subStep.style.marginLeft;
    // Must follow the loop above, which still reads the margin from this attribute.
    subStep.removeAttribute('style');
  }
  // Pictures with any other kind of address are left as they are.
  const images = [...body.querySelectorAll<HTMLImageElement>('img[src^="data:image/"]')];
  const failures: unknown[] = [];
  // Uploads run one after another, so the progress text counts up in order: index 0 of 3 pictures
  // reads "1 of 3".
  for (const [index, image] of images.entries()) {
    onStatusUpdate(`Uploading image ${index + 1} of ${images.length}...`);
    try {
      // The source changes only once the upload has succeeded. On failure the image keeps its
      // inline data, its alternative text gains a note, and the loop goes on to the next picture.
      image.src = await uploadImage(image.getAttribute('src') ?? '', title, index, settings);
    } catch (error) {
      console.error(`Image ${index + 1} could not be uploaded:`, error);
      failures.push(error);
      image.alt = `[Error: Image could not be uploaded] ${image.alt}`;
    }
  }

  onStatusUpdate('Creating post...');
  // Without a selection the last spread adds nothing, so the request has no categories field
  // rather than an empty list.
  const post = {
    // WordPress prints a title as HTML.
    title: title.replaceAll('<', '&lt;').replaceAll('>', '&gt;'),
    content: body.innerHTML,
    status: 'publish',
    comment_status: 'closed',
    ping_status: 'closed',
    ...(categoryIds.length > 0 && { categories: categoryIds }),
  };
  // Unlike a failed picture, a refused post rejects the whole call.
  const created = await apiFetch('posts', settings, { method: 'POST', body: JSON.stringify(post) });
  const url = requiredText(created, 'link', 'WordPress');
  if (failures.length === 0) return { url };
  // The post exists by now, so missing pictures are returned beside its URL instead of thrown.
  // With 2 failures among 5 pictures the text receives 2, 5 and the reason of the first failure.
  const { t } = currentTranslation();
  const shortfall = t(
    'wordpress.publish.picturesMissing',
    failures.length,
    images.length,
    reasonOf(failures[0]),
  );
  return { url, shortfall };
}

/** Stores a picture in the media library, and returns its URL there. */
async function uploadImage(
  frameData: string,
  guideTitle: string,
  imageIndex: number,
  settings: WordPressSettings,
): Promise<string> {
  const picture = await readInlinePicture(frameData);
  // Stops before any request is made. publishPost counts this like any other failed upload.
  if (picture.size === 0) throw new Error('Invalid data URL');
  const extension = picture.type === 'image/jpeg' ? 'jpg' : 'png';
  // The name is plain ASCII by now, so cutting it to 50 characters also cuts it to 50 bytes.
  const title = asciiName(guideTitle).slice(0, MAX_TITLE_IN_FILE_NAME);
  const fileName = `guide-${title}-image-${imageIndex + 1}.${extension}`;
  const media = await apiFetch('media', settings, {
    method: 'POST',
    headers: {
      'Content-Disposition': `attachment; filename="${fileName}"`,
      'Content-Type': picture.type,
    },
    body: await bytesOf(picture),
  });
  return requiredText(media, 'source_url', 'WordPress');
}

/** A header holds only ASCII safely, and WordPress cuts this one at a semicolon. */
function asciiName(title: string): string {
  // NFKD splits "é" into "e" and a combining accent, and the replacement drops the accent. Without
  // this step the whole letter would become an underscore below.
  const withoutAccents = title.normalize('NFKD').replaceAll(/\p{Mark}/gu, '');
  // The range from "!" to "~" is printable ASCII without the space. A whole run outside it, or of
  // semicolons, becomes one underscore: " – " gives "_".
  return documentFileName(withoutAccents, '').replaceAll(/(?:[^!-~]|;)+/g, '_');
}

/**
 * Every call to the site goes through here. It returns parsed JSON, or an empty object for an
 * answer without content, and throws on any other outcome.
 */
async function apiFetch(
  endpoint: string,
  settings: WordPressSettings,
  options: RequestOptions = {},
): Promise<unknown> {
  const siteUrl = settings.url.trim();
  // An address without a scheme does not parse and is refused as well, before the password is
  // opened.
  if (!URL.parse(siteUrl)?.protocol.startsWith('http'))
    throw new Error('The WordPress URL must begin with "https://" or "http://".');
  // A caller's Content-Type replaces the JSON default, as the picture upload requires.
  // Authorization comes last, so no caller can replace it.
  const headers = {
    'Content-Type': 'application/json',
    ...options.headers,
    Authorization: encodeBasic(settings.username, await openSecret(settings.appPassword)),
  };
  const url = `${siteUrl.replace(/\/$/, '')}/wp-json/wp/v2/${endpoint}`;
  const response = await fetchFromService({ name: 'wordpress', siteUrl }, url, {
    ...options,
    headers,
  });
  // Such an answer has no body. Without this line it would count as a success without JSON and be
  // reported as a wrong address.
  if (response.status === NO_CONTENT) return {};
  const text = await response.text();
  const answer = tryParseJson(text);
  if (response.ok) {
    // A success that is not JSON suggests that something other than the REST API answered, such as
    // an ordinary web page.
    if (answer === undefined) throw wrongAddressError('WordPress', siteUrl);
    return answer;
  }
  // HTTP/2 has no status texts. WordPress writes its messages as HTML: "<strong>Error:</strong> Unknown username."
  const reason =
    answer === undefined
      ? response.statusText || answerText(text)
      : plainText(stringOr(membersOf(answer).message, ''));
  throw new Error(`WordPress API Error: ${reason || 'Unknown error'}`);
}
