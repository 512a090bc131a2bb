import { EventEmitter } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { admitPage, openBridge } from './bridge';
import { registerDownloadHandlers } from './downloads';
import { BrowserWindow, Preventable, session, shell } from './testing/electron';

vi.mock('electron', () => import('./testing/electron'));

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

const left = () =>
  readdirSync(folder).map((name) => [name, readFileSync(join(folder, name), 'utf8')]);

test('a document that is exported again replaces the older one when it is whole', () => {
  const path = join(folder, 'guide.pdf');
  startDownload().emit('done', {}, 'completed');
  expect(left()).toEqual([['guide.pdf', 'new']]);
  const end = { address: 'blob:1', fileName: 'guide.pdf', state: 'completed', path };
  expect(page.sent).toEqual([['download-ended', end]]);
  expect(shell.opened).toEqual([path]);
});

test.each(['interrupted', 'cancelled'])(
  'the older document stays if the new one is %s',
  async (state) => {
    startDownload().emit('done', {}, state);
    await expect.poll(left).toEqual([['guide.pdf', 'old']]);
    expect(page.sent).toMatchObject([['download-ended', { state, path: undefined }]]);
    expect(shell.opened).toEqual([]);
  },
);

test('a document that cannot take its place counts as interrupted', () => {
  const item = startDownload();
  rmSync(item.savePath);
  item.emit('done', {}, 'completed');
  expect(left()).toEqual([['guide.pdf', 'old']]);
  expect(page.sent).toMatchObject([['download-ended', { state: 'interrupted' }]]);
});
