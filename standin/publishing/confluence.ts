/** A Confluence site of either kind. Each refuses what the real one refuses, the other kind's requests included. */
import { CLOUD_API, cloudRoute } from './confluence-cloud';
import { addPage, confluenceLogin, type Page } from './confluence-pages';
import { serverRoute } from './confluence-server';
import { serve } from './serve';

/**
 * Each call has its own page list, and the result exposes that same array, so a caller sees pages
 * as requests add or change them.
 */
export async function startConfluence(kind: 'server' | 'cloud' = 'server') {
  const pages: Page[] = [];
  addPage(pages, { title: 'Handbook', space: 'DOC', body: '' });
  // An archived page whose title shares a word with the first one, so a search for "handbook" has
  // something to leave out.
  addPage(pages, { title: 'The old handbook', space: 'DOC', body: '', isArchived: true });
  const route = kind === 'cloud' ? cloudRoute : serverRoute;
  const server = await serve((request) => route(pages, request), errorBody);
  return { ...server, settings: { url: `${server.origin}/wiki`, ...confluenceLogin }, pages };
}

function errorBody(message: string, status: number, url: string): object {
  // The URL picks the format, not the kind of site, so errors from the cloud's old API have the
  // second shape, as the server's do.
  if (url.startsWith(CLOUD_API))
    return { errors: [{ status, code: 'ERROR', title: message, detail: null }] };
  const data = { authorized: false, valid: true, errors: [], successful: false };
  return { statusCode: status, data, message };
}
