/*
 * Runs the relay against two local Google services, of which only the first is named in the
 * settings, and checks which addresses it refuses and what it says of a redirect.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { startGoogle } from '../../standin/google/service';
import { readBuildSettings } from '../shell/settings/build-settings';
import { relayRequest } from './web-service';

vi.mock('electron', async () => ({
  ...(await import('../shell/testing/electron')),
  ...(await import('#standin/electron/network/net')),
}));

test('the relay reaches the configured hosts only, and names the target of a redirect without following it', async () => {
  const [google, other] = await Promise.all([startGoogle(), startGoogle()]);
  onTestFinished(google.close);
  onTestFinished(other.close);
  readBuildSettings(google.env.VELDO_SETTINGS);
  const { signal } = new AbortController();
  const get = (url: string) =>
    relayRequest({ service: { name: 'google' }, url, method: 'GET', headers: {} }, signal);

  expect(await get(`${google.origin}/drive/v3/files`)).toMatchObject({ status: 401 });
  // What stands before the @ is user info, so this URL starts like the allowed origin but leads to
  // the other host. A check by prefix would let it through.
  const disguised = `${google.origin}@${new URL(other.origin).host}/`;
  for (const url of [other.origin, disguised, `blob:${google.origin}/a`, 'file:///etc/passwd', ''])
    await expect(get(url)).rejects.toThrow('not allowed');
  // The query holds a token that must not reach the error: the text expected below goes straight
  // from /new to a full stop.
  const moved = { status: 302, headers: { Location: `${other.origin}/new?token=1` } };
  google.fail(/moved/, moved);
  google.fail(/moved/, moved);
  await expect(get(`${google.origin}/moved`)).rejects.toThrow(
    `${google.origin} redirects to ${other.origin}/new. `,
  );
  // Neither the refused URLs nor the redirect may have caused a request to the second server.
  expect(other.requests).toEqual([]);
});
