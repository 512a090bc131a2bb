import type { Annotation } from '../../annotation/annotation';
import type { Guide } from '../guide';
import { isStepOn } from '../switches';
import { shownFrames } from './pictures';

/** Whether a guide hides steps or covers parts of their pictures, all of which its guide file still holds. */
export function hidesAnything(guide: Guide): boolean {
  const shown = shownFrames(guide);
  return (
    guide.steps.some((step) => isStepOn(step, 'hiddenFromExport')) ||
    guide.frames.some(
      ({ annotations, originalAnnotations = [] }, index) =>
        shown.has(index) && [...annotations, ...originalAnnotations].some(covers),
    )
  );
}

function covers(annotation: Annotation): boolean {
  const isShape = annotation.type === 'rectangle' || annotation.type === 'circle';
  return annotation.type === 'blur' || (isShape && Boolean(annotation.fill));
}
