import { useState, type DragEvent } from 'react';

/**
 * Lets the items of a list be dropped on one another. Returns a function that gives the props of an item, which
 * can be styled with `data-dragged` and `data-drop-target`.
 */
export function useDragToReorder<Item>(onDrop: (dragged: Item, target: Item) => void) {
  const [dragged, setDragged] = useState<Item>();
  const [target, setTarget] = useState<Item>();
  function end() {
    setDragged(undefined);
    setTarget(undefined);
  }
  return (item: Item) => {
    const canDrop = dragged !== undefined && dragged !== item;
    function allowDrop(event: DragEvent) {
      if (!canDrop) return;
      event.preventDefault();
      setTarget(item);
    }
    return {
      draggable: true,
      'data-dragged': dragged === item || undefined,
      'data-drop-target': target === item || undefined,
      onDragStart(event: DragEvent) {
        event.dataTransfer.effectAllowed = 'move';
        setDragged(item);
      },
      // Both, or a release just after the pointer has entered the item or a child of it would be refused.
      onDragEnter: allowDrop,
      onDragOver: allowDrop,
      onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
        if (relatedTarget instanceof Node && currentTarget.contains(relatedTarget)) return;
        setTarget((now) => (now === item ? undefined : now));
      },
      onDrop(event: DragEvent) {
        event.preventDefault();
        if (canDrop) onDrop(dragged, item);
        end();
      },
      onDragEnd: end,
    };
  };
}
