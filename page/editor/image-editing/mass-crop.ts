/** Offers a crop for the other frames of the same size, applies it to the chosen ones, and takes it back. */
import { moveAnnotation } from '#model/annotation/transform';
import { messageOf } from '#model/errors';
import { cropClickPoints, cropFrame, type CropInfo } from '#model/guide/frames/mass-crop';
import { shownFrames } from '#model/guide/frames/pictures';
import type { ClickPoint, Frame, Guide } from '#model/guide/guide';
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
import { setError, setTopNotification } from '#page/hub/messages';
import { currentHub } from '#page/hub/store';
import { currentTranslation } from '#page/ui/text/translation';

/** The crop of the picture that a frame had when it was offered. */
interface CroppedPicture {
  readonly index: number;
  readonly original: Blob;
  readonly cropped: Blob;
}

/** What a mass crop has replaced. */
export interface CroppedFrame {
  readonly index: number;
  readonly crop: CropInfo;
  readonly before: Frame;
  readonly renderedBefore: Blob;
  readonly clicksBefore: ReadonlyMap<string, ClickPoint | null | undefined>;
  readonly after: Frame;
}

/** A crop that the user has chosen to apply to other frames. */
interface MassCrop {
  /** Whether the edited picture has this crop. */
  readonly isInEffect: () => boolean;
  readonly done: Promise<readonly CroppedFrame[]>;
}

/** The mass crops of one image editor. Each goes with the crop in the edited picture, which can be undone or lost. */
export class MassCrops {
  readonly #guideId: string;
  /** The user may be signed out when the editor is left. */
  readonly #author = currentAuthor();
  #applied: readonly MassCrop[] = [];
  #isDiscarded = false;

  constructor(guideId: string) {
    this.#guideId = guideId;
  }

  /** The frames get their size back from crops that were undone, and only then are compared with this one's. */
  async offer(
    sourceFrameIndex: number,
    cropInfo: CropInfo,
    isInEffect: () => boolean,
  ): Promise<void> {
    await this.takeBackUndone();
    await handleAutoCrop(this.#guideId, sourceFrameIndex, cropInfo, {
      isWanted: () => !this.#isDiscarded && isInEffect(),
      onConfirm: (done) => (this.#applied = [...this.#applied, { isInEffect, done }]),
    });
  }

  takeBackUndone(): Promise<void> {
    return this.#takeBack(({ isInEffect }) => !isInEffect());
  }

  /** The edited picture is not saved. */
  discard(): Promise<void> {
    this.#isDiscarded = true;
    return this.#takeBack(() => true);
  }

  #takeBack(isOver: (crop: MassCrop) => boolean): Promise<void> {
    const over = this.#applied.filter(isOver);
    this.#applied = this.#applied.filter((crop) => !over.includes(crop));
    const crops = over.map(({ done }) => done);
    return handleUndoMassCrops(this.#guideId, crops, this.#author);
  }
}

interface OfferOptions {
  /** Whether to offer the crop still, once the frames are measured. */
  isWanted?(): boolean;
  /** Gets what the user has chosen to crop, once that is done. */
  onConfirm?(done: Promise<readonly CroppedFrame[]>): void;
}

