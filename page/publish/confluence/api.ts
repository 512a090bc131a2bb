/** What publishing asks of Confluence, whichever kind of site it is. */
import type { ConfluenceSettings } from '#model/account/integrations';
import { entriesOf, membersOf, stringOr } from '#model/json';
import { openSecret } from '#page/outside/cloud/sealing';
import { desktop } from '#page/outside/desktop';
import { requiredText, wrongAddressError } from '../answers';

export interface Space {
  /** Only Cloud needs it. */
  readonly id: string;
  readonly key: string;
  readonly name: string;
}

export interface Page {
  readonly id: string;
  readonly title: string;
  /** 0 in the results of a search. */
  readonly version: number;
}

export interface PageContent {
  readonly title: string;
  /** In storage format. */
  readonly body: string;
}

export interface ConfluenceApi {
  readonly isCloud: boolean;
  getSpaces(): Promise<Space[]>;
  /** Finds the page that keeps another one from having this title. */
  findPageByTitle(space: Space, title: string): Promise<Page | undefined>;
  createPage(space: Space, content: PageContent, parentId: string | undefined): Promise<Page>;
  /** Replaces the page's content where it is, and returns its URL. */
  updatePage(page: Page, content: PageContent): Promise<string>;
}

export type Send = (
  url: string,
  options?: { readonly method: 'POST' | 'PUT'; readonly body: object },
) => Promise<unknown>;

/** Sends requests with the user's login. The desktop process allows only those to the site itself. */
export function sender(settings: ConfluenceSettings): Send {
  return async (endpoint, options) => {
    const answer = await desktop.confluenceApiRequest({
      endpoint,
      settings: await unsealed(settings),
      options: options && { method: options.method, body: JSON.stringify(options.body) },
    });
    if (answer === null) throw wrongAddressError('Confluence', settings.url);
    return answer;
  };
}

export async function unsealed(settings: ConfluenceSettings): Promise<ConfluenceSettings> {
  return { ...settings, apiToken: await openSecret(settings.apiToken) };
}

export function resultsOf(answer: unknown): readonly unknown[] {
  return entriesOf(membersOf(answer).results);
}

export function linksOf(answer: unknown): Readonly<Record<string, unknown>> {
  return membersOf(membersOf(answer)['_links']);
}

export function spaceOf(answer: unknown): Space {
  const { id, name } = membersOf(answer);
  return {
    id: String(id),
    key: requiredText(answer, 'key', 'Confluence'),
    name: stringOr(name, ''),
  };
}

export function pageOf(answer: unknown): Page {
  const { title, version } = membersOf(answer);
  return {
    id: requiredText(answer, 'id', 'Confluence'),
    title: stringOr(title, ''),
    version: Number(membersOf(version).number) || 0,
  };
}
