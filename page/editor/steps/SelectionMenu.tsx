import { type MouseEvent, useState } from 'react';
import type { Point } from '#model/geometry';
import { useHub } from '#page/hub/store';
import { ContextMenu } from '#page/ui/overlays/Menu';
import { Commands } from '../commands/Commands';
import { selectionMenu } from '../commands/selection-menu';

/** Over these, a right click keeps its usual meaning. */
const OCCUPIED = [
  'button, a, input, textarea, select, [contenteditable], [role="button"], [role="textbox"]',
  '[data-step-card], [data-guide-section]',
].join(', ');

/** The menu that a right click opens on the free space around the cards. */
export function useSelectionMenu() {
  const [at, setAt] = useState<Point>();
  function handleSelectionContextMenu(event: MouseEvent) {
    if (event.target instanceof Element && event.target.closest(OCCUPIED)) return;
    event.preventDefault();
    setAt({ x: event.clientX, y: event.clientY });
  }
  return {
    handleSelectionContextMenu,
    selectionMenu: at && <SelectionMenu at={at} onClose={() => setAt(undefined)} />,
  };
}

function SelectionMenu({ at, onClose }: { readonly at: Point; onClose(): void }) {
  const guide = useHub((hub) => hub.currentGuide);
  return (
    <ContextMenu at={at} onClose={onClose}>
      {guide && <Commands as="menu" rows={selectionMenu} target={{ guide }} />}
    </ContextMenu>
  );
}
