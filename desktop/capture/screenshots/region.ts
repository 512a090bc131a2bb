/** Region capture: an overlay dims each display, and the user marks a rectangle on one of them. */
import { setTimeout as sleep } from 'node:timers/promises';
import { type BrowserWindow, type Display, desktopCapturer, screen } from 'electron';
import { regionInCapture, type RegionResult, sourceOfDisplay } from '#model/capture/region';
import type { Rect } from '#model/geometry';
import { createPageWindow } from '../../windows/page-window';
import { overlayPage } from './pages';

/** How long closed overlays may stay on the screen. */
const OVERLAY_FADE_MS = 250;

interface Selection {
  readonly rect: Rect;
  readonly display: Display;
  /** Where the overlay really was: a window manager may keep it off a panel, or not. */
  readonly overlay: Rect;
}

/** Set while the overlays are open. */
let resolveResult: ((result: RegionResult) => void) | undefined;

export function receiveRegionResult(result: RegionResult): void {
  resolveResult?.(result);
}

/** Returns the marked region as a PNG of its logical size, or null if the user cancels. */
export async function captureRegion(signal: AbortSignal): Promise<Uint8Array<ArrayBuffer> | null> {
  const displays = screen.getAllDisplays();
  const selection = await selectRegion(displays, signal);
  if (!selection) return null;
  await sleep(OVERLAY_FADE_MS);
  return captureSelection(selection, displays.indexOf(selection.display));
}

async function selectRegion(
  displays: readonly Display[],
  signal: AbortSignal,
): Promise<Selection | undefined> {
  if (resolveResult) throw new Error('A region is already being selected.');
  const overlayWindows: BrowserWindow[] = [];
  try {
    const result = await new Promise<RegionResult>((resolve, reject) => {
      const cancel = () => resolve({ cancelled: true });
      resolveResult = resolve;
      signal.addEventListener('abort', cancel);
      for (const display of displays) {
        const window = createOverlay(display);
        overlayWindows.push(window);
        window.once('closed', cancel);
        window.webContents.once('render-process-gone', (_event, { reason }) =>
          reject(new Error(`The overlay has stopped: ${reason}`)),
        );
        window.loadURL(overlayPage(display.id)).catch(reject);
      }
    });
    if (!('rect' in result)) return undefined;
    const index = displays.findIndex(({ id }) => id === result.displayId);
    const [display, window] = [displays[index], overlayWindows[index]];
    if (!display || !window) {
      throw new Error(
        'Captura fallida: No se pudo encontrar el monitor donde se hizo la selección.',
      );
    }
    return { rect: result.rect, display, overlay: window.getBounds() };
  } finally {
    resolveResult = undefined;
    for (const window of overlayWindows) if (!window.isDestroyed()) window.destroy();
  }
}

function createOverlay({ id, workArea }: Display): BrowserWindow {
  const window = createPageWindow('overlay', overlayPage(id), {
    ...workArea,
    frame: false,
    transparent: true,
    alwaysOnTop: true,
    hasShadow: false,
    skipTaskbar: true,
    show: false,
  });
  // On macOS a full-screen window would move to a space of its own, and a position in the options can be wrong.
  if (process.platform === 'darwin') window.setBounds(workArea);
  else window.setFullScreen(true);
  window.once('ready-to-show', () => {
    window.show();
    window.focus();
  });
  return window;
}

async function captureSelection(
  { rect, display, overlay }: Selection,
  index: number,
): Promise<Uint8Array<ArrayBuffer>> {
  const { id, bounds, scaleFactor } = display;
  const thumbnailSize = {
    width: Math.round(bounds.width * (scaleFactor || 1)),
    height: Math.round(bounds.height * (scaleFactor || 1)),
  };
  const sources = await desktopCapturer.getSources({ types: ['screen'], thumbnailSize });
  const image = sourceOfDisplay(sources, { id, index }, process.platform)?.thumbnail;
  // Without the right to record the screen, the capture is empty.
  const area =
    image && regionInCapture(rect, { overlay, display: bounds, capture: image.getSize() });
  if (!image || !area) {
    throw new Error('No se pudo encontrar una fuente de pantalla correspondiente para la captura.');
  }
  const { width, height } = rect;
  return new Uint8Array(image.crop(area).resize({ width, height, quality: 'best' }).toPNG());
}
