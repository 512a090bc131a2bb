/** Publishes a guide as a page. The desktop process sends the requests, and tells Cloud from Server. */
import type { ConfluenceSettings } from '#model/account/integrations';
import { messageOf } from '#model/errors';
import type { Size } from '#model/geometry';
import { pictureSize } from '#page/drawing/pictures';
import { desktop } from '#page/outside/desktop';
import { currentTranslation } from '#page/ui/text/translation';
import { wrongAddressError } from '../answers';
import { bytesOf, publishedFrames } from '../frames';
import { inlinePictures } from '../inline-pictures';
import type { PublishSource, ReportProgress } from '../publication';
import {
  type ConfluenceApi,
  type Page,
  pageOf,
  resultsOf,
  sender,
  type Space,
  unsealed,
} from './api';
import { cloudApi } from './cloud-api';
import type { AttachedPicture } from './pictures';
import { parseDescription } from './rich-text';
import { serverApi } from './server-api';
import { pageBody, publishedDescriptions } from './storage-format';

export type { Page, Space };

/**
 * Matched against the error's text, in either of two wordings. With any other wording createPage
 * throws, and the user is not asked about overwriting.
 */
const DUPLICATE_TITLE =
  /A page with this title already exists|A page already exists with the same TITLE/;
/**
 * Applies before the titles are filtered, so fewer pages may come back although more would match.
 */
const MAX_RESULTS = 200;
/**
 * Ignores case and accents, so "guia" equals "Guía".
 */
const titleOrder = new Intl.Collator(undefined, { usage: 'search', sensitivity: 'base' });

export async function getSpaces(settings: ConfluenceSettings): Promise<Space[]> {
  return (await connect(settings)).getSpaces();
}

/** Finds pages by the beginning of their title. */
export async function searchPages(
  spaceKey: string,
  text: string,
  settings: ConfluenceSettings,
): Promise<Page[]> {
  // Searches through apiBase for Cloud too, which is why this does without connect.
  const { apiBase } = await desktop.findConfluenceSite(settings.url);
  const cql = `space=${quoted(spaceKey)} AND type=page AND title~${quoted(`${text}*`)}`;
  const url = `${apiBase}/content/search?limit=${MAX_RESULTS}&cql=${encodeURIComponent(cql)}`;
  const beginning = text.trim();
  // Confluence looks for words anywhere in the title.
  return resultsOf(await sender(settings)(url))
    .map(pageOf)
    .filter(({ title }) => titleOrder.compare(title.slice(0, beginning.length), beginning) === 0);
}

export async function findPageByTitle(
  space: Space,
  title: string,
  settings: ConfluenceSettings,
): Promise<Page | undefined> {
  return (await connect(settings)).findPageByTitle(space, title);
}

/** Creates a page for attachments to go to. Returns undefined if the space has a page of that title. */
export async function createPage(
  space: Space,
  title: string,
  parentId: string | undefined,
  settings: ConfluenceSettings,
): Promise<Page | undefined> {
  const api = await connect(settings);
  try {
    // The page has to exist before pictures can be attached to it. If a later step fails, it stays
    // with this text, and the next attempt finds its title taken.
    return await api.createPage(space, { title, body: '<p>Provisional content…</p>' }, parentId);
  } catch (error) {
    if (DUPLICATE_TITLE.test(messageOf(error))) return undefined;
    throw error;
  }
}

/** Attaches the pictures, replaces the page's content and returns its URL. The first failure ends it. */
export async function publishContentToPage(
  page: Page,
  source: PublishSource,
  settings: ConfluenceSettings,
  report: ReportProgress,
): Promise<string> {
  const { t } = currentTranslation();
  // Collected before the first upload, so that the total in the progress text is known.
  const pictures = await picturesOf(source);
  // Numbers and strings are distinct keys in a Map, so frame indexes and data URLs cannot collide.
  const attachments = new Map<number | string, AttachedPicture>();
  // One upload at a time, so the progress text counts up in order. The body comes last, because it
  // needs the file names and sizes gathered here.
  for (const [position, { key, picture, name }] of pictures.entries()) {
    report(t('confluence.publish.statusUploading', position + 1, pictures.length));
    const { response, fileName } = await desktop.confluenceUploadAttachment({
      pageId: page.id,
      frameData: { bytes: await bytesOf(picture), type: picture.type },
      fileNameBase: name,
      settings: await unsealed(settings),
    });
    if (response === null) throw wrongAddressError('Confluence', settings.url);
    attachments.set(key, { fileName, size: await sizeOf(picture) });
  }

  report(t('confluence.publish.statusUpdatingPage'));
  // Needed before the body is built, since Cloud and Server take different markup for pictures.
  const api = await connect(settings);
  const body = pageBody(source, { isCloud: api.isCloud, attachments });
  // The version in the page must still be the site's current one, as the update sends the number
  // after it.
  return api.updatePage(page, { title: source.guide.title, body });
}

interface PublishedPicture {
  /** A frame's index, or the data URL of a picture inside a description. */
  readonly key: number | string;
  readonly picture: Blob;
  /** The same at the next publication, whose pictures then replace these. */
  readonly name: string;
}

async function picturesOf(source: PublishSource): Promise<PublishedPicture[]> {
  const name = `guide_${source.guide.id}`;
  // Parsed in the same way as for the page's body, so that the source of a picture found here is
  // the key by which it is looked up there.
  const descriptions = publishedDescriptions(source).map(parseDescription);
  // Names count positions within each group, such as guide_7_step_1 and guide_7_text_1 for a guide
  // with the id 7. Adding a picture in front shifts the names after it.
  return [
    ...publishedFrames(source.guide).map(([key, picture], position) => ({
      key,
      picture,
      name: `${name}_step_${position + 1}`,
    })),
    ...Array.from(await inlinePictures(...descriptions), ([key, picture], position) => ({
      key,
      picture,
      name: `${name}_text_${position + 1}`,
    })),
  ];
}

/**
 * A picture that cannot be measured is still attached, but the page then gets no original size for
 * it.
 */
async function sizeOf(picture: Blob): Promise<Size | undefined> {
  try {
    return await pictureSize(picture);
  } catch (error) {
    console.warn('A picture cannot be measured:', error);
    return undefined;
  }
}

/**
 * Asks for the site on each call, and a cloudApiBase in the answer decides for Cloud.
 */
async function connect(settings: ConfluenceSettings): Promise<ConfluenceApi> {
  const { apiBase, cloudApiBase } = await desktop.findConfluenceSite(settings.url);
  const send = sender(settings);
  return cloudApiBase ? cloudApi(cloudApiBase, send) : serverApi(apiBase, send);
}

function quoted(value: string): string {
  // Puts a backslash before each quote and backslash, so a"b becomes "a\"b". Otherwise a quote in
  // the text would end the string and the rest would be read as part of the query.
  return `"${value.replaceAll(/["\\]/g, String.raw`\$&`)}"`;
}
