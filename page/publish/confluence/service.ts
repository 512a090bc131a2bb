/** Confluence's content API. The desktop process sends the requests. */
import type { ConfluenceSettings } from '#model/account/integrations';
import { messageOf } from '#model/errors';
import { entriesOf, membersOf, stringOr } from '#model/json';
import { confluencePageUrl, ensureApiBase } from '#model/publish/confluence-urls';
import { openSecret } from '#page/outside/cloud/sealing';
import { confluenceCloudDomain } from '#page/outside/configuration';
import { desktop } from '#page/outside/desktop';
import { currentTranslation } from '#page/ui/text/translation';
import { requiredText, wrongAddressError } from '../answers';
import { bytesOf, publishedFrames } from '../frames';
import type { PublishSource, ReportProgress } from '../publication';
import { pageBody } from './storage-format';

const DUPLICATE_TITLE =
  /A page with this title already exists|A page already exists with the same TITLE/;

export interface Space {
  readonly key: string;
  readonly name: string;
}

export interface Page {
  readonly id: string;
  readonly title: string;
  /** 0 in the results of `searchPages`. */
  readonly version: number;
}

export async function getSpaces(settings: ConfluenceSettings): Promise<Space[]> {
  return resultsOf(await request('/space?limit=200', settings)).map((space) => ({
    key: requiredText(space, 'key', 'Confluence'),
    name: stringOr(membersOf(space).name, ''),
  }));
}

/** Finds pages by the beginning of their title. */
export function searchPages(
  spaceKey: string,
  text: string,
  settings: ConfluenceSettings,
): Promise<Page[]> {
  return findPages(searchPath(spaceKey, `title~${quoted(`${text}*`)}`), settings);
}

export async function findPageByTitle(
  spaceKey: string,
  title: string,
  settings: ConfluenceSettings,
): Promise<Page | undefined> {
  const [page] = await findPages(
    `${searchPath(spaceKey, `title=${quoted(title)}`)}&expand=version`,
    settings,
  );
  return page;
}

/** Creates a page for attachments to go to. Returns undefined if the space has a page of that title. */
export async function createPage(
  spaceKey: string,
  title: string,
  parentId: string | undefined,
  settings: ConfluenceSettings,
): Promise<Page | undefined> {
  const body = {
    type: 'page',
    title,
    space: { key: spaceKey },
    body: storage('<p>Provisional content…</p>'),
    ...(parentId && { ancestors: [{ id: parentId }] }),
  };
  try {
    return pageOf(
      await request('/content', settings, { method: 'POST', body: JSON.stringify(body) }),
    );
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
  const { guide } = source;
  const frames = publishedFrames(guide);
  const imageFileNames = new Map<number, string>();
  for (const [position, [frameIndex, picture]] of frames.entries()) {
    report(t('confluence.publish.statusUploading', position + 1, frames.length));
    const { response, fileName } = await desktop.confluenceUploadAttachment({
      pageId: page.id,
      frameData: { bytes: await bytesOf(picture), type: picture.type },
      fileNameBase: `guide_${guide.id}_step_${position + 1}`,
      settings: await unsealed(settings),
    });
    if (response === null) throw wrongAddressError('Confluence', settings.url);
    imageFileNames.set(frameIndex, fileName);
  }

  report(t('confluence.publish.statusUpdatingPage'));
  const body = JSON.stringify({
    version: { number: page.version + 1 },
    title: guide.title,
    type: 'page',
    body: storage(pageBody(source, imageFileNames)),
  });
  const updated = await request(`/content/${encodeURIComponent(page.id)}`, settings, {
    method: 'PUT',
    body,
  });
  return confluencePageUrl(
    apiBaseOf(settings),
    requiredText(membersOf(updated)['_links'], 'webui', 'Confluence'),
  );
}

function storage(value: string) {
  return { storage: { value, representation: 'storage' } };
}

function searchPath(spaceKey: string, titleClause: string): string {
  const cql = `space=${quoted(spaceKey)} AND type=page AND ${titleClause}`;
  return `/content/search?cql=${encodeURIComponent(cql)}`;
}

function quoted(value: string): string {
  return `"${value.replaceAll(/["\\]/g, String.raw`\$&`)}"`;
}

async function findPages(path: string, settings: ConfluenceSettings): Promise<Page[]> {
  return resultsOf(await request(path, settings)).map(pageOf);
}

function resultsOf(answer: unknown): readonly unknown[] {
  return entriesOf(membersOf(answer).results);
}

function pageOf(answer: unknown): Page {
  const { title, version } = membersOf(answer);
  return {
    id: requiredText(answer, 'id', 'Confluence'),
    title: stringOr(title, ''),
    version: Number(membersOf(version).number) || 0,
  };
}

function apiBaseOf({ url }: ConfluenceSettings): string {
  return ensureApiBase(url, confluenceCloudDomain());
}

async function unsealed(settings: ConfluenceSettings): Promise<ConfluenceSettings> {
  return { ...settings, apiToken: await openSecret(settings.apiToken) };
}

async function request(
  path: string,
  settings: ConfluenceSettings,
  options?: { readonly method: 'POST' | 'PUT'; readonly body: string },
): Promise<unknown> {
  const answer = await desktop.confluenceApiRequest({
    endpoint: apiBaseOf(settings) + path,
    settings: await unsealed(settings),
    options,
  });
  if (answer === null) throw wrongAddressError('Confluence', settings.url);
  return answer;
}
