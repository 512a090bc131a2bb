import type { Rect } from '#model/geometry';

/** Converts a viewport box to the coordinates of an absolutely positioned child of `frame`. */
export function boxWithin(frame: Element, { x, y, width, height }: DOMRect): Rect {
  const origin = frame.getBoundingClientRect();
  return { x: x - origin.x - frame.clientLeft, y: y - origin.y - frame.clientTop, width, height };
}
