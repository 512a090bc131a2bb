/** What changes the edited picture, or adds one to it. Each is one undo step; a failure is shown and changes nothing. */
import { createImage } from '#model/annotation/create';
import {
  changePicture,
  clickPointOf,
  cropEntry,
  focusEntry,
  frameOf,
  replaceEntryImage,
  resizeEntry,
  unfocusEntry,
  type BaseImage,
  type EditorHistoryState,
} from '#model/annotation/editor-entry';
import { isInEffect } from '#model/annotation/history';
import { messageOf } from '#model/errors';
import type { Rect, Size } from '#model/geometry';
import { canRemoveFocus, focusWindow } from '#model/guide/frames/focus';
import { pictureOf } from '#page/drawing/data-url';
import { ownCopy } from '#page/drawing/own-copy';
import { pictureSize, transformPicture } from '#page/drawing/pictures';
import type { Transform } from '#page/drawing/tasks/transform';
import { desktop } from '#page/outside/desktop';
import { showAlert } from '#page/ui/overlays/modals';
import { currentTranslation } from '#page/ui/text/translation';
import type { GuideMode } from './mode';
import { addAndSelect } from './state/selection';
import { changeHistory, currentEntry, newAnnotationId, type StateChange } from './state/state';
import type { EditorStore } from './state/store';
import { commitText } from './state/typing';

/**
 * The offer is only prepared inside the work and made after `whileBusy` has returned. If the crop
 * fails, `whileBusy` shows the error, `offer` stays unset and nothing is offered.
 */
export async function performCrop(
  store: EditorStore,
  area: Rect,
  onAutoCrop?: GuideMode['onAutoCrop'],
): Promise<void> {
  let offer: (() => void) | undefined;
  await whileBusy(store, async ({ baseImage }) => {
    const cropped = await transform(baseImage, { crop: area });
    // The area together with the size before the crop. An area of 100 by 50 at (10, 20) in an 800
    // by 600 picture gives those four numbers plus `originalWidth` 800 and `originalHeight` 600.
    const crop = { ...area, originalWidth: baseImage.width, originalHeight: baseImage.height };
    // Recognizes the crop by the identity of its picture, so later entries that still have the
    // same base picture count as cropped too.
    const isCropped = (entry: EditorHistoryState) => entry.baseImage.data === cropped.data;
    // The switch is read once the cropped picture is ready, so turning it during the work still
    // counts. The inner function reads the history anew at each call.
    if (store.getState().isMassCropOn)
      offer = () => onAutoCrop?.(crop, () => isInEffect(store.getState().history, isCropped));
    const push = pushEntry((entry) => cropEntry(entry, area, cropped));
    // The selection is cleared in the same update as the push, so no listener sees the new picture
    // with the old selection.
    return (state) => ({ ...push(state), selectedObjectIds: [] });
  });
  // Only now is the crop in the history.
  offer?.();
}

export function handleFocus(store: EditorStore): Promise<void> {
  return whileBusy(store, async (start) => {
    const { baseImage } = start;
    const click = clickPointOf(start);
    // Without a click there is nothing to focus on. Undefined makes `whileBusy` change nothing, so
    // no undo step arises.
    if (!click) return undefined;
    const focused = await transform(baseImage, { crop: focusWindow(baseImage, click) });
    return pushEntry((entry) => focusEntry(entry, click, focused));
  });
}

export function handleRemoveFocus(store: EditorStore): Promise<void> {
  return whileBusy(store, async (start) => {
    const frame = frameOf(start);
    if (!canRemoveFocus(frame)) return undefined;
    // Measured here, because the size has to be awaited, while the change given to `pushEntry`
    // runs synchronously.
    const size = await pictureSize(frame.originalImage);
    return pushEntry((entry) => unfocusEntry(entry, frame, size));
  });
}

export function handleResizeImage(store: EditorStore, size: Size): Promise<void> {
  return whileBusy(store, async ({ baseImage }) => {
    // The entry gets the width and height that the transformation reports, not the ones asked for.
    const resized = await transform(baseImage, { size });
    return pushEntry((entry) => resizeEntry(entry, resized));
  });
}

export function handleAddImage(store: EditorStore, file: Blob): Promise<void> {
  return whileBusy(store, async ({ baseImage }) => {
    const picture = await readPicture(file);
    // `picture` is passed twice over: its data as the source, and the whole record for its width
    // and height.
    const annotation = createImage(newAnnotationId(), picture.data, picture, baseImage);
    return (state) => addAndSelect(state, [annotation]);
  });
}

export function handleFileReplacement(store: EditorStore, file: Blob): Promise<void> {
  return whileBusy(store, async () => {
    const picture = await readPicture(file);
    return pushEntry((entry) => replaceEntryImage(entry, picture));
  });
}

export async function handleReplaceFromClipboard(store: EditorStore): Promise<void> {
  // A failed read is logged and gives undefined, so it ends in the same "no image" notice as an
  // empty clipboard. The editor is not marked busy until the replacement starts.
  const dataUrl = await desktop.readImageFromClipboard().catch((error: unknown) => {
    console.error('[ImageEditor] The clipboard could not be read:', error);
  });
  if (dataUrl) await handleFileReplacement(store, pictureOf(dataUrl));
  else showAlert(currentTranslation().t('stepGuide.clipboard.noImage'), 'info');
}

/** The work returns a change for the state as it is then: an option may have been changed meanwhile. */
async function whileBusy(
  store: EditorStore,
  work: (entry: EditorHistoryState) => Promise<StateChange | undefined>,
): Promise<void> {
  // Before the entry is read, so that the work starts from one that includes the open text.
  store.update(commitText);
  const state = store.getState();
  const entry = currentEntry(state);
  // A call that comes during other work or a drag is dropped, not queued.
  if (!entry || state.busy || state.interaction) return;
  store.update({ busy: 'picture' });
  try {
    const change = await work(entry);
    // Applied while `busy` is still set. Undefined means that the work found nothing to do.
    if (change) store.update(change);
  } catch (error) {
    console.error('[ImageEditor] The picture could not be changed:', error);
    showAlert(messageOf(error));
  } finally {
    // Both go in one update. If `pendingCrop` were cleared first, `CommandQueue` would release its
    // waiting commands while `busy` was still set, and `runCommand` would drop them.
    store.update({ busy: undefined, pendingCrop: undefined });
  }
}

/**
 * Wraps a change of an entry as a change of the state. The entry is looked up when the change is
 * applied, not when it is made; if the history has been emptied by then, the state stays as it is.
 */
function pushEntry(change: (entry: EditorHistoryState) => EditorHistoryState): StateChange {
  return (state) => {
    const entry = currentEntry(state);
    return entry
      ? changeHistory(state, { type: 'push', entry: changePicture(entry, change) })
      : state;
  };
}

/**
 * Renames `picture` to `data`, so that the result can serve as a base image.
 */
async function transform({ data }: BaseImage, options: Transform): Promise<BaseImage> {
  const { picture, width, height } = await transformPicture(data, options);
  return { data: picture, width, height };
}

/** The bytes are copied, because a chosen file may change or go before the guide is saved. */
async function readPicture(file: Blob): Promise<BaseImage> {
  // Copying and measuring share one message for the user; the real error goes along as the cause.
  try {
    const data = await ownCopy(file);
    return { data, ...(await pictureSize(data)) };
  } catch (cause) {
    throw new Error(currentTranslation().t('imageEditor.errors.notAnImage'), { cause });
  }
}
