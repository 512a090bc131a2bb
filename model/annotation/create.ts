/** New annotations, as their tools make them. */
import type { Point, Size } from '../geometry';
import {
  blurTypes,
  type Annotation,
  type BlurAnnotation,
  type BlurType,
  type TextAnnotation,
} from './annotation';
import { boundsOf, getNormalizedRect, squareAround } from './boxes';
import { CLICK_POINT_DEFAULT_SIZE, type ToolOptions } from './tool-options';
import { moveAnnotation } from './transform';

/** The annotations that are made by dragging. */
export type DraggedType = Exclude<
  Annotation['type'],
  'text' | 'numbering' | 'clickPoint' | 'image'
>;

export interface Drag {
  readonly start: Point;
  readonly end: Point;
  /** Every position of the pointer, from start to end. */
  readonly points: readonly Point[];
}

const BADGE_SIZE = 64;
const DISC_LINE_WIDTH = 4;
const PASTE_SHIFT = 20;
const NO_STROKE = { color: '', lineWidth: 0 };

export function createFromDrag(
  id: number,
  type: DraggedType,
  { start, end, points }: Drag,
  options: ToolOptions,
  blurType: BlurType,
): Annotation {
  const box = getNormalizedRect(start, end);
  switch (type) {
    case 'rectangle':
    case 'circle':
      return { ...options.shape, id, type, ...box };
    case 'line':
    case 'arrow': {
      const vector = { width: end.x - start.x, height: end.y - start.y };
      return { ...options.lineal, id, type, ...start, ...vector };
    }
    case 'freehand':
      return { ...options.lineal, id, type, ...boundsOf(points), points };
    case 'areaZoom':
      return { ...options.areaZoom, id, type, ...box };
    case 'blur':
      return withBlurMode({ id, type, ...box, ...NO_STROKE, blurType }, blurType, options);
  }
}

/** The member that holds the strength of a blur. */
export function strengthOf(blurType: BlurType): 'intensity' | 'pixelSize' {
  switch (blurType) {
    case 'gaussian':
      return 'intensity';
    case 'pixelate':
      return 'pixelSize';
  }
}

/**
 * Returns the type that a blur is drawn as. An unknown one, from a later version of the program, and a pixelation without
 * a size become Gaussian, since a blur must always hide.
 */
export function shownBlurType({ blurType, pixelSize = 0 }: BlurAnnotation): BlurType {
  if (blurType === 'pixelate' && pixelSize <= 0) return 'gaussian';
  return blurTypes.includes(blurType) ? blurType : 'gaussian';
}

/** A blur carries only the strength of its own type. */
export function withBlurMode(
  { intensity: _intensity, pixelSize: _pixelSize, ...blur }: BlurAnnotation,
  blurType: BlurType,
  options: ToolOptions,
): BlurAnnotation {
  const strength = strengthOf(blurType);
  return { ...blur, blurType, [strength]: options.blur[strength] };
}

export function createText(
  id: number,
  fields: Pick<TextAnnotation, 'x' | 'y' | 'width' | 'height' | 'text'>,
  options: ToolOptions,
): TextAnnotation {
  return { ...options.text, id, type: 'text', ...fields, lineWidth: 0 };
}

export function createBadge(
  id: number,
  centre: Point,
  number: number,
  options: ToolOptions,
): Annotation {
  return { ...options.numbering, id, type: 'numbering', ...disc(centre, BADGE_SIZE), number };
}

export function createClickMarker(id: number, centre: Point, color: string): Annotation {
  return { id, type: 'clickPoint', ...disc(centre, CLICK_POINT_DEFAULT_SIZE), color };
}

function disc(centre: Point, size: number) {
  return { ...squareAround(centre, size), size, lineWidth: DISC_LINE_WIDTH };
}

/** Centred on the base picture, and at most half as wide. */
export function createImage(id: number, src: Blob, size: Size, base: Size): Annotation {
  const width = Math.min(size.width, base.width / 2);
  const height = (size.height * width) / size.width;
  const corner = { x: (base.width - width) / 2, y: (base.height - height) / 2 };
  return { id, type: 'image', ...corner, width, height, src, ...NO_STROKE };
}

/** Copies with new ids. The group's corner lands on `corner`; without one, a little off the originals. */
export function createCopies(
  originals: readonly Annotation[],
  newId: () => number,
  corner?: Point,
): Annotation[] {
  const bounds = boundsOf(
    originals.flatMap(({ x, y, width, height }) => [
      { x, y },
      { x: x + width, y: y + height },
    ]),
  );
  const shift = corner
    ? { x: corner.x - bounds.x, y: corner.y - bounds.y }
    : { x: PASTE_SHIFT, y: PASTE_SHIFT };
  return originals.map((original) => ({ ...moveAnnotation(original, shift), id: newId() }));
}
