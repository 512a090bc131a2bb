/** Offers a crop for the other frames of the same size, and applies it to the chosen ones. */
import { messageOf } from '#model/errors';
import { cropClickPoints, cropFrame, type CropInfo } from '#model/guide/frames/mass-crop';
import { shownFrames } from '#model/guide/frames/pictures';
import type { Guide } from '#model/guide/guide';
import { addHistoryEntry, type Author } from '#model/guide/history';
import { pictureSize, transformPicture } from '#page/drawing/pictures';
import {
  applyUpdate,
  readLatestGuide,
  renderUpdate,
  stillApplies,
  type FrameUpdate,
} from '#page/guides/frame-updates';
import { changeGuide, changeOpenGuide, currentAuthor } from '#page/guides/open-guide';
import { isSamePicture } from '#page/guides/records';
import { isOpen, updateAndSaveGuide } from '#page/guides/saving';
import { openDialog } from '#page/hub/dialogs';
import { runJob } from '#page/hub/jobs/run-job';
import { setTopNotification } from '#page/hub/messages';
import { currentHub } from '#page/hub/store';
import { currentTranslation } from '#page/ui/text/translation';

/** The crop of the picture that a frame had when it was offered. */
interface CroppedPicture {
  readonly index: number;
  readonly original: Blob;
  readonly cropped: Blob;
}

export async function handleAutoCrop(
  guideId: string,
  sourceFrameIndex: number,
  cropInfo: CropInfo,
): Promise<void> {
  const guide = currentHub().currentGuide;
  if (guide?.id !== guideId) return;
  const shown = shownFrames(guide);
  const isCandidate = await Promise.all(
    guide.frames.map(
      async ({ sourceImage }, index) =>
        index !== sourceFrameIndex && shown.has(index) && hasOriginalSize(sourceImage, cropInfo),
    ),
  );
  if (!isOpen(guide)) return;
  const matchingFrameIndices = [...isCandidate.keys()].filter((index) => isCandidate[index]);
  if (!matchingFrameIndices.length) {
    const message = currentTranslation().t('app.notifications.autoCrop.noMatchesMessage');
    return setTopNotification({ type: 'info', message });
  }
  openDialog('massCrop', {
    guide,
    matchingFrameIndices,
    cropInfo,
    onConfirm: (indices) => handleConfirmMassCrop(guide, indices, cropInfo),
  });
}

async function hasOriginalSize(picture: Blob, crop: CropInfo): Promise<boolean> {
  const size = await pictureSize(picture).catch((error: unknown) => {
    console.warn('A picture cannot be measured for the mass crop:', error);
  });
  return size?.width === crop.originalWidth && size.height === crop.originalHeight;
}

/** `offered` is the guide as the dialog showed it. A frame that has another picture by now is not cropped. */
export async function handleConfirmMassCrop(
  offered: Guide,
  indices: readonly number[],
  crop: CropInfo,
): Promise<void> {
  const { t } = currentTranslation();
  const author = currentAuthor();
  const summaryOf = (count: number) => t('app.notifications.autoCrop.successMessage', count);
  const outcome = await runJob({
    title: t('app.notifications.autoCrop.processingTitle'),
    message: t('app.notifications.autoCrop.processingMessage'),
    display: { kind: 'message' },
    run: async () =>
      cropFrames(offered.id, await cropPictures(offered, indices, crop), crop, author),
    completed: (count) => ({ title: 'Completado', message: summaryOf(count) }),
    failed: (cause) => ({
      title: 'Error',
      message: messageOf(cause) || 'Error desconocido al procesar recorte masivo.',
    }),
  });
  if (!outcome.isOwnerPresent) return;
  if (outcome.status === 'failed')
    setTopNotification({ type: 'error', message: 'Error al procesar recorte masivo' });
  if (outcome.status === 'completed')
    setTopNotification({
      type: outcome.result ? 'success' : 'info',
      message: summaryOf(outcome.result),
    });
}

function cropPictures({ frames }: Guide, indices: readonly number[], crop: CropInfo) {
  const chosen = [...frames.entries()].filter(([index]) => indices.includes(index));
  return Promise.all(
    chosen.map(async ([index, { sourceImage: original }]): Promise<CroppedPicture> => {
      const { picture } = await transformPicture(original, { crop });
      return { index, original, cropped: picture };
    }),
  );
}

/** Returns how many frames were cropped. */
async function cropFrames(
  guideId: string,
  pictures: readonly CroppedPicture[],
  crop: CropInfo,
  author: Author,
): Promise<number> {
  // Repeats if one of the frames is edited while they are rendered: all of them go into one save.
  for (;;) {
    const guide = await readLatestGuide(guideId);
    const renderings = pictures.flatMap(({ index, original, cropped }) => {
      const frame = guide?.frames[index];
      if (!frame || !isSamePicture(frame.sourceImage, original)) return [];
      return [renderUpdate(index, frame, cropFrame(frame, crop, cropped))];
    });
    if (!renderings.length) return 0;
    if (await save(guideId, await Promise.all(renderings), crop, author)) return renderings.length;
  }
}

/** Applies all updates, as one version of the guide, or none. Returns which. */
async function save(
  id: string,
  updates: readonly FrameUpdate[],
  crop: CropInfo,
  author: Author,
): Promise<boolean> {
  let isApplied = false;
  const change = (guide: Guide): Guide => {
    isApplied = updates.every((update) => stillApplies(guide, update));
    if (!isApplied) return guide;
    return updates.reduce(
      (changed, update) => cropClickPoints(applyUpdate(changed, update), update.index, crop),
      guide,
    );
  };
  if (isOpen({ id })) {
    // In memory first: a save that fails says so itself, and the crop stays for the next one.
    changeOpenGuide(change);
    if (isApplied) await updateAndSaveGuide((guide) => guide);
    return isApplied;
  }
  const modifiedAt = new Date().toISOString();
  await changeGuide(id, (guide) => {
    const changed = change(guide);
    return isApplied ? addHistoryEntry({ ...changed, modifiedAt }, author, modifiedAt) : guide;
  });
  return isApplied;
}
