/**
 * Focusing crops a frame to a window around its click. These are the rules; `page/drawing/focus.ts` makes the
 * pictures. Annotations move with the picture both ways and none is dropped, so a blur keeps covering its secret.
 */
import type { Annotation } from '../../annotation/annotation';
import { moveAnnotation, scaleAnnotation } from '../../annotation/transform';
import { clamp } from '../../clamp';
import type { Point, Rect, Size } from '../../geometry';
import type { ClickPoint, Frame } from '../guide';
import { type IllustratedSteps, withEditedFrame } from './edited-frame';

const FOCUS_SIZE = 600;

/** A frame whose focus can be removed. */
export interface FocusedFrame extends Frame {
  readonly isFocused: true;
  readonly originalImage: Blob;
  readonly originalClickPoint: ClickPoint;
}

/** A frame that gained or lost its focus. */
export interface Refocused {
  readonly frame: Frame;
  /** The click of the step for which it was done. */
  readonly clickPoint: ClickPoint;
  /** Where any other click on the old picture lies on the new one. */
  readonly mapClickPoint: (click: ClickPoint) => ClickPoint;
}

export interface FocusChange extends Refocused {
  /** The frame from which the change was made. */
  readonly previous: Frame;
  readonly renderedImage: Blob;
}

/** The window around a click, in pixels of a picture of this size. Its corner is not rounded. */
export function focusWindow(size: Size, click: ClickPoint): Rect {
  const start = (fraction: number, length: number) =>
    clamp(fraction * length - FOCUS_SIZE / 2, 0, length - FOCUS_SIZE);
  return {
    x: start(click.x, size.width),
    y: start(click.y, size.height),
    width: Math.min(FOCUS_SIZE, size.width),
    height: Math.min(FOCUS_SIZE, size.height),
  };
}

/** A click on a picture of this size, as a click on a part of it. It may lie outside 0..1. */
export function clickInWindow(click: ClickPoint, size: Size, window: Rect): ClickPoint {
  return {
    x: (click.x * size.width - window.x) / window.width,
    y: (click.y * size.height - window.y) / window.height,
  };
}

export function canRemoveFocus(frame: Frame): frame is FocusedFrame {
  return Boolean(frame.isFocused && frame.originalImage?.size && frame.originalClickPoint);
}

/** A frame without focus fields, for when its picture is restored, cropped or replaced. */
export function withoutFocus(frame: Frame): Frame {
  const {
    originalImage: _image,
    originalClickPoint: _click,
    originalAnnotations: _annotations,
    ...rest
  } = frame;
  return { ...rest, isFocused: false };
}

/** Focuses a frame whose picture has this `size`; `focusedImage` is the `focusWindow` cut from that picture. */
export function withFocus(
  frame: Frame,
  click: ClickPoint,
  size: Size,
  focusedImage: Blob,
): Refocused {
  const window = focusWindow(size, click);
  const mapClickPoint = (point: ClickPoint) => clickInWindow(point, size, window);
  const focused: FocusedFrame = {
    ...frame,
    sourceImage: focusedImage,
    annotations: frame.annotations.map((annotation) => moveIntoWindow(annotation, window)),
    isFocused: true,
    originalImage: frame.sourceImage,
    originalClickPoint: click,
    originalAnnotations: frame.annotations,
  };
  return { frame: focused, clickPoint: mapClickPoint(click), mapClickPoint };
}

/**
 * Restores the whole picture, and moves the present annotations and click back onto it. `sizes` are those of
 * the frame's two pictures: the focused one may have been resized.
 */
export function withFocusRemoved(
  frame: FocusedFrame,
  click: ClickPoint | null | undefined,
  sizes: { readonly original: Size; readonly focused: Size },
): Refocused {
  const { original, focused } = sizes;
  const { originalClickPoint, originalAnnotations = [] } = frame;
  const window = focusWindow(original, originalClickPoint);
  const factors = { x: window.width / focused.width, y: window.height / focused.height };
  const focusedClick = clickInWindow(originalClickPoint, original, window);

  // Subtracting and adding a fraction does not always give the same number: what stayed in place takes its old one.
  const moveBack = (annotation: Annotation): Annotation => {
    const scaled = scaleAnnotation(annotation, factors);
    const before = originalAnnotations.find(({ id }) => id === annotation.id);
    const isUntouched = before && isSameRecord(moveIntoWindow(before, window), scaled);
    return isUntouched ? before : moveAnnotation(scaled, window);
  };
  const mapClickPoint = (point: ClickPoint): ClickPoint => {
    if (point.x === focusedClick.x && point.y === focusedClick.y) return originalClickPoint;
    return {
      x: (window.x + point.x * window.width) / original.width,
      y: (window.y + point.y * window.height) / original.height,
    };
  };

  return {
    frame: {
      ...withoutFocus(frame),
      sourceImage: frame.originalImage,
      annotations: frame.annotations.map(moveBack),
    },
    clickPoint: click ? mapClickPoint(click) : originalClickPoint,
    mapClickPoint,
  };
}

/**
 * Puts a focus change into a guide. Other steps that show the frame keep their clicks on the same spot. The
 * change is dropped if the step has gone, or its frame was changed meanwhile.
 */
export function applyFocusChange<T extends IllustratedSteps>(
  guide: T,
  stepId: string,
  change: FocusChange,
): T {
  const index = guide.steps.find((step) => step.id === stepId)?.frameIndex ?? -1;
  if (guide.frames[index] !== change.previous) return guide;
  const steps = guide.steps.map((step) =>
    step.frameIndex === index && step.clickPoint
      ? { ...step, clickPoint: change.mapClickPoint(step.clickPoint) }
      : step,
  );
  return withEditedFrame({ ...guide, steps }, { stepId, frameIndex: index }, change);
}

function moveIntoWindow(annotation: Annotation, corner: Point): Annotation {
  return moveAnnotation(annotation, { x: -corner.x, y: -corner.y });
}

function isSameRecord(a: Annotation, b: Annotation): boolean {
  if (a.type === 'image' && b.type === 'image' && a.src !== b.src) return false;
  return JSON.stringify(a) === JSON.stringify(b);
}
