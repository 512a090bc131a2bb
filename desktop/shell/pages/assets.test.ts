/*
 * Asks for assets over the bridge as a page would and compares the answers with the real file in
 * base64.
 */
import { readFileSync } from 'node:fs';
import type { WebContents as RealContents } from 'electron';
import { expect, test, vi } from 'vitest';
import { registerAssetHandlers } from './assets';
import { admitPage, openBridge } from '../bridge';
import { WebContents } from '../testing/electron';

vi.mock('electron', () => import('../testing/electron'));

test('pages can read assets but no files outside the assets folder', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  openBridge();
  registerAssetHandlers();
  const page = new WebContents();
  admitPage(page as unknown as RealContents, 'main', page.url);
  const logo = readFileSync('assets/veldo-logo.svg', 'base64');
  const read = async (path: unknown) => page.ask('read-asset-audio', path);
  expect(await read('veldo-logo.svg')).toEqual({ value: logo });
  // Both kinds of slash split the path and the `..` parts are dropped, so this names the same
  // logo.
  expect(await read('..\\../veldo-logo.svg')).toEqual({ value: logo });
  // In turn: a name not found inside the folder, the folder itself, which cannot be read as a
  // file, and a value that cannot be split.
  for (const path of ['../package.json', '', undefined]) {
    expect(await read(path)).toEqual({ value: null });
  }
  vi.restoreAllMocks();
});
