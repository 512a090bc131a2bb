import type { EditingArea } from '../editing-area';
import { endCodeBlocks } from './code-block';
import { placesOf, selectContent, selectPlaces } from './keep-selection';

/** The browser would put a section inside a paragraph that begins or ends with a picture. */
const PARAGRAPHS = 'p:not(:has(img), li p)';

/** Makes list items of the selected lines, or lines of the items. */
export function toggleList(
  area: EditingArea,
  command: 'insertUnorderedList' | 'insertOrderedList',
): void {
  endCodeBlocks(area);
  const range = area.selection();
  const places = range && placesOf(area, range);
  const isSelected = (element: Element | null) => element && range?.intersectsNode(element);
  // A new list stays inside the first paragraph, and what is pasted into it later would fall out. Not so in a section.
  const paragraphs = Array.from(area.element.querySelectorAll(PARAGRAPHS)).filter(
    (paragraph) => isSelected(paragraph) && !isSelected(paragraph.previousElementSibling),
  );
  for (const paragraph of paragraphs.toReversed()) {
    selectContent(area, paragraph);
    area.run('formatBlock', 'section');
  }
  if (paragraphs.length && places) selectPlaces(area, places);
  area.run(command);
}
