import type { ClickPoint, Frame, Guide } from '../guide';

/** What the image editor saves. */
export interface EditedFrame {
  readonly frame: Frame;
  /** The frame with its annotations drawn in, without the click marker. */
  readonly renderedImage: Blob;
  readonly clickPoint: ClickPoint | null;
}

/** Steps with their pictures: a guide, or what will be added to one. */
export type IllustratedSteps = Pick<Guide, 'steps' | 'frames' | 'renderedFrames'>;

/** The frame that a step showed when it was opened for editing. */
export interface FrameTarget {
  readonly stepId: string;
  readonly frameIndex: number;
}

export function stillShows(guide: Guide, { stepId, frameIndex }: FrameTarget): boolean {
  return guide.steps.some((step) => step.id === stepId && step.frameIndex === frameIndex);
}

/** Replaces a frame, its rendered picture, and the click of the step for which it was edited. */
export function withEditedFrame<T extends IllustratedSteps>(
  guide: T,
  target: FrameTarget,
  edited: EditedFrame,
): T {
  const { stepId, frameIndex } = target;
  const { frame, renderedImage, clickPoint } = edited;
  return {
    ...withRenderedFrame(guide, frameIndex, frame, renderedImage),
    steps: guide.steps.map((step) => (step.id === stepId ? { ...step, clickPoint } : step)),
  };
}

export function withRenderedFrame<T extends IllustratedSteps>(
  guide: T,
  frameIndex: number,
  frame: Frame,
  renderedImage: Blob,
): T {
  return {
    ...guide,
    frames: guide.frames.with(frameIndex, frame),
    // Older guides may lack rendered pictures at the end of the list.
    renderedFrames: guide.frames.map((_, at) =>
      at === frameIndex ? renderedImage : (guide.renderedFrames[at] ?? new Blob([])),
    ),
  };
}
