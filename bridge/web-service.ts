/** Requests that the desktop process makes for a page: web services may refuse the pages' own origin. */

/** Decides which origins a request may go to. */
export type WebService =
  { readonly name: 'google' | 'graph' } | { readonly name: 'wordpress'; readonly siteUrl: string };

export interface WebRequest {
  readonly service: WebService;
  readonly url: string;
  readonly method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  readonly headers: Readonly<Record<string, string>>;
  readonly body?: string | Uint8Array<ArrayBuffer>;
}

/** The answer, whatever its status. Header names are in lower case. */
export interface WebResponse {
  readonly status: number;
  readonly statusText: string;
  readonly headers: Readonly<Record<string, string>>;
  readonly body: Uint8Array<ArrayBuffer>;
}
