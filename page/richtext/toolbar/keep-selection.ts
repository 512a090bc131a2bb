import { shallow } from 'zustand/shallow';
import { type Places, placesOf, rangeAt } from '../caret-places';
import type { EditingArea } from '../editing-area';

/**
 * Changes the blocks at the selection, which stays between the same letters. The browser's commands alone would leave a
 * bare caret at the start of its line, or a letter off in a table.
 */
export function keepSelection(area: EditingArea, changeBlocks: () => void): void {
  const selection = area.selection();
  const places = selection && placesOf(area.element, selection);
  area.runTogether(changeBlocks, () => places && selectPlaces(area, places));
  if (places) selectPlaces(area, places);
}

export function selectPlaces(area: EditingArea, places: Places): void {
  const selected = area.selection();
  // Selecting the same again would forget a text style that waits for the next letter.
  if (selected && shallow(placesOf(area.element, selected), places)) return;
  const range = rangeAt(area.element, places);
  if (range) area.select(range);
}

export function selectContent(area: EditingArea, element: Element): void {
  const range = new Range();
  range.selectNodeContents(element);
  area.select(range);
}
