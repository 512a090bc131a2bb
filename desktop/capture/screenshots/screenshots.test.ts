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

/** Asks for a region, and returns its overlays once they are open. */
async function openOverlays() {
  const before = otherWindows();
  const reply = main.webContents.ask('capture-region', 'request');
  await expect.poll(() => otherWindows().length).toBeGreaterThan(before.length);
  return { reply, overlays: otherWindows().filter((window) => !before.includes(window)) };
}

function showDisplays(...ids: string[]) {
  const thumbnail = {
    isEmpty: () => false,
    getSize: () => ({ width: 1920, height: 1080 }),
    toJPEG: () => Buffer.from('jpeg'),
    crop: vi.fn<(area: object) => object>(() => ({
      resize: () => ({ toPNG: () => Buffer.from('png') }),
    })),
  };
  const sources = ids.map((display_id) => ({ display_id, thumbnail }));
  vi.spyOn(desktopCapturer, 'getSources').mockResolvedValue(sources as never);
  return thumbnail;
}

test('only an overlay can name a region, and closing one closes all', async () => {
  showDisplays('1', '2');
  main.webContents.tell('countdown:start', '1', 3);
  const [countdown] = otherWindows();
  const { reply, overlays } = await openOverlays();
  expect(overlays).toHaveLength(2);
  if (countdown) countdown.webContents.url = countdownPage;
  for (const window of [main, countdown]) {
    window?.webContents.tell('region-capture-result', { rect, displayId: 1 });
  }
  overlays[0]?.close();
  expect(await reply).toEqual({ value: null });
  expect(otherWindows()).toEqual([countdown]);
  expect(main.visible).toBe(true);
  main.webContents.tell('capture-finished');
});

test('a region is cut from the picture that was taken before the overlay opened', async () => {
  const thumbnail = showDisplays('', '2');
  const { reply, overlays } = await openOverlays();
  const [overlay] = overlays;
  expect([main.visible, overlay?.options.transparent]).toEqual([false, undefined]);
  if (overlay) overlay.webContents.url = overlayPage(1);
  expect(await overlay?.webContents.ask('get-region-picture', 1)).toMatchObject({
    value: { jpeg: new Uint8Array(Buffer.from('jpeg')), display: { x: 0, y: 0 } },
  });
  overlay?.webContents.tell('region-capture-result', { rect, displayId: 1 });
  expect(await reply).toEqual({ value: new Uint8Array(Buffer.from('png')) });
  expect(thumbnail.crop).toHaveBeenCalledExactlyOnceWith(rect);
});

test('where the system lets the user choose one display, only that one is covered', async () => {
  showDisplays('');
  const { reply, overlays } = await openOverlays();
  expect(overlays).toHaveLength(1);
  overlays[0]?.close();
  await reply;
});

test('without a picture of any display, or with an unknown one, it fails and the main window is back', async () => {
  showDisplays();
  expect(await main.webContents.ask('capture-region', 'request')).toEqual({
    failure: expect.stringContaining('fuente de pantalla'),
  });
  showDisplays('1', '2');
  const { reply, overlays } = await openOverlays();
  const [overlay] = overlays;
  if (overlay) overlay.webContents.url = overlayPage(1);
  overlay?.webContents.tell('region-capture-result', { rect, displayId: 3 });
  expect(await reply).toEqual({ failure: expect.stringContaining('monitor') });
  expect([main.visible, otherWindows()]).toEqual([true, []]);
});
