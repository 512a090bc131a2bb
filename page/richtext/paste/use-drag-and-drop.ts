import { useRef, useState, type DragEvent } from 'react';
import type { Rect } from '#model/geometry';
import { dataUrlOf } from '#page/drawing/data-url';
import { rangeAround, type EditingArea } from '../editing-area';
import { boxWithin } from '../frame-box';
import { insertTransfer } from './clipboard';
import { moveContent } from './move-content';

const FALLBACK_CARET_HEIGHT = 20;

/** What a drag over the editor shows: the overlay for files, or a caret where text would land. */
export type DropHint = 'files' | Rect;

/** Returns the drag handlers for the editor's frame, and the hint to draw in it. */
export function useDragAndDrop(area: EditingArea | undefined) {
  const [hint, setHint] = useState<DropHint>();
  const dragSource = useRef<Range>(undefined);

  /** Content replaced during its drag gets no `dragend`, but its range collapses. */
  function draggedRange(): Range | undefined {
    return dragSource.current?.collapsed ? undefined : dragSource.current;
  }
  function bringsFiles(event: DragEvent): boolean {
    return event.dataTransfer.types.includes('Files') && !draggedRange();
  }
  function caretUnder(event: DragEvent): Range | undefined {
    return area?.caretAt({ x: event.clientX, y: event.clientY });
  }

  function onDragStart({ target, dataTransfer }: DragEvent) {
    dragSource.current =
      target instanceof HTMLImageElement ? rangeAround(target) : area?.selection();
    dataTransfer.effectAllowed = 'move';
    if (!(target instanceof HTMLImageElement)) return;
    // Chromium attaches the image as a file, and delivers such a drop only after `dragend`.
    dataTransfer.items.clear();
    dataTransfer.setData('text/html', target.outerHTML);
  }
  function onDragOver(event: DragEvent) {
    event.preventDefault();
    event.stopPropagation();
    if (bringsFiles(event)) return setHint('files');
    const caret = caretUnder(event);
    setHint(caret && caretBox(caret, event.currentTarget));
  }
  function onDragLeave(event: DragEvent) {
    event.stopPropagation();
    const entered = event.relatedTarget;
    if (!(entered instanceof Node && event.currentTarget.contains(entered))) setHint(undefined);
  }
  function onDragEnd() {
    dragSource.current = undefined;
    setHint(undefined);
  }
  function onDrop(event: DragEvent) {
    event.preventDefault();
    event.stopPropagation();
    const source = draggedRange();
    const caret = caretUnder(event);
    onDragEnd();
    if (!area) return;
    if (caret) area.select(caret);
    else area.focus();
    if (source) moveToSelection(area, source);
    else if (event.dataTransfer.files.length > 0) insertImageFiles(area, event.dataTransfer.files);
    else insertTransfer(area, event.dataTransfer);
  }
  return {
    hint,
    handlers: { onDragStart, onDragEnter: onDragOver, onDragOver, onDragLeave, onDragEnd, onDrop },
  };
}

function caretBox(caret: Range, frame: Element): Rect | undefined {
  // Outside text, as on an empty line, a range has no box of its own.
  const { startContainer: node, startOffset } = caret;
  const neighbour = node.childNodes[startOffset] ?? node;
  const [box] = neighbour instanceof Element ? neighbour.getClientRects() : caret.getClientRects();
  return box && { ...boxWithin(frame, box), height: box.height || FALLBACK_CARET_HEIGHT };
}

function moveToSelection(area: EditingArea, source: Range): void {
  const target = area.selection();
  try {
    if (target) moveContent(area, source, target);
  } catch (error) {
    console.error('Error moving text:', error);
  }
}

function insertImageFiles(area: EditingArea, files: FileList): void {
  for (const file of files) {
    if (!file.type.startsWith('image/')) continue;
    dataUrlOf(file).then(
      (source) => area.run('insertImage', source),
      (error: unknown) => console.error(`Could not read ${file.name}:`, error),
    );
  }
}
