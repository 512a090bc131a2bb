/** Applying one crop to further frames of the same size. */
import { cropAnnotations } from '../../annotation/transform';
import type { Rect } from '../../geometry';
import type { ClickPoint, Frame, Guide, GuideStep } from '../guide';
import { clickOnPicture } from './click-on-picture';
import { clickInWindow, withoutFocus } from './focus';

/** A crop, in pixels of a picture that was this large before it. */
export interface CropInfo extends Rect {
  readonly originalWidth: number;
  readonly originalHeight: number;
}

/** `cropped` is the crop of the frame's picture. */
export function cropFrame(frame: Frame, crop: Rect, cropped: Blob): Frame {
  const annotations = cropAnnotations(frame.annotations, crop);
  return { ...withoutFocus(frame), sourceImage: cropped, annotations };
}

/** Moves the clicks of all steps that show a cropped frame, and removes those outside the crop. */
export function cropClickPoints(guide: Guide, frameIndex: number, crop: CropInfo): Guide {
  const move = (step: GuideStep) =>
    step.frameIndex === frameIndex && step.clickPoint
      ? { ...step, clickPoint: clickInCrop(step.clickPoint, crop) }
      : step;
  return { ...guide, steps: guide.steps.map(move) };
}

function clickInCrop(click: ClickPoint, crop: CropInfo): ClickPoint | null {
  const original = { width: crop.originalWidth, height: crop.originalHeight };
  return clickOnPicture(clickInWindow(click, original, crop));
}
