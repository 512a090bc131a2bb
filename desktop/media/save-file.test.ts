/*
 * Saves a finished video over an older one, first with a copy that breaks off halfway and then
 * with a rename that fails once. The dialog is replaced and always chooses the same path, so both
 * attempts aim at the same existing file.
 */
import { copyFile, rename } from 'node:fs/promises';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { saveFileTo } from './save-file';

const folder = mkdtempSync(join(tmpdir(), 'veldo-save-'));
const path = join(folder, 'Guide.mp4');
// Spying keeps the real functions, so single calls can be made to fail while the others still work
// on disk.
vi.mock('node:fs/promises', { spy: true });
vi.mock('electron', async () => ({
  ...(await import('../shell/testing/electron')),
  dialog: { showSaveDialog: async () => ({ canceled: false, filePath: path }) },
}));
vi.mock('../windows/main-window', () => ({ mainWindow: () => undefined }));
vi.mock('./mp4/preview', () => ({ isPreviewFile: () => true }));
afterAll(() => rmSync(folder, { recursive: true }));

test('a video replaces an older one when it is whole; neither a full disk nor a short lock costs one', async () => {
  const source = join(mkdtempSync(join(folder, 'made-')), 'preview.mp4');
  writeFileSync(source, 'new');
  writeFileSync(path, 'old');
  // Leaves part of the content behind before it fails, as a full disk would.
  vi.mocked(copyFile).mockImplementationOnce(async (_source, target) => {
    writeFileSync(target, 'ne');
    throw new Error('ENOSPC: no space left on device');
  });
  // Comparing whole listings also catches temporary files left in the folder.
  const before = readdirSync(folder);
  expect(await saveFileTo(source, 'Guide.mp4')).toMatchObject({ success: false });
  expect([readdirSync(folder), readFileSync(path, 'utf8')]).toEqual([before, 'old']);
  // Only the first rename is refused, so the save can succeed only if it tries again.
  vi.mocked(rename).mockRejectedValueOnce(Object.assign(new Error('EBUSY'), { code: 'EBUSY' }));
  expect(await saveFileTo(source, 'Guide.mp4')).toEqual({ success: true, savedPath: path });
  expect([readdirSync(folder), readFileSync(path, 'utf8')]).toEqual([before, 'new']);
});
