/** The part of WordPress's REST API that publishing uses. */
import { stringOr } from '#model/json';
import { escapeMarkup } from '#model/markup';
import { ApiError, json, type Received } from '../google/http';
import { checkBasicLogin, jsonBody, serve } from './serve';

/** What most file systems take, in bytes. */
const MAX_FILE_NAME = 255;
/**
 * The `ñ` makes the header depend on the client's encoding: as UTF-8 it is two bytes, as Latin-1
 * one.
 */
const login = { username: 'editor', appPassword: 'wp-secret-ñ' };

export async function startWordPress() {
  const categories = [{ id: 1, name: 'Uncategorized' }];
  const media: string[] = [];
  const posts: Readonly<Record<string, unknown>>[] = [];

  function route(request: Received) {
    // Comes before the path is looked at, so even an unknown path gets 401 without the login.
    checkBasicLogin(request, login.username, login.appPassword);
    const { method, url, headers, body } = request;
    // Uses the path without its query, so parameters such as a page size have no effect.
    switch (`${method} ${url.pathname}`) {
      case 'GET /wp-json/wp/v2/categories':
        return json(categories);
      case 'POST /wp-json/wp/v2/categories': {
        // Names are stored, compared and returned in escaped form, so a client has to unescape
        // them, or escape its own, to recognise a category with special characters.
        const name = escapeMarkup(stringOr(jsonBody(request).name, ''));
        if (categories.some((other) => other.name === name))
          throw new ApiError(400, 'A term with the name provided already exists with this parent.');
        categories.push({ id: categories.length + 1, name });
        return json(categories.at(-1), 201);
      }
      case 'POST /wp-json/wp/v2/media': {
        // The whole header has to match, with a quoted name that contains no quote or semicolon.
        // An empty body gets the same refusal.
        const name = /^attachment; filename="([^";]+)"$/.exec(
          headers['content-disposition'] ?? '',
        )?.[1];
        if (!name || body.length === 0)
          throw new ApiError(400, 'Invalid Content-Disposition supplied.');
        // Node decodes header values as Latin-1, one character per byte, so this length counts
        // bytes: a raw UTF-8 `ñ` counts as two.
        if (name.length > MAX_FILE_NAME) throw new ApiError(500, 'Could not open file handle.');
        media.push(name);
        return json({ source_url: `${url.origin}/uploads/${name}` }, 201);
      }
      case 'POST /wp-json/wp/v2/posts':
        posts.push(jsonBody(request));
        // Read after the push, so the first post gets `?p=1`.
        return json({ link: `${url.origin}/?p=${posts.length}` }, 201);
      default:
        return undefined;
    }
  }
  const server = await serve(route, (message) => ({ message }));
  return { ...server, settings: { url: `${server.origin}/`, ...login }, media, posts };
}
