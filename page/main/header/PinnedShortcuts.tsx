/*
 * Shows the pinned entries as icon buttons and lets the user reorder them by dragging. The order
 * lives in the pins module, and only the id of the dragged entry is local state. Each move is
 * applied while the pointer is still over a button, so there is no drop step, and the end of the
 * drag merely removes the fading.
 */
import { useState, type DragEvent } from 'react';
import type { NewGuideEntry } from '#page/create/menu/entries';
import { movePin, usePinnedShortcuts } from '#page/create/menu/pins';
import { IconButton } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';

/** The pinned entries of the New menu. They change places while one is dragged, and narrow in a small window. */
export function PinnedShortcuts({ entries }: { readonly entries: readonly NewGuideEntry[] }) {
  const { t } = useTranslation();
  const pins = usePinnedShortcuts();
  const [draggedId, setDraggedId] = useState<string>();
  // The pins decide the order, not the entries. The Set drops repeated ids, which would give
  // duplicate React keys, and a pin without an entry disappears: pins b, a, b, x with entries a
  // and b give b, a.
  const pinned = [...new Set(pins)].flatMap((id) => entries.filter((entry) => entry.id === id));

  function handleDragStart({ dataTransfer }: DragEvent, id: string) {
    dataTransfer.effectAllowed = 'move';
    dataTransfer.setData('text/plain', id);
    setDraggedId(id);
  }
  function handleDragOver(event: DragEvent, targetId: string) {
    // Without this the browser treats the button as a place where nothing can be dropped.
    event.preventDefault();
    // Undefined when something other than a shortcut is dragged across. The event repeats while
    // the pointer rests, so movePin is called often, also with the same id twice.
    if (draggedId) movePin(draggedId, targetId);
  }
  if (pinned.length === 0) return null;
  return (
    <div className="flex flex-none">
      {pinned.map((entry) => (
        <IconButton
          key={entry.id}
          draggable
          icon={entry.pinIcon}
          title={t(entry.label)}
          className={`max-lg:w-8 ${entry.id === draggedId ? 'scale-95 opacity-50' : ''}`}
          onClick={() => entry.action()}
          onDragStart={(event) => handleDragStart(event, entry.id)}
          onDragOver={(event) => handleDragOver(event, entry.id)}
          onDragEnd={() => setDraggedId(undefined)}
        />
      ))}
    </div>
  );
}
