import { piecesOf, placesOf } from '../caret-places';
import type { EditingArea } from '../editing-area';
import { endCodeBlocks } from './code-block';
import { selectContent, selectPlaces } from './keep-selection';

const PARAGRAPHS = 'p:not(li p)';

/** Makes list items of the selected lines, or lines of the items. */
export function toggleList(
  area: EditingArea,
  command: 'insertUnorderedList' | 'insertOrderedList',
): void {
  endCodeBlocks(area);
  const range = area.selection();
  const places = range && placesOf(area.element, range);
  const isSelected = (element: Element | null) => element && range?.intersectsNode(element);
  // A new list stays inside the first paragraph, and what is pasted into it later would fall out. Not so in a section.
  const paragraphs = Array.from(area.element.querySelectorAll(PARAGRAPHS)).filter(
    (paragraph) =>
      isSelected(paragraph) &&
      !isSelected(paragraph.previousElementSibling) &&
      !hasPictureAtEdge(paragraph),
  );
  for (const paragraph of paragraphs.toReversed()) {
    selectContent(area, paragraph);
    area.run('formatBlock', 'section');
  }
  if (paragraphs.length && places) selectPlaces(area, places);
  area.run(command);
}

/** The browser would put a section inside such a paragraph. */
function hasPictureAtEdge(paragraph: Element): boolean {
  const visible = piecesOf(paragraph).filter(
    ({ node }) => node instanceof HTMLImageElement || node.textContent?.trim(),
  );
  return [visible[0], visible.at(-1)].some((piece) => piece?.node instanceof HTMLImageElement);
}
