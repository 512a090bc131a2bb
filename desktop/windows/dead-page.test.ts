import type { BrowserWindow as RealWindow } from 'electron';
import { beforeEach, expect, test, vi } from 'vitest';
import { BrowserWindow, dialog } from '../shell/testing/electron';
import { rescueFromDeadPage } from './dead-page';

vi.mock('electron', () => import('../shell/testing/electron'));
vi.mock('../shell/log', () => ({ log: () => {} }));

const close = vi.fn();
const boxes = () => [...dialog.open.keys()];
let window: BrowserWindow;

beforeEach(() => {
  close.mockClear();
  dialog.open.clear();
  window = new BrowserWindow();
  rescueFromDeadPage(window as unknown as RealWindow, close);
});

test('the box of a page that hangs goes when the page comes back, and changes nothing', async () => {
  window.emit('unresponsive');
  expect(boxes()).toEqual(['The page does not respond.']);
  expect(dialog.owner).toBe(window);
  window.emit('responsive');
  expect(boxes()).toEqual([]);
  window.emit('unresponsive');
  dialog.open.get('The page does not respond.')?.('Wait');
  await Promise.resolve();
  expect([close.mock.calls.length, window.webContents.reloads]).toEqual([0, 0]);
});

test('a page that hangs is ended before it is loaded anew, without another box', async () => {
  window.webContents.hangs = true;
  window.emit('unresponsive');
  dialog.open.get('The page does not respond.')?.('Reload');
  await vi.waitFor(() => expect(window.webContents.reloads).toBe(1));
  expect(boxes()).toEqual([]);
  window.webContents.emit('render-process-gone', {}, { reason: 'crashed' });
  expect(boxes()).toEqual(['The page has stopped working.']);
});

test('a page that hangs and then crashes leaves one box, which the end of the hang does not take away', async () => {
  window.emit('unresponsive');
  window.webContents.emit('render-process-gone', {}, { reason: 'killed' });
  window.emit('responsive');
  expect(boxes()).toEqual(['The page has stopped working.']);
  dialog.open.get('The page has stopped working.')?.('Reload');
  await vi.waitFor(() => expect(window.webContents.reloads).toBe(1));
});

test('only the page itself failing to load counts, and no load that was given up', async () => {
  const fail = (code: number, isMainFrame: boolean) =>
    window.webContents.emit('did-fail-load', {}, code, '', '', isMainFrame);
  fail(-105, false);
  fail(-3, true);
  expect(boxes()).toEqual([]);
  fail(-6, true);
  dialog.open.get('The page could not be loaded.')?.('Close');
  await vi.waitFor(() => expect(close).toHaveBeenCalledOnce());
});
