/*
 * Checks that the manifest is not requested without a URL, and that no kind of failure reveals the
 * URL's token in the result, the error or the log.
 */
import { inspect } from 'node:util';
import { beforeEach, expect, test, vi } from 'vitest';
import { fetchVersionManifest } from './version-manifest';

/**
 * Created with `vi.hoisted` because the mock factory below is moved above ordinary declarations.
 */
const fetch = vi.hoisted(() => vi.fn());
vi.mock('electron', async () => ({
  ...(await import('../shell/testing/electron')),
  net: { fetch },
}));

const url = 'https://example.org/version.json?token=secret';
const logged = vi.spyOn(console, 'log').mockImplementation(() => undefined);
beforeEach(() => {
  fetch.mockReset();
  logged.mockClear();
});

test('without a URL nothing is requested', async () => {
  expect(await fetchVersionManifest()).toBeNull();
  expect(fetch).not.toHaveBeenCalled();
});

test.each([
  ['Status: 404', async () => new Response(url, { status: 404 })],
  ['unknown format', async () => Response.json({ url })],
  ['SyntaxError', async () => new Response('secret')],
  ['net::ERR_FAILED', () => Promise.reject(new Error(`net::ERR_FAILED at ${url}`))],
])('a failure is reported as "%s", without the token', async (reason, respond) => {
  fetch.mockImplementation(respond);
  const outcome = await fetchVersionManifest(url).catch((error: unknown) => error);
  // A failure may return null or throw, so the outcome and the log are searched together;
  // `inspect` also prints an error's stack and cause.
  const reported = inspect([outcome, logged.mock.calls]);
  expect(reported).toContain(reason);
  expect(reported).not.toContain('secret');
});
