/** For background work that redraws frames while the user may edit them, leave their guide, or open it again. */
import { withRenderedFrame } from '#model/guide/frames/edited-frame';
import { picturesOf } from '#model/guide/frames/pictures';
import type { Frame, Guide } from '#model/guide/guide';
import { renderFrameWithAnnotations } from '#page/drawing/render-frame';
import { hidingEnded } from '#page/hub/jobs/hiding';
import { currentHub } from '#page/hub/store';
import { isSamePicture } from './records';
import { isOpen } from './saving';
import { getGuideById } from './store';

export interface FrameUpdate {
  readonly index: number;
  /** The frame from which it was made. */
  readonly previous: Frame;
  readonly frame: Frame;
  readonly renderedImage: Blob;
}

/** The open guide if it has this id, or else the stored one. Undefined if it was deleted. */
export async function readLatestGuide(id: string): Promise<Guide | undefined> {
  const stored = isOpen({ id }) ? undefined : await getGuideById(id);
  return isOpen({ id }) ? currentHub().currentGuide : (stored ?? undefined);
}

/** The same, once every blur or crop that is on its way to its pictures has arrived: for a copy that leaves the program. */
export async function readFinishedGuide(id: string): Promise<Guide | undefined> {
  await hidingEnded([id]);
  return readLatestGuide(id);
}

export async function renderUpdate(
  index: number,
  previous: Frame,
  frame: Frame,
): Promise<FrameUpdate> {
  return { index, previous, frame, renderedImage: await renderFrameWithAnnotations(frame) };
}

/** False if the frame was edited meanwhile: the update would undo that, and has to be made anew. */
export function stillApplies(guide: Guide, { index, previous }: FrameUpdate): boolean {
  const present = guide.frames[index];
  if (!present || JSON.stringify(present) !== JSON.stringify(previous)) return false;
  const picturesIn = (frame: Frame) => picturesOf({ frames: [frame], renderedFrames: [] });
  const before = picturesIn(previous);
  return picturesIn(present).every((picture, at) => isSamePicture(picture, before[at]));
}

export function applyUpdate(guide: Guide, { index, frame, renderedImage }: FrameUpdate): Guide {
  return withRenderedFrame(guide, index, frame, renderedImage);
}
