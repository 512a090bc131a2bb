/*
 * Crops each step's picture around its click and puts the results into the guide. The crops are
 * computed in parallel from the guide as given, then applied one after another, each to the result
 * of the one before. Steps without a picture or a click point are left as they are.
 */
import type { IllustratedSteps } from '#model/guide/frames/edited-frame';
import { applyFocusChange } from '#model/guide/frames/focus';
import type { GuideStep } from '#model/guide/guide';
import { applyFocusToFrame } from '#page/drawing/focus';
import type { Job } from '#page/hub/jobs/run-job';
import { currentTranslation } from '#page/ui/text/translation';

/** Crops the picture of every step around its click. If that fails, all pictures stay whole. */
export async function applyAutoFocus<T extends IllustratedSteps>(guide: T, job: Job): Promise<T> {
  job.report({ status: currentTranslation().t('app.loader.applyingFocus') });
  try {
    // One failed crop rejects the whole batch before any change is applied, so the guide returned
    // below is untouched.
    const changes = await Promise.all(guide.steps.map((step) => focusStep(guide, step)));
    return changes
      .filter((focused) => focused !== undefined)
      .reduce((result, { stepId, change }) => applyFocusChange(result, stepId, change), guide);
  } catch (cause) {
    console.error('Error applying auto-focus:', cause);
    return guide;
  }
}

async function focusStep(guide: IllustratedSteps, { id, frameIndex, clickPoint }: GuideStep) {
  // A step without a `frameIndex` looks up index -1, which gives undefined and skips it.
  const frame = guide.frames[frameIndex ?? -1];
  if (!frame || !clickPoint) return undefined;
  const change = await applyFocusToFrame(frame, clickPoint);
  // Without annotations, one JPEG serves as source and rendering.
  const renderedImage = frame.annotations.length ? change.renderedImage : change.frame.sourceImage;
  return { stepId: id, change: { ...change, renderedImage } };
}
