export type SchemeHandler = (request: Request) => Response | Promise<Response>;

/** The program's own schemes, such as `app:`. Chromium refuses their addresses, so it gets others for them. */
export const schemes = new Map<string, SchemeHandler>();

/** app://main/x becomes http://main.app.localhost/x: an origin that stays the same and counts as secure. */
export function toBrowserUrl(url: string): string {
  const [, scheme = '', host, rest] = /^([a-z][a-z0-9+.-]*):\/\/([^/?#]*)(.*)$/.exec(url) ?? [];
  return schemes.has(scheme) ? `http://${host}.${scheme}.localhost${rest || '/'}` : url;
}

export function toProgramUrl(url: string): string {
  const [, host, scheme = '', rest] =
    /^http:\/\/([^/?#]+)\.([a-z][a-z0-9+-]*)\.localhost(.*)$/.exec(url) ?? [];
  return schemes.has(scheme) ? `${scheme}://${host}${rest || '/'}` : url;
}
