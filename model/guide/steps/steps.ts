/** Adding, moving and removing steps. An operation on a step that is gone returns the guide unchanged. */
import type { Guide, GuideStep } from '../guide';
import { changeStep, isStepOn } from '../switches';
import { timeId } from '../time-id';
import type { StepTexts } from './default-texts';
import { appendFrame } from './step-images';

export function findStep(guide: Guide, id: string): GuideStep | undefined {
  return guide.steps.find((step) => step.id === id);
}

export function newStepId(): string {
  return timeId('step_');
}

export function blankStep(texts: StepTexts, id = newStepId()): GuideStep {
  return { id, ...texts, clickPoint: null, isNumbered: true, stepType: 'normal', isSubStep: false };
}

/** A step that stands for another guide, which supplies its texts. */
export function embeddedGuideStep(embeddedGuideId: string): GuideStep {
  const step = blankStep({ title: '', description: '' });
  return { ...step, stepType: 'embedded_guide', embeddedGuideId };
}

/** Inserts steps after a step, or first for `undefined`. If that step is gone, they go to the end. */
export function insertSteps(
  guide: Guide,
  afterStepId: string | undefined,
  added: readonly GuideStep[],
): Guide {
  const { steps } = guide;
  const anchor = steps.findIndex((step) => step.id === afterStepId);
  const index = afterStepId !== undefined && anchor < 0 ? steps.length : anchor + 1;
  return { ...guide, steps: steps.toSpliced(index, 0, ...added) };
}

/** Inserts a step with a new frame that shows this picture. */
export function insertPictureStep(
  guide: Guide,
  afterStepId: string | undefined,
  step: GuideStep,
  picture: Blob,
): Guide {
  const extended = appendFrame(guide, { sourceImage: picture, annotations: [] });
  return insertSteps(extended, afterStepId, [{ ...step, frameIndex: extended.frames.length - 1 }]);
}

/** Inserts a copy after the step. The copy has its own frame, so that each can be annotated alone. */
export function duplicateStep(guide: Guide, id: string, copyId: string): Guide {
  const step = findStep(guide, id);
  if (!step) return guide;
  const copy = { ...step, id: copyId };
  if (step.frameIndex == null) return insertSteps(guide, id, [copy]);

  const frame = guide.frames[step.frameIndex];
  const rendered = guide.renderedFrames[step.frameIndex];
  if (!frame || !rendered) {
    console.warn('Frame data not found for duplication, duplicating step without image.');
    const { frameIndex: _frameIndex, clickPoint: _clickPoint, ...withoutImage } = copy;
    return insertSteps(guide, id, [withoutImage]);
  }
  const extended = appendFrame(guide, { ...frame }, rendered);
  return insertSteps(extended, id, [{ ...copy, frameIndex: extended.frames.length - 1 }]);
}

/** Removes one step. If it is a main step, the sub-step right after it takes its place as one. */
export function deleteStep(guide: Guide, id: string): Guide {
  const index = guide.steps.findIndex((step) => step.id === id);
  const step = guide.steps[index];
  if (!step) return guide;
  const remaining = guide.steps.toSpliced(index, 1);
  return { ...guide, steps: isStepOn(step, 'isSubStep') ? remaining : promote(remaining, index) };
}

/** Removes several steps. Their sub-steps join the main step above; only one left first is promoted. */
export function deleteSteps(guide: Guide, ids: ReadonlySet<string>): Guide {
  const remaining = guide.steps.filter((step) => !ids.has(step.id));
  return { ...guide, steps: promote(remaining, 0) };
}

/** Takes a step out and puts it back at `index` of the shortened list, which is where it ends up. */
export function moveStep(guide: Guide, id: string, index: number): Guide {
  const step = findStep(guide, id);
  if (!step) return guide;
  const others = guide.steps.filter((other) => other !== step);
  return { ...guide, steps: promote(others.toSpliced(index, 0, step), 0) };
}

/** Switches between main step and sub-step. The first step can only become a main step. */
export function switchLevel(guide: Guide, id: string): Guide {
  const step = findStep(guide, id);
  if (!step) return guide;
  const isSubStep = !isStepOn(step, 'isSubStep');
  return isSubStep && step === guide.steps[0] ? guide : changeStep(guide, id, { isSubStep });
}

/** Makes the step at `index` a main step. */
function promote(steps: readonly GuideStep[], index: number): readonly GuideStep[] {
  const step = steps[index];
  return step?.isSubStep ? steps.with(index, { ...step, isSubStep: false }) : steps;
}
