/**
 * The system's clock can be set during a recording, so each process keeps time with `performance.now()`. That starts
 * at another moment in each, so on the way between them times are milliseconds since the epoch.
 */
import type { PressMoment } from './records';

export const toEpochTime = (moment: PressMoment) => shift(moment, Date.now() - performance.now());

export const fromEpochTime = (moment: PressMoment) => shift(moment, performance.now() - Date.now());

function shift({ pressedAt, overlays, pointerPath }: PressMoment, byMs: number): PressMoment {
  return {
    pressedAt: pressedAt + byMs,
    overlays: overlays.map((overlay) => ({
      ...overlay,
      shownAt: overlay.shownAt + byMs,
      goneAt: overlay.goneAt + byMs,
    })),
    pointerPath: pointerPath?.map((place) => ({ ...place, at: place.at + byMs })),
  };
}
