/**
 * Region capture. Each display is captured first; then an overlay covers it with that picture, dimmed, and the user
 * marks a rectangle on one of them. So the overlays need no transparency, which fails on some systems.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import {
  type BrowserWindow,
  desktopCapturer,
  type Display,
  type NativeImage,
  screen,
} from 'electron';
import {
  regionInPicture,
  type RegionPicture,
  type RegionResult,
  sourceOfDisplay,
} from '#model/capture/region';
import type { Size } from '#model/geometry';
import { createPageWindow } from '../../windows/page-window';
import { listingOpensDialog } from '../platform-rules';
import { overlayPage } from './pages';

/** How long hidden windows may stay on the screen. */
const WINDOW_FADE_MS = 250;
const JPEG_QUALITY = 95;

interface CapturedDisplay {
  readonly display: Display;
  readonly image: NativeImage;
}

/** While the overlays are open. */
interface Selection {
  readonly captured: readonly CapturedDisplay[];
  readonly overlays: ReadonlyMap<number, BrowserWindow>;
  readonly finish: (result: RegionResult) => void;
}

let selection: Selection | undefined;

export function receiveRegionResult(result: RegionResult): void {
  selection?.finish(result);
}

/** For the overlay of a display. */
export function regionPicture(displayId: number): RegionPicture {
  const { display, image } = findDisplay(displayId, selection?.captured ?? []);
  return { jpeg: new Uint8Array(image.toJPEG(JPEG_QUALITY)), display: display.bounds };
}

/** Called once an overlay has its picture, so that none flashes. */
export function showOverlay(displayId: number): void {
  const window = selection?.overlays.get(displayId);
  // Electron shows a hidden window when it becomes full-screen. On macOS it would move to a space of its own.
  if (process.platform !== 'darwin') window?.setFullScreen(true);
  window?.show();
  window?.focus();
}

/** Returns the marked region as a PNG of its logical size, or null if the user cancels. Hide our windows before. */
export async function captureRegion(signal: AbortSignal): Promise<Uint8Array<ArrayBuffer> | null> {
  if (selection) throw new Error('A region is already being selected.');
  await sleep(WINDOW_FADE_MS);
  const captured = await captureDisplays(screen.getAllDisplays());
  const result = await selectRegion(captured, signal);
  if ('failure' in result) throw new Error(result.failure);
  if (!('rect' in result)) return null;
  const { display, image } = findDisplay(result.displayId, captured);
  const area = regionInPicture(result.rect, display.bounds, image.getSize());
  if (!area) return null;
  const { width, height } = result.rect;
  return new Uint8Array(image.crop(area).resize({ width, height, quality: 'best' }).toPNG());
}

/**
 * Pictures are scaled to the size that is asked for, so each size of display is listed by itself. On Wayland each
 * listing opens the system's dialog, in which the user chooses one display: there is one, large enough for any.
 */
async function captureDisplays(displays: readonly Display[]): Promise<CapturedDisplay[]> {
  const sized = displays.map((display) => ({
    display,
    id: display.id,
    size: physicalSize(display),
  }));
  const isChosen = listingOpensDialog(process.platform, process.env);
  const sizes = sized.map(({ size }) => size);
  const captured: CapturedDisplay[] = [];
  for (const thumbnailSize of isChosen ? [enclosingSize(sizes)] : distinctSizes(sizes)) {
    const found = await desktopCapturer.getSources({ types: ['screen'], thumbnailSize });
    const sources = found.map(({ display_id, thumbnail }) => {
      return { display_id, image: thumbnail, size: thumbnail.getSize() };
    });
    for (const entry of sized) {
      const { width, height } = entry.size;
      if (!isChosen && (width !== thumbnailSize.width || height !== thumbnailSize.height)) continue;
      const image = sourceOfDisplay(sources, entry, sized, process.platform)?.image;
      // Without the right to record the screen, it is empty.
      if (image && !image.isEmpty()) captured.push({ display: entry.display, image });
    }
  }
  if (captured.length) return captured;
  throw new Error('No se pudo encontrar una fuente de pantalla correspondiente para la captura.');
}

async function selectRegion(
  captured: readonly CapturedDisplay[],
  signal: AbortSignal,
): Promise<RegionResult> {
  const overlays = new Map<number, BrowserWindow>();
  try {
    return await new Promise<RegionResult>((resolve, reject) => {
      const cancel = () => resolve({ cancelled: true });
      selection = { captured, overlays, finish: resolve };
      signal.addEventListener('abort', cancel);
      for (const { display } of captured) {
        const window = createOverlay(display);
        overlays.set(display.id, window);
        window.once('closed', cancel);
        window.webContents.once('render-process-gone', (_event, { reason }) =>
          reject(new Error(`The overlay has stopped: ${reason}`)),
        );
        window.loadURL(overlayPage(display.id)).catch(reject);
      }
    });
  } finally {
    selection = undefined;
    for (const window of overlays.values()) if (!window.isDestroyed()) window.destroy();
  }
}

function findDisplay(id: number, captured: readonly CapturedDisplay[]): CapturedDisplay {
  const found = captured.find(({ display }) => display.id === id);
  if (found) return found;
  throw new Error('Captura fallida: No se pudo encontrar el monitor donde se hizo la selección.');
}

function createOverlay({ id, workArea }: Display): BrowserWindow {
  const window = createPageWindow('overlay', overlayPage(id), {
    ...workArea,
    frame: false,
    backgroundColor: '#000000',
    alwaysOnTop: true,
    hasShadow: false,
    skipTaskbar: true,
    show: false,
  });
  // On macOS a position in the options can be wrong.
  if (process.platform === 'darwin') window.setBounds(workArea);
  return window;
}

function distinctSizes(sizes: readonly Size[]): Size[] {
  return [...new Map(sizes.map((size) => [`${size.width}x${size.height}`, size])).values()];
}

function enclosingSize(sizes: readonly Size[]): Size {
  return {
    width: Math.max(...sizes.map(({ width }) => width)),
    height: Math.max(...sizes.map(({ height }) => height)),
  };
}

function physicalSize({ bounds, scaleFactor }: Display): Size {
  const factor = scaleFactor || 1;
  return { width: Math.round(bounds.width * factor), height: Math.round(bounds.height * factor) };
}
