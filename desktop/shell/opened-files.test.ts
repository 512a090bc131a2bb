/*
 * Opens a huge guide file as the operating system would and has a fake page read it over the
 * bridge, to check that reading stops early.
 */
import { mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import type { WebContents as RealContents } from 'electron';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { maxOpenedFileLength } from '#model/guide/opened-file';
import { admitPage, openBridge } from './bridge';
import { openGuideFile, registerOpenedFileHandlers } from './opened-files';
import { WebContents } from './testing/electron';

vi.mock('electron', () => import('./testing/electron'));

test('the page gets only the beginning of a huge file, which is long enough to refuse it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'veldo-opened-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const path = join(folder, 'huge.veld');
  writeFileSync(path, '');
  // Extends the empty file to 1 GiB without writing the data; it reads back as zero bytes.
  truncateSync(path, 2 ** 30);

  openBridge();
  registerOpenedFileHandlers();
  // This also puts the path on the list of readable files; without it the page would get null.
  openGuideFile(path);
  const page = new WebContents();
  admitPage(page as unknown as RealContents, 'main', page.url);
  const { value } = (await page.ask('read-file-content', path)) as { value: string | null };
  expect(value?.length).toBeGreaterThan(maxOpenedFileLength);
});
