import { htmlOfRange } from '#page/ui/text/range-html';
import { sanitizeHtml } from '#page/ui/text/sanitize';
import type { EditingArea } from '../editing-area';
import { TextMap } from '../text-map';

/** Moves a passage or an image to the caret `target`, in two undoable steps. */
export function moveContent(area: EditingArea, source: Range, target: Range): void {
  if (source.collapsed || source.isPointInRange(target.startContainer, target.startOffset)) return;
  const html = sanitizeHtml(htmlOfRange(area.element, source));
  const findTarget = trackAcrossDeletion(area, target);
  if (!area.select(source)) return;
  area.run('delete');
  area.select(findTarget());
  area.insertHtml(html);
}

/**
 * A deletion across paragraphs rebuilds the rest of the last one, which a live range does not
 * survive. The distance to the end of the text does.
 */
function trackAcrossDeletion(area: EditingArea, caret: Range): () => Range {
  const node = caret.startContainer;
  const before = new TextMap(area.element);
  const offset = before.offsetOf(caret);
  return () => {
    if (offset === undefined || caret.startContainer === node) return caret;
    const after = new TextMap(area.element);
    return after.rangeOf(after.text.length - (before.text.length - offset)) ?? caret;
  };
}
