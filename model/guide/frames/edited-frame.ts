import type { ClickPoint, Frame, Guide } from '../guide';

/** What the image editor saves. */
export interface EditedFrame {
  readonly frame: Frame;
  /** The frame with its annotations drawn in, without the click marker. */
  readonly renderedImage: Blob;
  readonly clickPoint: ClickPoint | null;
}

/** The frame that a step showed when it was opened for editing. */
export interface FrameTarget {
  readonly stepId: string;
  readonly frameIndex: number;
}

export function stillShows(guide: Guide, { stepId, frameIndex }: FrameTarget): boolean {
  return guide.steps.some((step) => step.id === stepId && step.frameIndex === frameIndex);
}

/** Replaces a frame, its rendered picture, and the click of the step for which it was edited. */
export function withEditedFrame(guide: Guide, target: FrameTarget, edited: EditedFrame): Guide {
  const { stepId, frameIndex } = target;
  const { frame, renderedImage, clickPoint } = edited;
  return {
    ...withRenderedFrame(guide, frameIndex, frame, renderedImage),
    steps: guide.steps.map((step) => (step.id === stepId ? { ...step, clickPoint } : step)),
  };
}

export function withRenderedFrame(
  guide: Guide,
  frameIndex: number,
  frame: Frame,
  renderedImage: Blob,
): Guide {
  return {
    ...guide,
    frames: guide.frames.with(frameIndex, frame),
    // Older guides may lack rendered pictures at the end of the list.
    renderedFrames: guide.frames.map((_, at) =>
      at === frameIndex ? renderedImage : (guide.renderedFrames[at] ?? new Blob([])),
    ),
  };
}
