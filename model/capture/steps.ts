/** How the pictures of a recording become steps. */
import type { Size } from '../geometry';
import { clickOnPicture } from '../guide/frames/click-on-picture';
import type { ClickPoint, GuideStep } from '../guide/guide';
import type { StepTexts } from '../guide/steps/default-texts';
import type { ClickFrame } from './records';

/** A frame's own size, which differs from the video's when it was cropped to a window. */
export function frameSize(frame: Partial<Size>, video: Size): Size {
  return { width: frame.width || video.width, height: frame.height || video.height };
}

/** A frame's click in fractions of its size, or null if it has none within its edges. */
export function normalizeClick(frame: ClickFrame, video: Size): ClickPoint | null {
  if (!frame.clickPoint) return null;
  const { width, height } = frameSize(frame, video);
  // A size of zero gives NaN or Infinity, which are outside too.
  return clickOnPicture({ x: frame.clickPoint.x / width, y: frame.clickPoint.y / height });
}

/** The title of a step for which nobody has written one. The frame may come from a request that nothing has checked. */
export function defaultTitleKey(
  frame: { readonly isEnterPress?: unknown; readonly isRightClick?: unknown } = {},
) {
  if (frame.isEnterPress) return 'recorder.enterStepDescription';
  if (frame.isRightClick) return 'recorder.rightClickStepDescription';
  return 'recorder.defaultStepDescription';
}

/** Whether any of these steps was made from the recording. The ids of its steps contain its own. */
export function includesStepsOf(
  recordingId: string,
  steps: readonly Partial<Pick<GuideStep, 'id'>>[],
): boolean {
  return steps.some(({ id }) => id?.includes(`_${recordingId}_`));
}

/** Consecutive frames, and the texts that were written for them. */
export interface DescribedFrames {
  readonly frames: readonly ClickFrame[];
  readonly texts: readonly StepTexts[];
}

interface StepOptions {
  readonly video: Size;
  /** Each step's id is this, "_" and its index. */
  readonly idBase: string;
  /** For a frame that has neither a written text nor a typed one. */
  readonly defaultTitleOf: (frame: ClickFrame | undefined) => string;
}

/**
 * Pairs texts and frames within each group, so that a group with too few or too many texts leaves the others in
 * place. A frame without a text gets the default one, and a text without a frame no picture.
 */
export function pairSteps(
  groups: readonly DescribedFrames[],
  { video, idBase, defaultTitleOf }: StepOptions,
): readonly GuideStep[] {
  const steps: GuideStep[] = [];
  let frameIndex = 0;
  for (const { frames, texts } of groups) {
    for (let index = 0; index < Math.max(frames.length, texts.length); index++) {
      const frame = frames[index];
      steps.push({
        id: `${idBase}_${steps.length}`,
        title: texts[index]?.title ?? (frame?.description || defaultTitleOf(frame)),
        description: texts[index]?.description ?? '',
        ...(frame && { frameIndex: frameIndex++ }),
        clickPoint: frame ? normalizeClick(frame, video) : null,
        isNumbered: true,
        stepType: 'normal',
      });
    }
  }
  return steps;
}
