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
