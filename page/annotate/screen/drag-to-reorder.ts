import { useState, type DragEvent } from 'react';

/**
 * Lets the items of a list be dropped on one another. Returns a function that gives the props of an item, which
 * can be styled with `data-dragged` and `data-drop-target`.
 */
export function useDragToReorder<Item>(onDrop: (dragged: Item, target: Item) => void) {
  const [drag, setDrag] = useState<{ readonly item: Item; readonly over?: Item }>();
  const end = () => setDrag(undefined);
  return (item: Item) => ({
    draggable: true,
    'data-dragged': drag?.item === item || undefined,
    'data-drop-target': drag?.over === item || undefined,
    onDragStart(event: DragEvent) {
      event.dataTransfer.effectAllowed = 'move';
      setDrag({ item });
    },
    onDragOver(event: DragEvent) {
      if (!drag || drag.item === item) return;
      event.preventDefault();
      if (drag.over !== item) setDrag({ item: drag.item, over: item });
    },
    onDragLeave: () => setDrag(drag && { item: drag.item }),
    onDrop(event: DragEvent) {
      event.preventDefault();
      if (drag && drag.item !== item) onDrop(drag.item, item);
      end();
    },
    onDragEnd: end,
  });
}
