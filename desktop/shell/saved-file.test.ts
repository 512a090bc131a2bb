/*
 * Saves a file the way a page does, by requests through the fake `ipcMain`, and looks at what is
 * on disk after each stage. The folder, the window and the handlers are shared by the tests; only
 * the old file and the dialog's answer are renewed before each one. A test must therefore end with
 * no part file left, or the next one's folder listing is wrong.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { admitPage, openBridge } from './bridge';
import { registerSavedFileHandlers } from './saved-file';
import { BrowserWindow } from './testing/electron';

const folder = mkdtempSync(join(tmpdir(), 'veldo-saved-'));
const path = join(folder, 'all.veldb');
/**
 * Hoisted because the `electron` factory runs during the imports, before ordinary constants have a
 * value.
 */
const showSaveDialog = vi.hoisted(() => vi.fn<() => Promise<object>>());
vi.mock('node:fs/promises', { spy: true });
vi.mock('electron', async () => ({
  ...(await import('./testing/electron')),
  dialog: { showSaveDialog },
}));
// `window` is read when the function is called, so it may be declared further down.
vi.mock('../windows/main-window', () => ({ mainWindow: () => window }));

const window = new BrowserWindow();
admitPage(window.webContents as never, 'main', window.webContents.url);
openBridge();
registerSavedFileHandlers();
beforeEach(() => {
  writeFileSync(path, 'old');
  showSaveDialog.mockResolvedValue({ canceled: false, filePath: path });
});
afterAll(() => rmSync(folder, { recursive: true }));

const ask = async (name: string, ...values: unknown[]) =>
  window.webContents.ask(`saved-file:${name}`, ...values) as Promise<{ value: { id: string } }>;

test('the chosen file is replaced once the new one is whole, also if it is locked for a moment', async () => {
  const { value } = await ask('open', 'VELDO.veldb');
  expect(value).toMatchObject({ name: 'all.veldb' });
  await ask('write', value.id, 0, Buffer.from('one two'));
  // Overwrites one byte: "one two" becomes "one 2wo". Closing with size 5 then cuts it to "one 2".
  await ask('write', value.id, 4, Buffer.from('2'));
  expect(readFileSync(path, 'utf8')).toBe('old');
  // Only the first rename fails; the retry after 100 ms reaches the real function, which the spy
  // keeps.
  vi.mocked(rename).mockRejectedValueOnce(Object.assign(new Error('EBUSY'), { code: 'EBUSY' }));
  await ask('close', value.id, 5);
  expect([readdirSync(folder), readFileSync(path, 'utf8')]).toEqual([['all.veldb'], 'one 2']);
});

test.each([
  ['the page gives up', (id: string) => ask('close', id)],
  ['the page dies', () => window.webContents.emit('render-process-gone')],
])('nothing is left, and the old file stays, when %s', async (_how, end) => {
  const { value } = await ask('open', 'VELDO.veldb');
  await ask('write', value.id, 0, Buffer.from('half'));
  // The old file and the part file beside it.
  expect(readdirSync(folder)).toHaveLength(2);
  await end(value.id);
  // Polled, because the event starts the removal without anyone waiting for it.
  await expect.poll(() => readdirSync(folder)).toEqual(['all.veldb']);
  expect(readFileSync(path, 'utf8')).toBe('old');
});

test('without a choice there is no file', async () => {
  showSaveDialog.mockResolvedValue({ canceled: true });
  expect(await ask('open', 'VELDO.veldb')).toEqual({ value: null });
});
