/** What the image editor holds of a frame, and how that changes with its picture. */
import type { Rect, Size } from '../geometry';
import { clickOnPicture } from '../guide/frames/click-on-picture';
import { withFocus, withFocusRemoved, type FocusedFrame } from '../guide/frames/focus';
import type { ClickPoint, Frame } from '../guide/guide';
import type { Annotation } from './annotation';
import { centreOf } from './boxes';
import { createClickMarker } from './create';
import { cropAnnotations, scaleAnnotation } from './transform';

/** Moves annotations from one picture onto another that was made from it, and drops those that it does not show. */
export type CarryOver = (annotations: readonly Annotation[]) => readonly Annotation[];

/** Encoded, so that a long history does not hold a decoded picture for each entry. */
export interface BaseImage extends Size {
  readonly data: Blob;
  /** From the picture on which the editor was opened. That picture itself has none. */
  readonly carryOver?: CarryOver;
}

/** One entry of the undo history. */
export interface EditorHistoryState extends Omit<Frame, 'sourceImage' | 'annotations'> {
  readonly objects: readonly Annotation[];
  readonly baseImage: BaseImage;
  /** The number of the next badge. */
  readonly actionNumberCounter: number;
}

/** The first entry. A step's click replaces the markers that the frame has stored. */
export function loadEntry(
  frame: Frame,
  size: Size,
  click?: { readonly point: ClickPoint; readonly id: number; readonly color: string },
): EditorHistoryState {
  const numbers = frame.annotations.map((one) => (one.type === 'numbering' ? one.number : 0));
  const entry = entryOf(frame, size, 1 + Math.max(0, ...numbers.filter(Number.isFinite)));
  if (!click) return entry;
  const centre = { x: click.point.x * size.width, y: click.point.y * size.height };
  const marker = createClickMarker(click.id, centre, click.color);
  return { ...entry, objects: addAnnotations(entry.objects, [marker]) };
}

function entryOf(frame: Frame, size: Size, actionNumberCounter: number): EditorHistoryState {
  const { sourceImage, annotations, ...focus } = frame;
  const baseImage = { data: sourceImage, width: size.width, height: size.height };
  return { ...focus, objects: annotations, baseImage, actionNumberCounter };
}

/** The record to store, with the click marker among its annotations. */
export function frameOf(entry: EditorHistoryState): Frame {
  const { baseImage, objects, actionNumberCounter: _counter, ...focus } = entry;
  return { sourceImage: baseImage.data, annotations: objects, ...focus };
}

/** Null without a marker, and for one whose centre was cropped away or dragged out of the picture. */
export function clickPointOf({ objects, baseImage }: EditorHistoryState): ClickPoint | null {
  const marker = objects.find(({ type }) => type === 'clickPoint');
  if (!marker) return null;
  const { x, y } = centreOf(marker);
  return clickOnPicture({ x: x / baseImage.width, y: y / baseImage.height });
}

/** Adds annotations on top. A frame has one click marker at most, so a new one replaces the old. */
export function addAnnotations(
  objects: readonly Annotation[],
  added: readonly Annotation[],
): Annotation[] {
  const hasMarker = added.some(({ type }) => type === 'clickPoint');
  return [...objects.filter(({ type }) => !hasMarker || type !== 'clickPoint'), ...added];
}

/** Applies one of the changes below, and keeps it for annotations that reach the frame from outside the editor. */
export function changePicture(
  entry: EditorHistoryState,
  change: (entry: EditorHistoryState) => EditorHistoryState,
): EditorHistoryState {
  const carryOver: CarryOver = (annotations) => {
    const objects = entry.baseImage.carryOver?.(annotations) ?? annotations;
    return change({ ...entry, objects }).objects;
  };
  const changed = change(entry);
  return { ...changed, baseImage: { ...changed.baseImage, carryOver } };
}

/** Without annotations, and without a focus whose removal would bring the old picture back. */
export function replaceEntryImage(
  { actionNumberCounter }: EditorHistoryState,
  baseImage: BaseImage,
): EditorHistoryState {
  return { objects: [], baseImage, actionNumberCounter, isFocused: false };
}

/** `cropped` is this `area` of the entry's picture. */
export function cropEntry(
  entry: EditorHistoryState,
  area: Rect,
  cropped: BaseImage,
): EditorHistoryState {
  return { ...replaceEntryImage(entry, cropped), objects: cropAnnotations(entry.objects, area) };
}

export function resizeEntry(entry: EditorHistoryState, resized: BaseImage): EditorHistoryState {
  const { width, height } = entry.baseImage;
  const factors = { x: resized.width / width, y: resized.height / height };
  const objects = entry.objects.map((annotation) => scaleAnnotation(annotation, factors));
  return { ...entry, baseImage: resized, objects };
}

/** `focused` is the focus window around the click. */
export function focusEntry(
  entry: EditorHistoryState,
  click: ClickPoint,
  focused: BaseImage,
): EditorHistoryState {
  const { frame } = withFocus(frameOf(entry), click, entry.baseImage, focused.data);
  return entryOf(frame, focused, entry.actionNumberCounter);
}

/** `original` is the size of the picture from before the focus. */
export function unfocusEntry(
  entry: EditorHistoryState,
  focused: FocusedFrame,
  original: Size,
): EditorHistoryState {
  const sizes = { original, focused: entry.baseImage };
  const { frame } = withFocusRemoved({ ...focused, annotations: entry.objects }, null, sizes);
  return entryOf(frame, original, entry.actionNumberCounter);
}
