/** A drawing in the image editor is not saved yet, so work that ends in the background leaves it alone. */
import { currentHub, onHubChange } from '#page/hub/store';

export function isImageEditorOpen(): boolean {
  return currentHub().dialogs.some(({ name }) => name === 'imageEditor');
}

export function imageEditorClosed(): Promise<void> {
  return new Promise((resolve) => {
    if (!isImageEditorOpen()) return resolve();
    const unsubscribe = onHubChange(() => {
      if (isImageEditorOpen()) return;
      unsubscribe();
      resolve();
    });
  });
}
