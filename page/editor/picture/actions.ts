/** Giving a step a picture from a file or the clipboard, and taking it away. */
import { messageOf } from '#model/errors';
import { removeStepImage, setStepImage } from '#model/guide/steps/step-images';
import { pictureOf } from '#page/drawing/data-url';
import { decodePicture } from '#page/drawing/decode';
import { isOpen } from '#page/guides/saving';
import { changeHub, currentHub } from '#page/hub/store';
import { desktop } from '#page/outside/desktop';
import { showAlert, showModal } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import type { StepTarget } from '../commands/command';
import { changeIfOpen } from '../open-guide';
import { pausePlayback } from '../read-aloud/playback';
import { confirmDeletion } from '../steps/confirm-deletion';

type Target = Pick<StepTarget, 'guideId' | 'step'>;

export function showImageOptions(stepId: string): void {
  pausePlayback();
  changeHub({ imageOptionsStepId: stepId });
}

export function hideImageOptions(stepId: string): void {
  if (currentHub().imageOptionsStepId === stepId) changeHub({ imageOptionsStepId: undefined });
}

/** Gives the step this picture, unless the step or its guide has gone. */
export function handleUploadImageForStep(
  { guideId, step }: Target,
  picture: Blob,
  youtubeVideoId?: string,
): void {
  changeIfOpen(guideId, (guide) => setStepImage(guide, step.id, picture, youtubeVideoId));
  hideImageOptions(step.id);
}

/** Rejects unless the bytes are a picture. Frames are never removed, so no broken one may get in. */
export async function checkPicture(picture: Blob): Promise<void> {
  if (!picture.type.startsWith('image/')) throw new Error(`"${picture.type}" is no image type.`);
  const bitmap = await decodePicture(picture);
  bitmap.close();
}

/** Takes a chosen or dropped file. */
export async function handleImageFile(target: Target, file: File): Promise<void> {
  try {
    await checkPicture(file);
    // A File only refers to the disk, where it may change or go before the guide is saved.
    handleUploadImageForStep(target, new Blob([await file.arrayBuffer()], { type: file.type }));
  } catch (error) {
    console.warn('[Editor] The file is no readable picture:', error);
    showAlert(currentTranslation().t('stepGuide.invalidImageFile'));
  }
}

export async function handlePasteFromClipboard(target: Target): Promise<void> {
  const { t } = currentTranslation();
  pausePlayback();
  try {
    const dataUrl = await desktop.readImageFromClipboard();
    if (dataUrl) return handleUploadImageForStep(target, pictureOf(dataUrl));
    showModal({
      type: 'info',
      title: t('modals.clipboard.noImageTitle'),
      message: message(t, 'stepGuide.clipboard.noImage'),
    });
  } catch (error) {
    console.error('[Editor] Failed to read the clipboard image:', error);
    showAlert(messageOf(error) || t('app.error.unknown'));
  }
}

/** Asks, removes the picture, and offers the ways to get a new one. */
export async function handleDeleteImage({ guideId, step }: Target): Promise<void> {
  const answer = await confirmDeletion(
    'modals.confirmDelete.imageTitle',
    'stepGuide.confirmDeleteImage',
  );
  if (answer !== 'confirmed' || !isOpen({ id: guideId })) return;
  changeIfOpen(guideId, (guide) => removeStepImage(guide, step.id));
  changeHub({ imageOptionsStepId: step.id, scrollToStepId: step.id });
}
