import type { WebRequest, WebService } from '#bridge/web-service';
import { desktop } from './desktop';

export type { WebService };

export interface RequestOptions extends Partial<Pick<WebRequest, 'method' | 'headers' | 'body'>> {
  readonly signal?: AbortSignal;
}

/** `Response` refuses a body, even an empty one, with these. */
const statusesWithoutBody = new Set([204, 205, 304]);

/**
 * Like `fetch`, but sent by the desktop process, without cookies. Rejects if the URL is not one of the
 * service's, if the answer is a redirect, or if the network fails.
 */
export async function fetchFromService(
  service: WebService,
  url: string,
  { method = 'GET', headers = {}, body, signal }: RequestOptions = {},
): Promise<Response> {
  const answer = await desktop.webServiceRequest({ service, url, method, headers, body }, signal);
  return new Response(statusesWithoutBody.has(answer.status) ? null : answer.body, {
    status: answer.status,
    statusText: answer.statusText,
    headers: answer.headers,
  });
}
