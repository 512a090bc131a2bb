/*
 * Performs web requests for the app's pages, limited to the origins that belong to the service
 * named in the request. The origins are worked out for each request and the target is checked
 * against them before fetchWithLogin sends anything. The answer is returned with its whole body in
 * memory.
 */
import type { WebRequest, WebResponse, WebService } from '#bridge/web-service';
import { handle } from '../shell/bridge';
import { googleHosts } from '../shell/settings/google-settings';
import { microsoftHosts } from '../shell/settings/microsoft-settings';
import { fetchWithLogin } from './fetch-with-login';

function allowedOrigins(service: WebService): readonly string[] {
  switch (service.name) {
    case 'google': {
      const { api, people, tokens } = googleHosts();
      return [api, people, tokens];
    }
    case 'graph':
      return [microsoftHosts().graph];
    case 'wordpress':
      return [new URL(service.siteUrl).origin];
    // A name that is not known here gets no origins, so its requests are refused.
    default:
      return [];
  }
}

export function registerWebServiceHandler(): void {
  handle('webServiceRequest', relayRequest);
}

export async function relayRequest(request: WebRequest, signal: AbortSignal): Promise<WebResponse> {
  const { service, method, headers, body } = request;
  // Gives null for text that is no URL, such as '', which is then refused. A blob: URL reports the
  // origin of the address inside it, so the protocol has to be tested as well as the origin.
  const url = URL.parse(request.url);
  const isAllowed =
    url?.protocol.startsWith('http') && allowedOrigins(service).includes(url.origin);
  // The rest of the URL may hold a token.
  if (!url || !isAllowed) throw new Error(`Requests to ${url?.origin} are not allowed.`);
  const response = await fetchWithLogin(url.href, { method, headers, body, signal });
  return {
    status: response.status,
    statusText: response.statusText,
    headers: Object.fromEntries(response.headers),
    body: new Uint8Array(await response.arrayBuffer()),
  };
}
