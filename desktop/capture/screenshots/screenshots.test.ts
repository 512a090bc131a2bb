/*
 * Drives the screenshot handlers through a fake Electron, with messages sent from window contents
 * as pages would send them. The handlers are registered once and keep their state in modules,
 * while each test gets a new main window and two displays side by side. A region test opens the
 * overlays, answers in place of one, and then checks the reply, the crop and the windows that are
 * left.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { Size } from '#model/geometry';
import { openBridge } from '../../shell/bridge';
import { createMainWindow } from '../../windows/main-window';
import { BrowserWindow, desktopCapturer, screen } from '../testing/electron';
import { registerScreenshotHandlers } from './handlers';
import { countdownPage, overlayPage } from './pages';

// Vitest moves this call above the imports, so the handlers' own imports of electron get the fake
// too.
vi.mock('electron', () => import('../testing/electron'));

const asFake = (window: unknown) => window as BrowserWindow;
/**
 * Skips the main window, which beforeEach creates before a test opens any other.
 */
const otherWindows = () => BrowserWindow.getAllWindows().slice(1).map(asFake);
const rect = { x: 0, y: 0, width: 50, height: 50 };
let main: BrowserWindow;

beforeAll(() => {
  openBridge();
  registerScreenshotHandlers();
});
beforeEach(() => {
  const first = screen.getPrimaryDisplay();
  // The second display lies directly to the right of the first, and its work area fills it.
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
  vi.unstubAllEnvs();
});

// Both ends lead to finishCapture, one as a message and one as an event of the main window's
// contents.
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
  // A second start replaces the first countdown, so a single one is expected below, on display 2.
  main.webContents.tell('countdown:start', '2', 3);
  expect([main.visible, recorder.visible]).toEqual([false, false]);
  // The second slice skips the recorder. With a size of 200 and a margin of 20, x is 1920 + 1920 -
  // 220 = 3620 and y is 1080 - 220 = 860.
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
  // The overlays come after a pause and a listing of the screens, hence the polling. They are
  // created in one synchronous loop, so when one is there, all are.
  await expect.poll(() => otherWindows().length).toBeGreaterThan(before.length);
  // The reply is wrapped in an object, because an async function that returned the bare promise
  // would wait for it to settle.
  return { reply, overlays: otherWindows().filter((window) => !before.includes(window)) };
}

/**
 * Only the cropped area is recorded. The encoded bytes are fixed, so a test can tell a JPEG from a
 * PNG but not one size from another.
 */
function pictureOf(size: Size) {
  return {
    isEmpty: () => false,
    getSize: () => size,
    toJPEG: () => Buffer.from('jpeg'),
    crop: vi.fn<(area: object) => object>(() => ({
      resize: () => ({ toPNG: () => Buffer.from('png') }),
    })),
  };
}

/**
 * Without ids the listing is empty, which makes captureDisplays throw.
 */
function showDisplays(...ids: string[]) {
  const thumbnail = pictureOf({ width: 1920, height: 1080 });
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
  // Had either message been accepted, the reply would be a PNG instead of the null that closing an
  // overlay gives.
  for (const window of [main, countdown]) {
    window?.webContents.tell('region-capture-result', { rect, displayId: 1 });
  }
  overlays[0]?.close();
  expect(await reply).toEqual({ value: null });
  expect(otherWindows()).toEqual([countdown]);
  expect(main.visible).toBe(true);
  // Clears the handlers' countdown flag, which would otherwise last into the next test.
  main.webContents.tell('capture-finished');
});

test('a region is cut from the picture that was taken before the overlay opened', async () => {
  const thumbnail = showDisplays('', '2');
  const { reply, overlays } = await openOverlays();
  const [overlay] = overlays;
  expect([main.visible, overlay?.options.transparent]).toEqual([false, undefined]);
  expect(overlay?.visible).toBe(false);
  if (overlay) overlay.webContents.url = overlayPage(1);
  expect(await overlay?.webContents.ask('get-region-picture', 1)).toMatchObject({
    value: { jpeg: new Uint8Array(Buffer.from('jpeg')), display: { x: 0, y: 0 } },
  });
  overlay?.webContents.tell('show-region-overlay', 1);
  expect(overlay?.visible).toBe(true);
  overlay?.webContents.tell('region-capture-result', { rect, displayId: 1 });
  expect(await reply).toEqual({ value: new Uint8Array(Buffer.from('png')) });
  // The picture is as large as the display, so the area equals the marked rectangle.
  expect(thumbnail.crop).toHaveBeenCalledExactlyOnceWith(rect);
});

test.each([
  { session: 'x11', isChosen: false, listings: 2 },
  // Each listing opens the system's dialog. The user chooses the second display there, and its source has no id.
  { session: 'wayland', isChosen: true, listings: 1 },
])('$session: a region of the larger display is cut from all its pixels', async (system) => {
  vi.stubEnv('XDG_SESSION_TYPE', system.session);
  const bounds = { x: 1920, y: 0, width: 1280, height: 800 };
  const larger = { id: 2, bounds, workArea: bounds, scaleFactor: 2 };
  vi.spyOn(screen, 'getAllDisplays').mockReturnValue([screen.getPrimaryDisplay(), larger]);
  const pictures: ReturnType<typeof pictureOf>[] = [];
  /** Electron makes a picture as large as fits into the size that is asked for. */
  const source = (display_id: string, { width, height }: Size, box: Size) => {
    // The smaller ratio wins: the 2560x1600 display in a 1920x1080 box gets 0.675, hence
    // 1728x1080. Its full pixels need a listing of its own size or one that encloses it.
    const scale = Math.min(box.width / width, box.height / height);
    const thumbnail = pictureOf({ width: width * scale, height: height * scale });
    pictures.push(thumbnail);
    return { id: '', display_id, thumbnail };
  };
  const listed = vi
    .spyOn(desktopCapturer, 'getSources')
    .mockImplementation(async ({ thumbnailSize }) => {
      const second = { width: 2560, height: 1600 };
      if (system.isChosen) return [source('', second, thumbnailSize)];
      const first = { width: 1920, height: 1080 };
      return [source('1', first, thumbnailSize), source('2', second, thumbnailSize)];
    });

  const { reply, overlays } = await openOverlays();
  expect(listed).toHaveBeenCalledTimes(system.listings);
  expect(overlays).toHaveLength(system.isChosen ? 1 : 2);
  // The larger display comes last in both sessions, and on Wayland it is the sole one.
  const overlay = overlays.at(-1);
  expect(overlay?.getBounds()).toEqual(bounds);
  if (overlay) overlay.webContents.url = overlayPage(2);
  overlay?.webContents.tell('region-capture-result', { rect, displayId: 2 });
  await reply;
  const areas = pictures.flatMap(({ crop }) => crop.mock.calls);
  // The display is 1280 wide and its picture 2560, so a side of 50 becomes 100. Collecting the
  // calls of all pictures also proves that no other was cropped.
  expect(areas).toEqual([[{ x: 0, y: 0, width: 100, height: 100 }]]);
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
  // No captured display has the id 3, so the lookup fails after the overlays have closed.
  overlay?.webContents.tell('region-capture-result', { rect, displayId: 3 });
  expect(await reply).toEqual({ failure: expect.stringContaining('monitor') });
  expect([main.visible, otherWindows()]).toEqual([true, []]);
});
