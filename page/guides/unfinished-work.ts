/** What the user is in the middle of. Work that ends in the background waits for its end, or leaves its guide open. */
import { currentHub } from '#page/hub/store';
import { isTextFieldFocused } from '#page/ui/keyboard';
import { isImageEditorOpen } from './image-editor';

/** The focus is not in the hub, whose changes could be waited for. */
const checkIntervalMs = 200;

/** Whether a drawing or a dictation is open, which only the user can finish. */
export function hasUnfinishedWork(): boolean {
  return isImageEditorOpen() || currentHub().dictation !== undefined;
}

/** Whether the user has such work open or is typing, be it in the search. */
export function isAtWork(): boolean {
  // An AI answer can put the focus into a field behind a card, where nobody types.
  const isCovered = currentHub().frontJobId !== undefined;
  return hasUnfinishedWork() || (!isCovered && isTextFieldFocused());
}

export async function workEnded(): Promise<void> {
  while (isAtWork()) await new Promise((resolve) => setTimeout(resolve, checkIntervalMs));
}
