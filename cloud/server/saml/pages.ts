/*
 * Serves the two ends of a single sign-on in the browser: one handler sends the window to the
 * provider, the other takes the form that the provider posts back. Both leave the protocol to the
 * shared `SignIns`, which must still hold the request from the start when the callback arrives.
 * Failures of either step end in the same small page, whose title carries the outcome behind a
 * prefix.
 */
import type { ServerResponse } from 'node:http';
import { ERROR_PREFIX, type ServiceProvider, SUCCESS_PREFIX } from '#model/account/single-sign-on';
import { messageOf } from '#model/errors';
import { escapeMarkup } from '#model/markup';
import type { Incoming } from '../http';
import type { SignIns } from './sign-ins';

/** Redirects the sign-in window to the identity provider. */
export async function startPage(
  signIns: SignIns,
  serviceProvider: ServiceProvider,
  { url, response }: Incoming,
): Promise<void> {
  try {
    const target = await signIns.start(url.searchParams.get('providerId') ?? '', serviceProvider);
    response.writeHead(302, { Location: target, 'Cache-Control': 'no-store' }).end();
  } catch (error) {
    sendFailure(response, error);
  }
}

/** Receives the provider's response and reports the outcome in the page's title. */
export async function callbackPage(signIns: SignIns, { body, response }: Incoming): Promise<void> {
  // A missing field becomes an empty string, so `finish` rejects it like an unknown sign-in.
  const form = new URLSearchParams(body);
  try {
    const token = await signIns.finish(
      form.get('RelayState') ?? '',
      form.get('SAMLResponse') ?? '',
    );
    sendPage(response, 200, SUCCESS_PREFIX + token, '');
  } catch (error) {
    sendFailure(response, error);
  }
}

function sendFailure(response: ServerResponse, error: unknown): void {
  const message = messageOf(error);
  // The prefixed title is for the program to read, the plain message for the person.
  sendPage(response, 403, ERROR_PREFIX + message, message);
}

function sendPage(response: ServerResponse, status: number, title: string, text: string): void {
  response.writeHead(status, {
    'Content-Type': 'text/html; charset=utf-8',
    'Content-Security-Policy': "default-src 'none'; frame-ancestors 'none'",
    'Cache-Control': 'no-store',
  });
  // Escaping keeps markup characters in a message from ending the title early or adding elements.
  response.end(`<!doctype html><title>${escapeMarkup(title)}</title><p>${escapeMarkup(text)}</p>`);
}
