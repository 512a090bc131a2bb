export type SchemeHandler = (request: Request) => Response | Promise<Response>;

/** The app's custom schemes, such as `app:`. Chromium rejects their URLs, so they are mapped to HTTP. */
export const schemes = new Map<string, SchemeHandler>();

/** app://main/x becomes http://main.app.localhost/x: a stable origin that counts as secure. */
export function toBrowserUrl(url: string): string {
  const [, scheme = '', host, rest] = /^([a-z][a-z0-9+.-]*):\/\/([^/?#]*)(.*)$/.exec(url) ?? [];
  return schemes.has(scheme) ? `http://${host}.${scheme}.localhost${rest || '/'}` : url;
}

export function toProgramUrl(url: string): string {
  const [, host, scheme = '', rest] =
    /^http:\/\/([^/?#]+)\.([a-z][a-z0-9+-]*)\.localhost(.*)$/.exec(url) ?? [];
  return schemes.has(scheme) ? `${scheme}://${host}${rest || '/'}` : url;
}
