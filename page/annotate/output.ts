/** The ways out of the editor: saving, the clipboard and a file. */
import {
  clickPointOf,
  frameOf,
  type CarryOver,
  type EditorHistoryState,
} from '#model/annotation/editor-entry';
import { isDirty } from '#model/annotation/history';
import { messageOf } from '#model/errors';
import type { EditedFrame } from '#model/guide/frames/edited-frame';
import { EDITOR_BADGE } from '#page/drawing/annotations/draw';
import { dataUrlOf } from '#page/drawing/data-url';
import { renderFrameWithAnnotations } from '#page/drawing/render-frame';
import { desktop } from '#page/outside/desktop';
import { downloadBlob } from '#page/outside/download';
import { ask, showAlert } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import type { GuideMode } from './mode';
import { currentEntry } from './state/state';
import type { EditorStore } from './state/store';
import { commitText } from './state/typing';

/** Returns whether it was stored. If not, it has said why, or it throws the reason. */
export type SaveHandler = (
  edited: EditedFrame,
  carryOver?: CarryOver,
) => boolean | Promise<boolean>;

/** Returns whether the frame was saved. */
export async function handleFinalSave(store: EditorStore, onSave: SaveHandler): Promise<boolean> {
  // Commits an open text even if the save is then refused because the editor is busy.
  const entry = finishedEntry(store);
  if (!entry || store.getState().busy) return false;
  // No await lies between the check of `busy` and this line, so two calls cannot both get past the
  // check.
  store.update({ busy: 'saving' });
  try {
    const frame = frameOf(entry);
    const renderedImage = await renderFrameWithAnnotations(frame, { badge: EDITOR_BADGE });
    // The await matters: without it a rejected save would escape the catch below, and `busy` would
    // be cleared while the save was still running.
    return await onSave(
      { frame, renderedImage, clickPoint: clickPointOf(entry) },
      entry.baseImage.carryOver,
    );
  } catch (error) {
    console.error('[ImageEditor] The picture could not be saved:', error);
    showAlert(`${currentTranslation().t('common.errorSave')} ${messageOf(error)}`);
    return false;
  } finally {
    store.update({ busy: undefined });
  }
}

/**
 * Drops the result of the save: a failure has already been shown by then.
 */
export async function saveIfDirty(store: EditorStore, onSave: SaveHandler): Promise<void> {
  // `isDirty` looks only at the history, so an open text has to get there first or it would not
  // count.
  store.update(commitText);
  if (isDirty(store.getState().history)) await handleFinalSave(store, onSave);
}

/** Offers to save before another frame is shown. Returns whether to go on. */
export async function checkUnsavedChanges(
  store: EditorStore,
  onSave: SaveHandler,
): Promise<boolean> {
  const { history, busy } = store.getState();
  // While a save or a picture change is running, the answer is to stay.
  if (busy) return false;
  if (!isDirty(history)) return true;
  const { t } = currentTranslation();
  const answer = await ask({
    type: 'info',
    title: t('common.saveChanges'),
    message: message(t, 'common.saveChangesMessage'),
    confirmText: t('common.save'),
    cancelText: t('common.discard'),
    showDismissButton: true,
  });
  // Three outcomes: 'confirmed' goes on only if the save succeeds, 'cancelled' is the discard
  // button and goes on without saving, and any other answer, such as dismissing the dialog, stays.
  return answer === 'confirmed' ? handleFinalSave(store, onSave) : answer === 'cancelled';
}

/** Returns whether the picture was copied. */
export function handleCopyToClipboard(store: EditorStore, mode: GuideMode): Promise<boolean> {
  return sendPicture(store, mode, async (png) =>
    desktop.writeImageToClipboard(await dataUrlOf(png)),
  );
}

export function handleSaveImageToFile(store: EditorStore, mode: GuideMode): Promise<boolean> {
  // The time in milliseconds keeps the names of successive exports apart.
  return sendPicture(store, mode, (png) => downloadBlob(png, `edited - image - ${Date.now()}.png`));
}

/** Unlike the stored picture, to which exports add a marker of their own, this one shows the click. */
async function sendPicture(
  store: EditorStore,
  { lateBlurs }: GuideMode,
  send: (png: Blob) => Promise<unknown>,
): Promise<boolean> {
  try {
    // Called without its mode object, so an implementation of `lateBlurs` cannot rely on `this`.
    const late = await lateBlurs();
    // Read after the wait, not before it, so that edits made in the meantime are in the picture.
    const entry = finishedEntry(store);
    // Undefined means that the wait was cancelled. An empty list is truthy and goes on.
    if (!late || !entry) return false;
    // A base image without a `carryOver` takes the late blurs as they are.
    const { carryOver = (annotations) => annotations } = entry.baseImage;
    const frame = frameOf(entry);
    const annotations = [...frame.annotations, ...carryOver(late)];
    const options = { badge: EDITOR_BADGE, withClickMarker: true };
    await send(await renderFrameWithAnnotations({ ...frame, annotations }, options));
    return true;
  } catch (error) {
    console.error('[ImageEditor] The picture could not be copied or exported:', error);
    showAlert(messageOf(error));
    return false;
  }
}

/**
 * Undefined while there is no history, as during the loading of a frame or after it has failed.
 */
function finishedEntry(store: EditorStore): EditorHistoryState | undefined {
  store.update(commitText);
  return currentEntry(store.getState());
}
