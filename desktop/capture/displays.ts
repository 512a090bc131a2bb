import { type Display as ElectronDisplay, screen } from 'electron';
import { toPhysical, type Display, type ScreenPoint } from '#model/capture/displays';
import type { Point } from '#model/geometry';

/** Returns the displays in logical and physical pixels. Electron offers no conversion on macOS. */
export function readDisplays(): Display[] {
  return screen.getAllDisplays().map(toDisplay);
}

function toDisplay({ id, bounds, scaleFactor }: ElectronDisplay): Display {
  const scale = scaleFactor || 1;
  const physicalOrigin =
    process.platform === 'darwin'
      ? { x: bounds.x * scale, y: bounds.y * scale }
      : screen.dipToScreenPoint({ x: bounds.x, y: bounds.y });
  return { id: String(id), bounds, scaleFactor: scale, physicalOrigin };
}

/** The input hook reports logical pixels on macOS, physical ones elsewhere. */
export function toHook({ logical, physical }: ScreenPoint): Point {
  return process.platform === 'darwin' ? logical : physical;
}

/** Converts a position reported by the input hook. */
export function fromHook(point: Point): ScreenPoint {
  if (process.platform === 'darwin')
    return { logical: point, physical: toPhysical(readDisplays(), point) };
  return { logical: screen.screenToDipPoint(point), physical: point };
}

export function cursor(): ScreenPoint {
  const logical = screen.getCursorScreenPoint();
  const physical =
    process.platform === 'darwin'
      ? toPhysical(readDisplays(), logical)
      : screen.dipToScreenPoint(logical);
  return { logical, physical };
}

/** Returns the display with this id, or the primary display if there is none. */
export function displayOf(displayId: string): ElectronDisplay {
  return (
    screen.getAllDisplays().find(({ id }) => String(id) === displayId) ?? screen.getPrimaryDisplay()
  );
}
