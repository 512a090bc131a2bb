/*
 * Drives the download handlers with real files in a temporary folder, while Electron, the trash
 * and, where a test needs it, rename are faked. A test starts a download, emits its end and then
 * polls the messages sent to the page, because the handler saves the document asynchronously.
 * Bridge, handlers and the one admitted page are set up once; the folder, the trash and the
 * settings are renewed before each test.
 */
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
// The real functions still run under a spy, until a test makes rename reject.
vi.mock('node:fs/promises', { spy: true });
const showMessageBox = vi.spyOn(dialog, 'showMessageBox');
const trashItem = vi.spyOn(shell, 'trashItem');

const window = new BrowserWindow();
const page = window.webContents;
// Has to come before any message or download: the bridge refuses pages that were not admitted, and
// the handler blocks their downloads.
admitPage(page as never, 'main', page.url);
openBridge();
registerDownloadHandlers();

let folder: string;
let trash: string[];
beforeEach(() => {
  trash = [];
  trashItem.mockImplementation(async (path) => {
    // Keeps the content, not the path, so that a test can tell which version was thrown away.
    trash.push(readFileSync(path, 'utf8'));
    rmSync(path);
  });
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
function startDownload(fileName = 'guide.pdf', content = 'new') {
  const item = Object.assign(new EventEmitter(), {
    savePath: '',
    getFilename: () => fileName,
    getURL: () => 'blob:1',
    getSavePath: () => item.savePath,
    setSavePath(path: string) {
      item.savePath = path;
    },
  });
  // The handler runs within emit and sets savePath to the part file, so the next line writes there
  // and leaves an existing guide.pdf alone.
  session.defaultSession.emit('will-download', new Preventable(), item, page);
  writeFileSync(item.savePath, content);
  return item;
}

const locked = () => Object.assign(new Error('EPERM: rename'), { code: 'EPERM' });
/**
 * Lists the whole folder, so a part file or probe that was left behind makes a comparison fail.
 */
const left = () =>
  readdirSync(folder).map((name) => [name, readFileSync(join(folder, name), 'utf8')]);

test('a document that is exported again takes the name of the older one, which goes to the trash', async () => {
  const path = join(folder, 'guide.pdf');
  // A single failed rename must not cost the download, which is still expected to end as completed
  // under its own name.
  vi.mocked(rename).mockRejectedValueOnce(locked());
  const item = startDownload();
  item.emit('done', {}, 'completed');
  // As Electron does after the event.
  item.getURL = item.getSavePath = () => {
    throw new Error('The item is gone.');
  };
  await expect.poll(() => page.sent).toHaveLength(1);
  expect(left()).toEqual([['guide.pdf', 'new']]);
  expect(trash).toEqual(['old']);
  const end = { address: 'blob:1', fileName: 'guide.pdf', state: 'completed', path };
  expect(page.sent).toEqual([['download-ended', end]]);
  expect(shell.opened).toEqual([path]);
});

/**
 * An ñ takes two bytes in UTF-8, so this name has 125 × 2 + 4 = 254 bytes, just within the usual
 * limit of 255. Adding " (1)" would make 258; the expected name with 120 of them has 248.
 */
const longName = `${'ñ'.repeat(125)}.pdf`;
test.each([
  ['there is no trash', 'guide.pdf', 'guide (1).pdf', () => Promise.reject(new Error('No trash'))],
  ['the trash leaves it there', 'guide.pdf', 'guide (1).pdf', () => Promise.resolve()],
  ['there is no room for a number', longName, `${'ñ'.repeat(120)} (1).pdf`, () => Promise.reject()],
])(
  'the older document keeps its name if %s, and the new one gets a number',
  async (_reason, fileName, numbered, moveToTrash) => {
    writeFileSync(join(folder, fileName), 'old');
    // In the second case the call succeeds although the file is still there, so success alone does
    // not prove that the name is free.
    trashItem.mockImplementation(moveToTrash);
    startDownload(fileName).emit('done', {}, 'completed');
    await expect.poll(() => page.sent).toHaveLength(1);
    expect(left()).toContainEqual([fileName, 'old']);
    expect(left()).toContainEqual([numbered, 'new']);
    const path = join(folder, numbered);
    expect(page.sent).toMatchObject([['download-ended', { fileName: numbered, path }]]);
    expect(shell.opened).toEqual([path]);
  },
);

test('documents of one name that end at once: the last one has it, and none is lost', async () => {
  writeFileSync(join(folder, 'guide (1).pdf'), 'other');
  const items = ['first', 'second', 'third'].map((text) => startDownload('guide.pdf', text));
  // Nothing waits between these events, so the three saves overlap. Each document must still
  // replace the one before it: old, first and second go to the trash in that order, and third
  // remains.
  for (const item of items) item.emit('done', {}, 'completed');
  await expect.poll(() => page.sent).toHaveLength(3);
  expect(left()).toEqual([
    ['guide (1).pdf', 'other'],
    ['guide.pdf', 'third'],
  ]);
  expect(trash).toEqual(['old', 'first', 'second']);
});

test('a new document that is locked once the older one is in the trash keeps its number', async () => {
  trashItem.mockImplementation(async (path) => {
    rmSync(path);
    // Renaming fails only from the moment the older file is gone. The new document must then stay
    // under its number and count as completed, since removing it would lose both.
    vi.mocked(rename).mockRejectedValue(locked());
  });
  // Puts the real rename back, as the rejection would otherwise last into the tests that follow.
  onTestFinished(() => void vi.mocked(rename).mockReset());
  startDownload().emit('done', {}, 'completed');
  await expect.poll(() => page.sent, { timeout: 4000 }).toHaveLength(1);
  expect(left()).toEqual([['guide (1).pdf', 'new']]);
  expect(page.sent).toMatchObject([['download-ended', { state: 'completed' }]]);
});

test.each(['interrupted', 'cancelled'])(
  'the older document stays if the new one is %s',
  async (state) => {
    startDownload().emit('done', {}, state);
    await expect.poll(() => page.sent).toHaveLength(1);
    // The part file is removed without being awaited, so it may still be there when the page gets
    // its message.
    await expect.poll(left).toEqual([['guide.pdf', 'old']]);
    expect(page.sent).toMatchObject([['download-ended', { state, path: undefined }]]);
    expect(shell.opened).toEqual([]);
    expect(trash).toEqual([]);
  },
);

test('a document that cannot take its place counts as interrupted', async () => {
  const item = startDownload();
  // With the part file gone there is nothing to rename, so the save fails although the download
  // itself was completed.
  rmSync(item.savePath);
  item.emit('done', {}, 'completed');
  await expect.poll(() => page.sent).toMatchObject([['download-ended', { state: 'interrupted' }]]);
  expect(left()).toEqual([['guide.pdf', 'old']]);
});

test('if the new document stays locked, the older one is kept, and the user is told the likely reason', async () => {
  vi.mocked(rename).mockRejectedValue(locked());
  onTestFinished(() => void vi.mocked(rename).mockReset());
  startDownload().emit('done', {}, 'completed');
  await expect.poll(() => page.sent).toMatchObject([['download-ended', { state: 'interrupted' }]]);
  await expect.poll(left).toEqual([['guide.pdf', 'old']]);
  const detail = expect.stringContaining('may be open in another program');
  // Looks through all arguments of the call, because a window may come before the options.
  expect(showMessageBox.mock.lastCall).toContainEqual(expect.objectContaining({ detail }));
});
