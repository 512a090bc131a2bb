/** A drawing in the image editor is not saved yet, so work that ends in the background leaves it alone. */
import { currentHub, waitForHub } from '#page/hub/store';

export function isImageEditorOpen(): boolean {
  return currentHub().dialogs.some(({ name }) => name === 'imageEditor');
}

type Discard = () => Promise<void>;

let discard: Discard | undefined;

/** The open editor tells here how to take back what it has stored already. Returns the function that ends this. */
export function reportDiscard(next: Discard): () => void {
  discard = next;
  return () => {
    discard = undefined;
  };
}

/** Call it before a drawing is lost with the window. */
export async function discardImageEditor(): Promise<void> {
  await discard?.();
}

export function imageEditorClosed(signal?: AbortSignal): Promise<void> {
  return waitForHub(() => !isImageEditorOpen(), signal);
}
