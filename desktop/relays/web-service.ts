import { net } from 'electron';
import type { WebRequest, WebResponse, WebService } from '#bridge/web-service';
import { handle } from '../shell/bridge';
import { googleHosts } from '../shell/settings/google-settings';
import { microsoftHosts } from '../shell/settings/microsoft-settings';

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
    default:
      return [];
  }
}

export function registerWebServiceHandler(): void {
  handle('webServiceRequest', relayRequest);
}

export async function relayRequest(request: WebRequest, signal: AbortSignal): Promise<WebResponse> {
  const { service, method, headers, body } = request;
  const url = URL.parse(request.url);
  const isAllowed =
    url?.protocol.startsWith('http') && allowedOrigins(service).includes(url.origin);
  // The rest of the URL may hold a token.
  if (!url || !isAllowed) throw new Error(`Requests to ${url?.origin} are not allowed.`);
  const response = await net.fetch(url.href, {
    method,
    headers,
    body,
    signal,
    // Electron would add the cookies that a sign-in window left in the session.
    credentials: 'omit',
    // A redirect could lead to any host.
    redirect: 'error',
    cache: 'no-store',
  });
  return {
    status: response.status,
    statusText: response.statusText,
    headers: Object.fromEntries(response.headers),
    body: new Uint8Array(await response.arrayBuffer()),
  };
}
