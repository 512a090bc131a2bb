import { fieldsOf } from './fields';
import type { Guide, GuideStep } from './guide';

/** Others, such as folder or favourite, are saved separately. */
const contentFields = fieldsOf('edit');

export function hasSameContent(one: Guide, other: Guide): boolean {
  return contentFields.every((field) => isEqual(one[field], other[field]));
}

/**
 * Returns `guide` with the content of `copy`, an earlier state of it, but with its pictures as they are now: those of
 * the copy show what was blurred or cut off since.
 */
export function withContentOf(guide: Guide, copy: Guide): Guide {
  const { frames, renderedFrames } = guide;
  const present = new Map(guide.steps.map((step) => [step.id, step]));
  const isCropped = ({ frameIndex }: GuideStep) =>
    frames[frameIndex ?? -1]?.sourceImage !== copy.frames[frameIndex ?? -1]?.sourceImage;
  const steps = copy.steps.map((step) => {
    const { frameIndex, clickPoint, youtubeVideoId } = present.get(step.id) ?? {
      ...step,
      // A deleted step has missed where the crop has moved its click.
      clickPoint: isCropped(step) ? null : step.clickPoint,
    };
    return { ...step, frameIndex, clickPoint, youtubeVideoId };
  });
  const content = Object.fromEntries(contentFields.map((field) => [field, copy[field]]));
  return { ...guide, ...content, steps, frames, renderedFrames };
}

/** Deep equality in which missing, `undefined` and `null` are equal. Blobs compare by reference. */
function isEqual(one: unknown, other: unknown): boolean {
  if (Object.is(one, other) || (one == null && other == null)) return true;
  if (!isRecord(one) || !isRecord(other)) return false;
  if (Array.isArray(one) && Array.isArray(other) && one.length !== other.length) return false;
  return Object.keys({ ...one, ...other }).every((name) =>
    isEqual(Reflect.get(one, name), Reflect.get(other, name)),
  );
}

function isRecord(value: unknown): value is object {
  return typeof value === 'object' && value !== null && !(value instanceof Blob);
}
