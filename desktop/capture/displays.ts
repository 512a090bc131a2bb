import { type Display as ShellDisplay, screen } from 'electron';
import { toPhysical, type Display, type ScreenPoint } from '#model/capture/displays';
import type { Point } from '#model/geometry';

/** The displays in both units. Only macOS has no conversion of its own: there all coordinates are logical. */
export function readDisplays(): Display[] {
  return screen.getAllDisplays().map(inBothUnits);
}

function inBothUnits({ id, bounds, scaleFactor }: ShellDisplay): Display {
  const scale = scaleFactor || 1;
  const physicalOrigin =
    process.platform === 'darwin'
      ? { x: bounds.x * scale, y: bounds.y * scale }
      : screen.dipToScreenPoint({ x: bounds.x, y: bounds.y });
  return { id: String(id), bounds, scaleFactor: scale, physicalOrigin };
}

/** A place as the input hook reports it. */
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

/** The display that a capture source shows; the primary one when it names none or one that has gone. */
export function displayOf(displayId: string): ShellDisplay {
  return (
    screen.getAllDisplays().find(({ id }) => String(id) === displayId) ?? screen.getPrimaryDisplay()
  );
}
