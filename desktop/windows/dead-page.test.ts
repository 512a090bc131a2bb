/*
 * Tests the dialogs offered when a window's page hangs, crashes or fails to load. Each test emits
 * the window's events on a fake and looks at which dialogs are open, then answers one by its
 * button and checks for a reload or a call of `close`. The fakes are shared, so they are reset
 * before each test.
 */
import type { BrowserWindow as RealWindow } from 'electron';
import { beforeEach, expect, test, vi } from 'vitest';
import { BrowserWindow, dialog } from '../shell/testing/electron';
import { offerPageRecovery } from './dead-page';

vi.mock('electron', () => import('../shell/testing/electron'));
vi.mock('../shell/log', () => ({ log: () => {} }));

const close = vi.fn();
/**
 * Open dialogs are keyed by their message, and the value takes the name of the button pressed.
 */
const boxes = () => [...dialog.open.keys()];
let window: BrowserWindow;

beforeEach(() => {
  close.mockClear();
  dialog.open.clear();
  window = new BrowserWindow();
  offerPageRecovery(window as unknown as RealWindow, close);
});

test('the hang dialog closes without side effects when the page responds again', async () => {
  window.emit('unresponsive');
  expect(boxes()).toEqual(['The page does not respond.']);
  expect(dialog.owner).toBe(window);
  window.emit('responsive');
  expect(boxes()).toEqual([]);
  window.emit('unresponsive');
  dialog.open.get('The page does not respond.')?.('Wait');
  // Gives the handling of the answer a turn to run before checking that it did nothing.
  await Promise.resolve();
  expect([close.mock.calls.length, window.webContents.reloads]).toEqual([0, 0]);
});

test('reloading a hung page kills its process first, without a second dialog', async () => {
  window.webContents.hangs = true;
  window.emit('unresponsive');
  dialog.open.get('The page does not respond.')?.('Reload');
  await expect.poll(() => window.webContents.reloads).toBe(1);
  // The process ended on purpose here, so no crash dialog may appear. A crash after the reload has
  // to show one again.
  expect(boxes()).toEqual([]);
  window.webContents.emit('render-process-gone', {}, { reason: 'crashed' });
  expect(boxes()).toEqual(['The page has stopped working.']);
});

test('a hang followed by a crash leaves one dialog, which stays open when the hang ends', async () => {
  window.emit('unresponsive');
  window.webContents.emit('render-process-gone', {}, { reason: 'killed' });
  // The end of the hang may close only the hang dialog, which the crash has already replaced.
  window.emit('responsive');
  expect(boxes()).toEqual(['The page has stopped working.']);
  dialog.open.get('The page has stopped working.')?.('Reload');
  await expect.poll(() => window.webContents.reloads).toBe(1);
});

test('load failures in subframes and aborted loads are ignored', async () => {
  const fail = (code: number, isMainFrame: boolean) =>
    window.webContents.emit('did-fail-load', {}, code, '', '', isMainFrame);
  // A subframe's failure and an aborted load open nothing, while -6 in the main frame does.
  fail(-105, false);
  fail(-3, true);
  expect(boxes()).toEqual([]);
  fail(-6, true);
  dialog.open.get('The page could not be loaded.')?.('Close');
  await expect.poll(() => close).toHaveBeenCalledOnce();
});
