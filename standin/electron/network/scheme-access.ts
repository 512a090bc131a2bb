// Custom schemes are served on a loopback port, which every local process and every web page can reach. Electron
// has no such port, so only the app's own windows may use it: they prove it with a cookie.
import { randomBytes } from 'node:crypto';
import type { IncomingHttpHeaders } from 'node:http';

export const accessCookieName = 'standin-access';
const secret = randomBytes(32).toString('hex');

/** The cookie to set before a window loads a page of a custom scheme. */
export function accessCookie(browserUrl: string) {
  const url = new URL(browserUrl).origin;
  return { url, name: accessCookieName, value: secret, httpOnly: true, sameSite: 'Lax' } as const;
}

export function mayAccessSchemes(headers: IncomingHttpHeaders): boolean {
  const hasCookie = headers.cookie?.split('; ').includes(`${accessCookieName}=${secret}`) ?? false;
  // A page on another port or subdomain of localhost counts as the same site, and so sends the cookie too.
  const isOwn = headers['sec-fetch-site'] === 'same-origin';
  return hasCookie && (isOwn || headers['sec-fetch-dest'] === 'document');
}
