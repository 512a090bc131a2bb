import type { Annotation } from '#model/annotation/annotation';
import type { CarryOver } from '#model/annotation/editor-entry';
import type { EditedFrame } from '#model/guide/frames/edited-frame';
import type { Frame } from '#model/guide/guide';
import { EDITOR_BADGE } from '#page/drawing/annotations/draw';
import { renderFrameWithAnnotations } from '#page/drawing/render-frame';
import { readLatestGuide } from '#page/guides/frame-updates';
import { isSamePicture } from '#page/guides/records';
import { currentTranslation } from '#page/ui/text/translation';

/** The frame on which the image editor was opened, and the way from its picture to the edited one. */
export interface EditOrigin {
  readonly frame: Frame;
  readonly carryOver?: CarryOver;
}

interface Target {
  readonly guideId: string;
  readonly frameIndex: number;
}

/**
 * Adds the blurs that auto-blur has put on a frame since the editor was opened on it. A save would erase them.
 * Throws like `lateBlurs`.
 */
export async function withLateBlurs(
  target: Target,
  edited: EditedFrame,
  { frame: opened, carryOver = (annotations) => annotations }: EditOrigin,
): Promise<EditedFrame> {
  const knownIds = new Set(edited.frame.annotations.map(({ id }) => id));
  let merged = edited;
  // Repeats if another one arrives during the rendering.
  for (;;) {
    const late = (await lateBlurs(target, opened)).filter(({ id }) => !knownIds.has(id));
    if (!late.length) return merged;
    for (const { id } of late) knownIds.add(id);
    const annotations = [...merged.frame.annotations, ...carryOver(late)];
    const frame = { ...merged.frame, annotations };
    const renderedImage = await renderFrameWithAnnotations(frame, { badge: EDITOR_BADGE });
    merged = { ...merged, frame, renderedImage };
  }
}

/**
 * The blurs that a frame has got since the editor was opened on it.
 * Throws if it has another picture by now: the editor's would bring back what a mass crop has cut off.
 */
export async function lateBlurs(
  { guideId, frameIndex }: Target,
  opened: Frame,
): Promise<readonly Annotation[]> {
  const present = (await readLatestGuide(guideId))?.frames[frameIndex];
  if (!present) return [];
  const isSame =
    isSamePicture(present.sourceImage, opened.sourceImage) ||
    (await haveSameBytes(present.sourceImage, opened.sourceImage));
  if (!isSame) throw new Error(currentTranslation().t('imageEditor.errors.stepChanged'));
  const knownIds = new Set(opened.annotations.map(({ id }) => id));
  return present.annotations.filter(({ type, id }) => type === 'blur' && !knownIds.has(id));
}

/** A record of an older version has new Blobs at each reading. */
async function haveSameBytes(one: Blob, other: Blob): Promise<boolean> {
  if (one.size !== other.size) return false;
  const [bytes, otherBytes] = await Promise.all([one.bytes(), other.bytes()]);
  return bytes.every((byte, at) => byte === otherBytes[at]);
}
