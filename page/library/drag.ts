/** Dragging a guide onto the sidebar, and files onto the list. */
import { type DragEvent, useState } from 'react';

/** The browser turns the names of drag types into lower case. */
const guideType = 'guideid';

export function startGuideDrag(event: DragEvent, id: string): void {
  event.dataTransfer.clearData();
  event.dataTransfer.setData(guideType, id);
  event.dataTransfer.effectAllowed = 'move';
}

/** Without a callback, nothing can be dropped. */
export function useGuideDrop(onDrop: ((guideId: string) => void) | undefined) {
  return useDropTarget(guideType, onDrop && ((data) => onDrop(data.getData(guideType))));
}

export function useFileDrop(onDrop: (files: readonly File[]) => void) {
  return useDropTarget('Files', (data) => onDrop([...data.files]));
}

/** For an area around drop targets: a file that misses them would be opened in place of the page. */
export function refuseDrop(event: DragEvent): void {
  if (event.defaultPrevented || !event.dataTransfer.types.includes('Files')) return;
  event.preventDefault();
  event.dataTransfer.dropEffect = 'none';
}

function useDropTarget(type: string, onDrop: ((data: DataTransfer) => void) | undefined) {
  const [isOver, setOver] = useState(false);
  const accepts = (event: DragEvent) => !!onDrop && event.dataTransfer.types.includes(type);

  function handleOver(event: DragEvent) {
    if (!accepts(event)) return;
    event.preventDefault();
    setOver(true);
  }
  const handlers = {
    onDragEnter: handleOver,
    onDragOver: handleOver,
    onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
      // It also fires when the pointer enters a child.
      if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setOver(false);
    },
    onDrop(event: DragEvent) {
      setOver(false);
      if (!accepts(event)) return;
      event.preventDefault();
      onDrop?.(event.dataTransfer);
    },
  };
  return { isOver, handlers };
}
