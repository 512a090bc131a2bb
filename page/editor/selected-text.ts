import type { MouseEvent } from 'react';

/** Whether a click in a rich text ended the selection of a part of it, which the user may want to copy. */
export function hasSelectedText({ target }: MouseEvent): boolean {
  // Only there does a press clear an earlier selection; the texts around it cannot be selected.
  const isInText = target instanceof Element && target.closest('.rte-content') !== null;
  return isInText && getSelection()?.isCollapsed === false;
}