export async function handleAutoCrop(
  guideId: string,
  sourceFrameIndex: number,
  cropInfo: CropInfo,
  { isWanted = () => true, onConfirm }: OfferOptions = {},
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
  if (!isOpen(guide) || !isWanted()) return;
  const matchingFrameIndices = [...isCandidate.keys()].filter((index) => isCandidate[index]);
  if (!matchingFrameIndices.length) {
    const message = currentTranslation().t('app.notifications.autoCrop.noMatchesMessage');
    return setTopNotification({ type: 'info', message });
  }
  openDialog('massCrop', {
    guide,
    matchingFrameIndices,
    cropInfo,
    onConfirm(indices) {
      const done = handleConfirmMassCrop(guide, indices, cropInfo);
      onConfirm?.(done);
    },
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
): Promise<readonly CroppedFrame[]> {
  const { t } = currentTranslation();
  const author = currentAuthor();
  const summaryOf = (count: number) => t('app.notifications.autoCrop.successMessage', count);
  const outcome = await runJob({
    title: t('app.notifications.autoCrop.processingTitle'),
    message: t('app.notifications.autoCrop.processingMessage'),
    display: { kind: 'message' },
    hidesInGuide: offered.id,
    run: async () =>
      cropFrames(offered.id, await cropPictures(offered, indices, crop), crop, author),
    completed: ({ length }) => ({ title: 'Completado', message: summaryOf(length) }),
    failed: (cause) => ({
      title: 'Error',
      message: messageOf(cause) || 'Error desconocido al procesar recorte masivo.',
    }),
  });
  const cropped = outcome.status === 'completed' ? outcome.result : [];
  if (!outcome.isOwnerPresent) return cropped;
  if (outcome.status === 'failed')
    setTopNotification({ type: 'error', message: 'Error al procesar recorte masivo' });
  if (outcome.status === 'completed')
    setTopNotification({
      type: cropped.length ? 'success' : 'info',
      message: summaryOf(cropped.length),
    });
  return cropped;
}

/** Stores what these crops have replaced again, the last one first. Blurs that were added since stay. */
export async function handleUndoMassCrops(
  guideId: string,
  crops: readonly Promise<readonly CroppedFrame[]>[],
  author = currentAuthor(),
): Promise<void> {
  try {
    for (const crop of crops.toReversed()) await restoreFrames(guideId, await crop, author);
  } catch (error) {
    console.error('[Editor] The mass crop could not be taken back:', error);
    setError(currentTranslation().t('app.error.title'), error);
  }
}

async function restoreFrames(
  guideId: string,
  cropped: readonly CroppedFrame[],
  author: Author,
): Promise<void> {
  // Repeats if auto-blur reaches one of the frames meanwhile.
  for (;;) {
    const guide = await readLatestGuide(guideId);
    const restorations = cropped.flatMap((one) => {
      const present = guide?.frames[one.index];
      const isCropped = present && isSamePicture(present.sourceImage, one.after.sourceImage);
      return isCropped ? [restore(present, one)] : [];
    });
    const clicks = new Map(cropped.flatMap(({ clicksBefore }) => [...clicksBefore]));
    const restoreClicks = (changed: Guide): Guide => ({
      ...changed,
      steps: changed.steps.map((step) =>
        clicks.has(step.id) ? { ...step, clickPoint: clicks.get(step.id) } : step,
      ),
    });
    if (!restorations.length) return;
    if (await save(guideId, await Promise.all(restorations), restoreClicks, author)) return;
  }
}

async function restore(present: Frame, cropped: CroppedFrame): Promise<FrameUpdate> {
  const { index, crop, before, renderedBefore, after } = cropped;
  const known = new Set(after.annotations.map(({ id }) => id));
  const late = present.annotations.filter(({ type, id }) => type === 'blur' && !known.has(id));
  if (!late.length)
    return { index, previous: present, frame: before, renderedImage: renderedBefore };
  const moved = late.map((blur) => moveAnnotation(blur, crop));
  return renderUpdate(index, present, {
    ...before,
    annotations: [...before.annotations, ...moved],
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

async function cropFrames(
  guideId: string,
  pictures: readonly CroppedPicture[],
  crop: CropInfo,
  author: Author,
): Promise<CroppedFrame[]> {
  // Repeats if one of the frames is edited while they are rendered: all of them go into one save.
  for (;;) {
    const guide = await readLatestGuide(guideId);
    const renderings = pictures.flatMap(({ index, original, cropped }) => {
      const frame = guide?.frames[index];
      if (!frame || !isSamePicture(frame.sourceImage, original)) return [];
      return [renderUpdate(index, frame, cropFrame(frame, crop, cropped))];
    });
    if (!renderings.length) return [];
    const updates = await Promise.all(renderings);
    const cropClicks = (changed: Guide) =>
      updates.reduce((cropped, { index }) => cropClickPoints(cropped, index, crop), changed);
    const replaced = await save(guideId, updates, cropClicks, author);
    if (replaced)
      return updates.map(({ index, previous, frame }) => ({
        index,
        crop,
        before: previous,
        renderedBefore: replaced.renderedFrames[index] ?? new Blob([]),
        clicksBefore: new Map(
          replaced.steps
            .filter((step) => step.frameIndex === index)
            .map(({ id, clickPoint }) => [id, clickPoint]),
        ),
        after: frame,
      }));
  }
}

/** Applies all updates, as one version of the guide, or none. Returns the guide from before, if it was changed. */
async function save(
  id: string,
  updates: readonly FrameUpdate[],
  changeClicks: (guide: Guide) => Guide,
  author: Author,
): Promise<Guide | undefined> {
  let replaced: Guide | undefined;
  const change = (guide: Guide): Guide => {
    const isApplicable = updates.every((update) => stillApplies(guide, update));
    replaced = isApplicable ? guide : undefined;
    return isApplicable ? changeClicks(updates.reduce(applyUpdate, guide)) : guide;
  };
  if (isOpen({ id })) {
    // In memory first: a save that fails says so itself, and the change stays for the next one.
    changeOpenGuide(change);
    if (replaced) await updateAndSaveGuide((guide) => guide);
    return replaced;
  }
  const modifiedAt = new Date().toISOString();
  await changeGuide(id, (guide) => {
    const changed = change(guide);
    return replaced ? addHistoryEntry({ ...changed, modifiedAt }, author, modifiedAt) : guide;
  });
  return replaced;
}
