import { net } from 'electron';

const PROBE_MS = 5000;

/** The answer was a redirect, which was not followed. */
export class RedirectError extends Error {}

/**
 * Like `net.fetch`, for requests that carry a login. No redirect is followed, since it could take the login to
 * another host; the error names its target, so that the user can correct the address in the settings.
 */
export async function fetchWithLogin(url: string, init: RequestInit): Promise<Response> {
  try {
    return await net.fetch(url, {
      ...init,
      // Electron would add the cookies that a sign-in window left in the session.
      credentials: 'omit',
      redirect: 'error',
      cache: 'no-store',
    });
  } catch (cause) {
    init.signal?.throwIfAborted();
    const target = URL.parse((await redirectOf(url)) ?? '');
    if (!target) throw cause;
    throw new RedirectError(
      `${new URL(url).origin} redirects to ${target.origin}${target.pathname}. Please correct the address in the settings.`,
      { cause },
    );
  }
}

/** Asks again, without the login: the refused request does not tell where it would have gone. */
async function redirectOf(url: string): Promise<string | undefined> {
  const request = net.request({ url, redirect: 'manual', credentials: 'omit' });
  try {
    return await new Promise((resolve) => {
      const giveUp = () => resolve(undefined);
      request.on('redirect', (_status, _method, target) => resolve(target));
      request.on('response', giveUp);
      request.on('error', giveUp);
      setTimeout(giveUp, PROBE_MS).unref();
      request.end();
    });
  } finally {
    request.abort();
  }
}
