/** A drawing or a dictation that only the user can finish: work that ends in the background leaves its guide open. */
import { currentHub, waitForHub } from '#page/hub/store';
import { isImageEditorOpen } from './image-editor';

export function hasUnfinishedWork(): boolean {
  return isImageEditorOpen() || currentHub().dictation !== undefined;
}

export function unfinishedWorkEnded(): Promise<void> {
  return waitForHub(() => !hasUnfinishedWork());
}
