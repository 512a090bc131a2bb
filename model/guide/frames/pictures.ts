import type { Annotation } from '../../annotation/annotation';
import type { Frame, Guide } from '../guide';

type Pictures<Picture> = Pick<Guide<Picture>, 'frames' | 'renderedFrames'>;

/** Maps every picture in a guide's frames and rendered frames, including image annotations. */
export function changePictures<From, To>(
  guide: Pictures<From>,
  change: (picture: From) => To,
): Pictures<To> {
  const annotated = (annotations: readonly Annotation<From>[]): readonly Annotation<To>[] =>
    annotations.map((a) => (a.type === 'image' ? { ...a, src: change(a.src) } : a));
  const frame = (old: Frame<From>): Frame<To> => {
    const { sourceImage, annotations, originalImage, originalAnnotations, ...rest } = old;
    return {
      ...rest,
      sourceImage: change(sourceImage),
      annotations: annotated(annotations),
      ...(originalImage && { originalImage: change(originalImage) }),
      ...(originalAnnotations && { originalAnnotations: annotated(originalAnnotations) }),
    };
  };
  return { frames: guide.frames.map(frame), renderedFrames: guide.renderedFrames.map(change) };
}

/** Every picture of a guide, those in its annotations included. */
export function picturesOf<Picture>(guide: Pictures<Picture>): readonly Picture[] {
  const found: Picture[] = [];
  changePictures(guide, (picture) => found.push(picture));
  return found;
}

/** The indices of the frames that steps show. */
export function shownFrames({ steps }: Pick<Guide, 'steps'>): ReadonlySet<number> {
  return new Set(steps.flatMap(({ frameIndex }) => frameIndex ?? []));
}

/**
 * Empties the frames that no step shows any more: what a user has deleted must not stay in a file. Both lists keep
 * their length, since steps refer to frames by index.
 */
export function withoutHiddenFrames(guide: Guide): Guide {
  const shown = shownFrames(guide);
  const missing = new Blob([]);
  return {
    ...guide,
    frames: guide.frames.map((frame, index) =>
      shown.has(index) ? frame : { sourceImage: missing, annotations: [] },
    ),
    renderedFrames: guide.renderedFrames.map((picture, index) =>
      shown.has(index) ? picture : missing,
    ),
  };
}
