import { shallow } from 'zustand/shallow';
import { type Places, placesOf, rangeAt, textOf } from './caret-places';

/** Returns where something late goes by now. */
export type LatePlace = () => Range;

/**
 * Finds a place again after edits before it, behind it or over it. The range alone can take in what was typed over it or
 * right before it, and gets lost where the browser takes its paragraph apart.
 */
export function followPlace(element: Element, range: Range): LatePlace {
  const places = placesOf(element, range);
  const selected = range.toString();
  const before = textOf(element);
  return () => {
    const now = textOf(element);
    const growth = now.length - before.length;
    // No text before the place tells nothing. A range outside of all blocks is left where the whole text has been replaced.
    const isSameUntil = (place: number) =>
      place > 0 ? now.startsWith(before.slice(0, place)) : range.startContainer !== element;
    const isSameFrom = (place: number) => now.endsWith(before.slice(Math.max(0, place)));
    if (places) {
      const { start, end } = places;
      const behind = { start: start + growth, end: end + growth };
      // Typing over selected text collapses its range, and so does formatting it. The letters beside it tell which it was.
      const beside = range.collapsed ? 1 : 0;
      const isBefore = isSameUntil(start < end ? end + beside : end);
      // If " and" is typed behind "One", the text still begins with "One ". Then only the range tells what has moved.
      const isMoved = !isBefore || placesOf(element, range)?.end !== end;
      if (isMoved && isSameFrom(start - beside)) return moved(element, range, behind);
      if (isBefore) return moved(element, range, places);
      if (isSameUntil(start)) return moved(element, range, { start, end: start });
    }
    if (range.toString() !== selected) range.collapse(true);
    return range;
  };
}

/**
 * Keeps a selection while the text at a place changes, for which the browser may move what is beside it into another
 * paragraph or node. Returns undefined if the selection is at the place itself.
 */
export function keepSelectionBeside(
  element: Element,
  selection: Range,
  place: Range,
): (() => Range) | undefined {
  const selected = placesOf(element, selection);
  const target = placesOf(element, place);
  // Where there is nothing, as in an empty cell, the range itself stays right.
  if (!selected || !target)
    return selection.startContainer === place.startContainer ? undefined : () => selection;
  const isInFront = selected.end === target.start && target.start < target.end;
  if (selected.start >= target.start && selected.end <= target.end && !isInFront) return undefined;
  // What is put in between stays out of the selection, or the next letter would replace it.
  const isAhead = selected.start < target.start || isInFront;
  const isEndBehind = selected.end > target.end;
  const { length } = textOf(element);
  return () => {
    const growth = textOf(element).length - length;
    const start = isAhead ? selected.start : Math.max(selected.start, target.end) + growth;
    const end = isEndBehind ? selected.end + growth : Math.min(selected.end, target.start);
    return moved(element, selection, { start, end });
  };
}

/**
 * Returns the range itself if it is still right. At the edge of bold text, only that tells on which side it is. Outside of
 * all blocks it is what is left of a range whose paragraph has gone, as into a list.
 */
function moved(element: Element, range: Range, places: Places): Range {
  const isInBlock = range.startContainer !== element;
  if (isInBlock && shallow(placesOf(element, range), places)) return range;
  return rangeAt(element, places) ?? range;
}
