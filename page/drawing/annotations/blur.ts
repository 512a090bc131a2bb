import type { BlurAnnotation } from '#model/annotation/annotation';
import { pixelBounds } from '#model/annotation/boxes';
import { shownBlurType } from '#model/annotation/create';
import { defaultToolOptions } from '#model/annotation/tool-options';
import { grow, intersection, relativeTo, type Point, type Rect } from '#model/geometry';
import { createContext, withCanvas, type Context2D, type DecodedPicture } from '../canvas';
import { letterHeight } from './letter-height';

/** Something that hides the picture below it: a blur, a pasted picture or an opaque shape. */
export interface Cover {
  readonly isBlur: boolean;
  readonly area: Rect;
  /** Another object as soon as the cover looks different. */
  readonly version: object;
  draw(context: Context2D): void;
}

interface Result {
  readonly cover: Cover | undefined;
  /** The part of the picture from which it was made, and the covers that were there. */
  readonly source: Rect;
  readonly below: readonly Cover[];
}

/** Beyond this many standard deviations, a pixel adds nothing to a Gaussian blur. */
const GAUSSIAN_REACH = 3;
/** A wider blur is made of a smaller copy: nobody sees the difference, and it takes no longer. */
const GAUSSIAN_DETAIL = 6;
/** The letters, in pixels, for which the strength is drawn as it is set. */
const SMALL_LETTERS = 10;
/** How far around a blur its letters may reach. */
const MAX_VICINITY = 60;
/** More pixels are measured on a smaller copy. */
const MAX_MEASURED = 500_000;

/**
 * Keeps the result of each blur, for a canvas that is drawn again and again. Annotations and base pictures are
 * compared by identity, and a result is freed together with either of them.
 */
export class BlurCache {
  readonly #results = new WeakMap<DecodedPicture, WeakMap<BlurAnnotation, Result>>();

  /** The blur over the picture and the covers `below` it. Undefined where it lies outside the picture. */
  coverOf(blur: BlurAnnotation, base: DecodedPicture, below: readonly Cover[]): Cover | undefined {
    const results = this.#results.get(base) ?? new WeakMap<BlurAnnotation, Result>();
    this.#results.set(base, results);
    const known = results.get(blur);
    if (known && isSame(known.below, coversIn(known.source, below))) return known.cover;
    const result = renderBlur(blur, base, below);
    results.set(blur, result);
    return result.cover;
  }
}

function isSame(one: readonly Cover[], other: readonly Cover[]): boolean {
  return (
    one.length === other.length && one.every(({ version }, at) => version === other[at]?.version)
  );
}

/** A copy of an area of the picture, in whole pixels, with nothing but these covers drawn on it. */
export function copyWithCovers(
  base: DecodedPicture,
  area: Rect,
  covers: readonly Cover[],
): OffscreenCanvasRenderingContext2D {
  const copy = createContext(area);
  copy.translate(-area.x, -area.y);
  copy.drawImage(base, 0, 0);
  for (const cover of coversIn(area, covers)) cover.draw(copy);
  return copy;
}

function coversIn(area: Rect, covers: readonly Cover[]): Cover[] {
  return covers.filter((cover) => intersection(cover.area, area));
}

function renderBlur(blur: BlurAnnotation, base: DecodedPicture, below: readonly Cover[]): Result {
  const whole = pixelBounds(blur);
  const box = withinPicture(whole, base);
  if (!box) return { cover: undefined, source: whole, below: [] };
  const shorterSide = Math.min(whole.width, whole.height);
  const vicinity = withinPicture(grow(box, Math.min(shorterSide, MAX_VICINITY)), base) ?? box;
  // Without the blurs: a line that two of them share would seem lower than it is.
  const solid = below.filter(({ isBlur }) => !isBlur);
  // Where there are no letters, as in a face, half the box counts as one.
  const letters =
    withCanvas(copyWithCovers(base, vicinity, solid), (copy) =>
      letterHeightIn(copy, placeIn(vicinity, box)),
    ) ?? shorterSide / 2;
  const growth = Math.max(1, letters / SMALL_LETTERS);
  const { pixelSize = 0, intensity } = blur;
  switch (shownBlurType(blur)) {
    case 'pixelate': {
      const blocks = withCanvas(copyWithCovers(base, box, below), ({ canvas }) =>
        shrink(canvas, growth * pixelSize),
      );
      const cover = coverOf(box, blocks.canvas, false);
      return { cover, source: vicinity, below: coversIn(vicinity, below) };
    }
    case 'gaussian': {
      const sigma = growth * Math.abs(intensity || defaultToolOptions.blur.intensity);
      const area = grow(box, Math.ceil(GAUSSIAN_REACH * sigma));
      const reached = withinPicture(area, base) ?? box;
      // One contains the other.
      const source =
        reached.width + reached.height > vicinity.width + vicinity.height ? reached : vicinity;
      const blurred = withCanvas(copyWithCovers(base, source, below), ({ canvas: surroundings }) =>
        gaussianBlur({ surroundings, source, area, box, sigma }),
      );
      return { cover: coverOf(box, blurred, true), source, below: coversIn(source, below) };
    }
  }
}

