import type { PointerPlace } from '#model/capture/records';
import type { Point } from '#model/geometry';

/** Longer than the recording page keeps its frames. */
const keptMs = 25_000;
/** A mouse can move a thousand times a second, the screen shows sixty. */
const minGapMs = 15;

/** Where the pointer was in the last seconds. */
export class PointerPath {
  #places: PointerPlace[] = [];

  add({ x, y }: Point, at: number): void {
    const beforeLast = this.#places.at(-2);
    if (beforeLast && at - beforeLast.at < minGapMs) this.#places.pop();
    this.#places.push({ x, y, at });
    const first = this.#places.findIndex((place) => place.at > at - keptMs);
    // Removed in bulk, since this runs for every move.
    if (first > 100) this.#places.splice(0, first);
  }

  /** Returns the places before a press, from its own. `scale` converts the hook's unit to physical pixels. */
  before(press: Point, pressedAt: number, scale: number): PointerPlace[] {
    return this.#places
      .filter(({ at }) => at < pressedAt)
      .map(({ x, y, at }) => ({ x: (x - press.x) * scale, y: (y - press.y) * scale, at }));
  }
}
