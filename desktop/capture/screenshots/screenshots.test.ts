import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { openBridge } from '../../shell/bridge';
import { createMainWindow } from '../../windows/main-window';
import { BrowserWindow, desktopCapturer, screen } from '../testing/electron';
import { registerScreenshotHandlers } from './handlers';
import { countdownPage, overlayPage } from './pages';

vi.mock('electron', () => import('../testing/electron'));

const asFake = (window: unknown) => window as BrowserWindow;
const otherWindows = () => BrowserWindow.getAllWindows().slice(1).map(asFake);
const rect = { x: 0, y: 0, width: 50, height: 50 };
let main: BrowserWindow;

beforeAll(() => {
  openBridge();
  registerScreenshotHandlers();
});
beforeEach(() => {
  const first = screen.getPrimaryDisplay();
  const bounds = { ...first.bounds, x: 1920 };
  vi.spyOn(screen, 'getAllDisplays').mockReturnValue([
    first,
    { ...first, id: 2, bounds, workArea: bounds },
  ]);
  main = asFake(createMainWindow());
});
afterEach(() => {
  for (const window of BrowserWindow.getAllWindows()) window.destroy();
  vi.restoreAllMocks();
});

test.each([
  ['the page reports the end', () => main.webContents.tell('capture-finished')],
  [
    'the page dies',
    () => main.webContents.emit('render-process-gone', {}, { reason: 'clean-exit' }),
  ],
])('the countdown closes and every window returns when %s', (_what, end) => {
  const recorder = new BrowserWindow({});
  main.webContents.tell('prepare-for-capture');
  main.webContents.tell('countdown:start', '1', 5);
  main.webContents.tell('countdown:start', '2', 3);
  expect([main.visible, recorder.visible]).toEqual([false, false]);
  expect(
    otherWindows()
      .slice(1)
      .map((window) => window.getBounds()),
  ).toEqual([{ x: 3620, y: 860, width: 200, height: 200 }]);
  end();
  expect([main.visible, recorder.visible]).toEqual([true, true]);
  expect(otherWindows()).toEqual([recorder]);
});

test('only an overlay can name a region, and closing one closes all', async () => {
  main.webContents.tell('countdown:start', '1', 3);
  const reply = main.webContents.ask('capture-region', 'request');
  const [countdown, first] = otherWindows();
  if (countdown) countdown.webContents.url = countdownPage;
  for (const window of [main, countdown]) {
    window?.webContents.tell('region-capture-result', { rect, displayId: 1 });
  }
  first?.close();
  expect(await reply).toEqual({ value: null });
  expect(otherWindows()).toEqual([countdown]);
  expect(main.visible).toBe(true);
  main.webContents.tell('capture-finished');
});

test.each([
  ['an unknown display', 3, 'monitor'],
  ['a display without a source', 1, 'fuente de pantalla'],
])('a region of %s fails, and the main window is back', async (_what, displayId, text) => {
  vi.spyOn(desktopCapturer, 'getSources').mockResolvedValue([]);
  const reply = main.webContents.ask('capture-region', 'request');
  const [overlay] = otherWindows();
  expect(main.visible).toBe(false);
  if (overlay) overlay.webContents.url = overlayPage(1);
  overlay?.webContents.tell('region-capture-result', { rect, displayId });
  expect(await reply).toEqual({ failure: expect.stringContaining(text) });
  expect([main.visible, otherWindows()]).toEqual([true, []]);
});