/** `pixels` take the place of a region. Unless they are smooth, they are blocks with hard edges. */
function coverOf(box: Rect, pixels: OffscreenCanvas, isSmooth: boolean): Cover {
  const { x, y, width, height } = box;
  return {
    isBlur: true,
    area: box,
    version: pixels,
    draw(context) {
      context.save();
      context.shadowColor = 'transparent';
      // Where the picture is transparent so is the patch, and the sharp original would show through it.
      context.clearRect(x, y, width, height);
      context.imageSmoothingEnabled = isSmooth;
      context.drawImage(pixels, x, y, width, height);
      context.restore();
    },
  };
}

/** `box` is the part of the region where the letters are. */
function letterHeightIn(region: OffscreenCanvasRenderingContext2D, box: Rect): number | undefined {
  const { canvas } = region;
  const reduction = Math.max(1, Math.sqrt((canvas.width * canvas.height) / MAX_MEASURED));
  const measured = reduction > 1 ? shrink(canvas, reduction) : region;
  const { width, height } = measured.canvas;
  const part = withinPicture(reduce(box, reduction), measured.canvas);
  const letters = part && letterHeight(measured.getImageData(0, 0, width, height), part);
  return letters && letters * reduction;
}

/** One pixel for each block. Without smoothing it would be an exact sample of the secret. */
function shrink(region: OffscreenCanvas, blockSize: number): OffscreenCanvasRenderingContext2D {
  const size = { width: region.width / blockSize, height: region.height / blockSize };
  const blocks = createContext(size);
  blocks.imageSmoothingQuality = 'high';
  blocks.drawImage(region, 0, 0, blocks.canvas.width, blocks.canvas.height);
  return blocks;
}

interface GaussianInput {
  /** The picture in `source`, which contains the part of `area` that lies on it. */
  readonly surroundings: OffscreenCanvas;
  readonly source: Rect;
  readonly area: Rect;
  readonly box: Rect;
  readonly sigma: number;
}

/** A blurred picture fades out towards its edges, so a padded copy is blurred and only its middle is kept. */
function gaussianBlur(input: GaussianInput): OffscreenCanvas {
  const { surroundings, source, area, box, sigma } = input;
  const reduction = Math.max(1, Math.floor(sigma / GAUSSIAN_DETAIL));
  const whole = reduce(placeIn(area, area), reduction);
  const part = reduce(placeIn(area, source), reduction);
  const middle = reduce(placeIn(area, box), reduction);
  const padded = createContext(whole);
  padded.imageSmoothingQuality = 'high';
  // Stretched content stands in where the picture ends.
  const { x, y, width, height } = placeIn(source, intersection(area, source) ?? box);
  padded.drawImage(surroundings, x, y, width, height, 0, 0, whole.width, whole.height);
  padded.clearRect(part.x, part.y, part.width, part.height);
  padded.drawImage(surroundings, part.x, part.y, part.width, part.height);

  const blurred = createContext(middle);
  blurred.filter = `blur(${sigma / reduction}px)`;
  withCanvas(padded, ({ canvas }) => blurred.drawImage(canvas, -middle.x, -middle.y));
  return blurred.canvas;
}

/** The same place on a smaller copy. In whole pixels, or the edges of what is drawn there would be translucent. */
function reduce({ x, y, width, height }: Rect, by: number): Rect {
  return pixelBounds({ x: x / by, y: y / by, width: width / by, height: height / by });
}

/** A place in an area, counted from the area's corner. */
function placeIn(origin: Point, rect: Rect): Rect {
  return { ...rect, ...relativeTo(origin, rect) };
}

function withinPicture(box: Rect, { width, height }: DecodedPicture): Rect | undefined {
  return intersection(box, { x: 0, y: 0, width, height });
}
