import { EventEmitter } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { admitPage, openBridge } from './bridge';
import { registerDownloadHandlers } from './downloads';
import { BrowserWindow, Preventable, dialog, session, shell } from './testing/electron';

vi.mock('electron', () => import('./testing/electron'));
vi.mock('node:fs/promises', { spy: true });
const showMessageBox = vi.spyOn(dialog, 'showMessageBox');

const window = new BrowserWindow();
const page = window.webContents;
admitPage(page as never, 'main', page.url);
openBridge();
registerDownloadHandlers();

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'veldo-downloads-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'guide.pdf'), 'old');
  page.sent.length = 0;
  shell.opened.length = 0;
  showMessageBox.mockClear();
  page.tell('set-default-export-directory', folder);
  page.tell('set-auto-open-download', true);
});

/** Starts the download of a document, and writes what has arrived of it. */
function startDownload() {
  const item = Object.assign(new EventEmitter(), {
    savePath: '',
    getFilename: () => 'guide.pdf',
    getURL: () => 'blob:1',
    getSavePath: () => item.savePath,
    setSavePath(path: string) {
      item.savePath = path;
    },
  });
  session.defaultSession.emit('will-download', new Preventable(), item, page);
  writeFileSync(item.savePath, 'new');
  return item;
}

const locked = () => Object.assign(new Error('EPERM: rename'), { code: 'EPERM' });
const left = () =>
  readdirSync(folder).map((name) => [name, readFileSync(join(folder, name), 'utf8')]);

test('a document that is exported again replaces the older one, which may be locked for a moment', async () => {
  const path = join(folder, 'guide.pdf');
  vi.mocked(rename).mockRejectedValueOnce(locked());
  const item = startDownload();
  item.emit('done', {}, 'completed');
  // As Electron does after the event.
  item.getURL = item.getSavePath = () => {
    throw new Error('The item is gone.');
  };
  await expect.poll(() => page.sent).toHaveLength(1);
  expect(left()).toEqual([['guide.pdf', 'new']]);
  const end = { address: 'blob:1', fileName: 'guide.pdf', state: 'completed', path };
  expect(page.sent).toEqual([['download-ended', end]]);
  expect(shell.opened).toEqual([path]);
});

test.each(['interrupted', 'cancelled'])(
  'the older document stays if the new one is %s',
  async (state) => {
    startDownload().emit('done', {}, state);
    await expect.poll(() => page.sent).toHaveLength(1);
    await expect.poll(left).toEqual([['guide.pdf', 'old']]);
    expect(page.sent).toMatchObject([['download-ended', { state, path: undefined }]]);
    expect(shell.opened).toEqual([]);
  },
);

test('a document that cannot take its place counts as interrupted', async () => {
  const item = startDownload();
  rmSync(item.savePath);
  item.emit('done', {}, 'completed');
  await expect.poll(() => page.sent).toMatchObject([['download-ended', { state: 'interrupted' }]]);
  expect(left()).toEqual([['guide.pdf', 'old']]);
});

test('if the older document stays locked, it is kept, and the user is told the likely reason', async () => {
  vi.mocked(rename).mockRejectedValue(locked());
  onTestFinished(() => void vi.mocked(rename).mockReset());
  startDownload().emit('done', {}, 'completed');
  await expect.poll(() => page.sent).toMatchObject([['download-ended', { state: 'interrupted' }]]);
  await expect.poll(left).toEqual([['guide.pdf', 'old']]);
  const detail = expect.stringContaining('may be open in another program');
  expect(showMessageBox.mock.lastCall).toContainEqual(expect.objectContaining({ detail }));
});
