/** What the user is in the middle of. Work that ends in the background waits for its end, or leaves its guide open. */
import { currentHub } from '#page/hub/store';
import { isTextFieldFocused } from '#page/ui/keyboard';
import { currentModal } from '#page/ui/overlays/modals';
import { isImageEditorOpen } from './image-editor';

/** Longer than a mouse button is held for a click. */
const pauseMs = 300;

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

/** What the user does next goes first: the click that leaves a field, and the question that it may bring. */
export async function workEnded(): Promise<void> {
  const isBusy = () => isAtWork() || currentModal() !== undefined;
  // The focus is not in the hub, whose changes could be waited for.
  const pause = () => new Promise((resolve) => setTimeout(resolve, pauseMs));
  while (isBusy()) {
    while (isBusy()) await pause();
    await pause();
  }
}
