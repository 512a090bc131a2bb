import { useState } from 'react';
import type { EditingArea } from '../editing-area';
import { closestAtSelection } from '../toolbar/formats';

/** The state behind the link button, which removes a link or opens the dialog for a new one. */
export function useLinkEditing(area: EditingArea | undefined, onNothingSelected: () => void) {
  const [range, setRange] = useState<Range>();

  function toggle() {
    if (!area) return;
    area.focus();
    const link = closestAtSelection(area, 'a');
    const selection = area.selection();
    if (link) removeLink(area, link);
    else if (selection && !selection.collapsed) setRange(selection);
    else onNothingSelected();
  }
  function closeDialog() {
    setRange(undefined);
    area?.focus();
  }
  return { range, toggle, closeDialog };
}

function removeLink(area: EditingArea, link: Element): void {
  // The command does nothing at a bare caret.
  const isCaret = area.selection()?.collapsed;
  if (isCaret) area.selectNode(link);
  area.run('unlink');
  if (isCaret) getSelection()?.collapseToEnd();
}
