/** A drawing in the image editor is not saved yet, so work that ends in the background leaves it alone. */
import { currentHub, waitForHub } from '#page/hub/store';

export function isImageEditorOpen(): boolean {
  return currentHub().dialogs.some(({ name }) => name === 'imageEditor');
}

export function imageEditorClosed(signal?: AbortSignal): Promise<void> {
  return waitForHub(() => !isImageEditorOpen(), signal);
}
