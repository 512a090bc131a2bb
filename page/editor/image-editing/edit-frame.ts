/** Opening a step's picture in the image editor, and storing what comes back. */
import {
  stillShows,
  withEditedFrame,
  type EditedFrame,
  type FrameTarget,
} from '#model/guide/frames/edited-frame';
import type { Guide } from '#model/guide/guide';
import { removeStepImage, setStepImage } from '#model/guide/steps/step-images';
import { createContext, encodeCanvas } from '#page/drawing/canvas';
import { changeGuide, changeOpenGuide } from '#page/guides/open-guide';
import { isOpen, updateAndSaveGuide } from '#page/guides/saving';
import { openDialog } from '#page/hub/dialogs';
import { currentHub } from '#page/hub/store';
import { currentTranslation } from '#page/ui/text/translation';

/** By ids, because another guide may be open by the time of the save. */
export interface EditTarget extends FrameTarget {
  readonly guideId: string;
}

const BLANK_CANVAS = { width: 1920, height: 1080 };

/** Does nothing unless this step of the open guide has a frame. */
export function handleEditFrame(stepId: string): void {
  const guide = currentHub().currentGuide;
  const step = guide?.steps.find(({ id }) => id === stepId);
  const frameIndex = step?.frameIndex ?? -1;
  const frame = guide?.frames[frameIndex];
  if (!frame || !isOpen(guide)) return;
  const target = { guideId: guide.id, stepId, frameIndex };
  openDialog('imageEditor', { target, frame, initialClickPoint: step?.clickPoint });
}

/** The white picture stays on the step even if the editor is then cancelled. */
export async function handleOpenBlankCanvasForStep(guideId: string, stepId: string): Promise<void> {
  const context = createContext(BLANK_CANVAS);
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, BLANK_CANVAS.width, BLANK_CANVAS.height);
  const { picture } = await encodeCanvas(context);
  if (!isOpen({ id: guideId })) return;
  changeOpenGuide((guide) => {
    const steps = guide.steps.map((step) =>
      step.id === stepId ? { ...step, clickPoint: null } : step,
    );
    return setStepImage({ ...guide, steps }, stepId, picture);
  });
  handleEditFrame(stepId);
}

/** Saves at once, without a history entry. Returns false if that failed and the error is on screen; or else throws it. */
export async function handleSaveFrame(target: EditTarget, edited: EditedFrame): Promise<boolean> {
  const stepChanged = () => new Error(currentTranslation().t('imageEditor.errors.stepChanged'));
  const change = (guide: Guide): Guide => {
    if (!stillShows(guide, target)) throw stepChanged();
    return withEditedFrame(guide, target, edited);
  };
  if (isOpen({ id: target.guideId }))
    return (await updateAndSaveGuide(change, { skipHistory: true })) !== undefined;

  const modifiedAt = new Date().toISOString();
  const saved = await changeGuide(target.guideId, (guide) => ({ ...change(guide), modifiedAt }));
  if (!saved) throw stepChanged();
  return true;
}

export async function handleDeleteImageFromEditor(target: EditTarget): Promise<void> {
  const change = (guide: Guide) =>
    stillShows(guide, target) ? removeStepImage(guide, target.stepId) : guide;
  if (isOpen({ id: target.guideId })) changeOpenGuide(change);
  else await changeGuide(target.guideId, change);
}
