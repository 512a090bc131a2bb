/** Giving steps their pictures. Frames are only ever appended, since steps refer to them by index. */
import type { Frame, Guide, GuideStep } from '../guide';

/** Appends a frame and its rendering at the same index, which is then the last of both lists. */
export function appendFrame(guide: Guide, frame: Frame, rendered = frame.sourceImage): Guide {
  // The lists of a damaged guide can differ in length, and its steps can point past their end.
  const length = Math.max(guide.frames.length, guide.renderedFrames.length);
  const missing = new Blob([]);
  const frames = Array.from(
    { length },
    (_, index) => guide.frames[index] ?? { sourceImage: missing, annotations: [] },
  );
  const renderedFrames = Array.from(
    { length },
    (_, index) => guide.renderedFrames[index] ?? missing,
  );
  return {
    ...guide,
    steps: guide.steps.map((step) =>
      (step.frameIndex ?? -1) >= length ? { ...step, frameIndex: null } : step,
    ),
    frames: [...frames, frame],
    renderedFrames: [...renderedFrames, rendered],
  };
}

/** Gives a step a new picture, or the thumbnail of a YouTube video. It keeps its click point. */
export function setStepImage(
  guide: Guide,
  id: string,
  picture: Blob,
  youtubeVideoId?: string,
): Guide {
  if (!guide.steps.some((step) => step.id === id)) return guide;
  const extended = appendFrame(guide, { sourceImage: picture, annotations: [] });
  return replaceStep(extended, id, ({ youtubeVideoId: _previous, ...step }) => ({
    ...step,
    frameIndex: extended.frames.length - 1,
    ...(youtubeVideoId && { youtubeVideoId }),
  }));
}

export function removeStepImage(guide: Guide, id: string): Guide {
  return replaceStep(
    guide,
    id,
    ({ frameIndex: _frame, clickPoint: _click, youtubeVideoId: _video, ...step }) => step,
  );
}

function replaceStep(guide: Guide, id: string, replace: (step: GuideStep) => GuideStep): Guide {
  return { ...guide, steps: guide.steps.map((step) => (step.id === id ? replace(step) : step)) };
}
