/*
 * Calls the protocol handler directly, through the fake Electron, with requests for an exposed
 * temporary file, for an asset and for paths that must stay out of reach. The URL helpers are
 * checked on their own.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { assetUrl } from './assets';
import { exposeFile, isOwnPage, servePages } from './page-scheme';
import { protocol } from '../testing/electron';

vi.mock('electron', () => import('../testing/electron'));

const folder = mkdtempSync(join(tmpdir(), 'veldo-scheme-'));
/**
 * The name needs encoding: a bare `#` would cut the rest off as a fragment.
 */
const file = join(folder, 'my film #1.mp4');

beforeAll(() => {
  writeFileSync(file, '0123456789');
  servePages(() => ({}));
});
afterAll(() => rmSync(folder, { recursive: true }));

async function get(address: string, range?: string) {
  const request = new Request(`app://main${address}`, { headers: range ? { range } : {} });
  const response = await protocol.serve?.(request);
  return response && { response, status: response.status, text: await response.text() };
}

// Both ends are inclusive, so 2-4 gives three of the ten bytes. An end of 99 is cut to 9, and `-3`
// starts at 10 - 3 = 7. A start of 10 lies outside, as does `-0`, which also starts there. A
// reversed or multiple range is ignored and the whole file is sent.
test.each([
  [undefined, 200, '0123456789', null],
  ['bytes=0-', 206, '0123456789', 'bytes 0-9/10'],
  ['bytes=2-4', 206, '234', 'bytes 2-4/10'],
  ['bytes=7-99', 206, '789', 'bytes 7-9/10'],
  ['bytes=-3', 206, '789', 'bytes 7-9/10'],
  ['bytes=10-', 416, '', 'bytes */10'],
  ['bytes=-0', 416, '', 'bytes */10'],
  ['bytes=4-2', 200, '0123456789', null],
  ['bytes=0-1,4-5', 200, '0123456789', null],
])('an exposed file is served for range %s', async (range, status, text, contentRange) => {
  const got = await get(exposeFile(file), range);
  expect(got).toMatchObject({ status, text });
  expect(got?.response.headers.get('content-range')).toBe(contentRange);
  expect(got?.response.headers.get('content-type')).toBe(status === 416 ? null : 'video/mp4');
});

test('no other file on disk is reachable', async () => {
  expect(await get('/assets/veldo-logo.svg')).toMatchObject({ status: 200 });
  // Encoded slashes survive URL parsing and are decoded only in the handler, which then drops the
  // `..` parts. The last path ends in a broken escape and cannot be decoded.
  for (const address of [
    '/assets/..%2Fpackage.json',
    '/assets/..%5C..%5Cpackage.json',
    '/..%2F..%2Fpackage.json',
    `/given/x/${encodeURIComponent(file)}`,
    `/given/${encodeURIComponent(file)}`,
    encodeURI(file),
    '/%E0%A4%A',
  ]) {
    expect([address, (await get(address))?.status]).toEqual([address, 404]);
  }
});

test('asset URLs are encoded and cannot leave the assets folder', () => {
  expect(assetUrl('tutorial-es\\step 1.wav')).toBe('/assets/tutorial-es/step%201.wav');
  expect(assetUrl('../../a#b?.png')).toBe('/assets/a%23b%3F.png');
  expect(assetUrl('')).toBe('/assets');
});

test('only the app origin counts as an own page', () => {
  expect(['app://main', 'app://main/', 'app://main/index.html?view=x'].map(isOwnPage)).toEqual([
    true,
    true,
    true,
  ]);
  // The slash that ends the origin is what rejects a longer host such as `main.evil`.
  expect(['app://main.evil/', 'https://main/', '', 'null'].some(isOwnPage)).toBe(false);
});
