import type { BlurAnnotation } from '#model/annotation/annotation';
import { pixelBounds } from '#model/annotation/boxes';
import { defaultToolOptions } from '#model/annotation/tool-options';
import { intersection, type Rect } from '#model/geometry';
import { createContext, type Context2D, type DecodedPicture } from '../canvas';

/** The pixels that take the place of a blurred region. */
interface Patch {
  readonly box: Rect;
  readonly pixels: OffscreenCanvas;
}

/** Beyond this many standard deviations, a pixel adds nothing to a Gaussian blur. */
const GAUSSIAN_REACH = 3;

/**
 * Keeps the result of each blur, for a canvas that is drawn again and again. Annotations and base pictures are
 * compared by identity, and a result is freed together with either of them.
 */
export class BlurCache {
  readonly #patches = new WeakMap<DecodedPicture, WeakMap<BlurAnnotation, Patch | undefined>>();

  patchOf(blur: BlurAnnotation, base: DecodedPicture): Patch | undefined {
    const patches = this.#patches.get(base) ?? new WeakMap<BlurAnnotation, Patch | undefined>();
    this.#patches.set(base, patches);
    if (!patches.has(blur)) patches.set(blur, renderPatch(blur, base));
    return patches.get(blur);
  }
}

export function drawBlur(
  context: Context2D,
  blur: BlurAnnotation,
  base: DecodedPicture,
  cache?: BlurCache,
): void {
  const patch = cache ? cache.patchOf(blur, base) : renderPatch(blur, base);
  if (!patch) return;
  const { x, y, width, height } = patch.box;
  context.shadowColor = 'transparent';
  // Where the picture is transparent so is the patch, and the sharp original would show through it.
  context.clearRect(x, y, width, height);
  context.imageSmoothingEnabled = false;
  context.drawImage(patch.pixels, x, y, width, height);
}

/** A copy of an area of the picture, in whole pixels, with nothing but these blurs drawn on it. */
export function copyWithBlurs(
  base: DecodedPicture,
  area: Rect,
  blurs: readonly BlurAnnotation[],
  cache?: BlurCache,
): OffscreenCanvas {
  const copy = createContext(area);
  copy.translate(-area.x, -area.y);
  copy.drawImage(base, 0, 0);
  for (const blur of blurs) {
    if (intersection(pixelBounds(blur), area)) drawBlur(copy, blur, base, cache);
  }
  return copy.canvas;
}

function renderPatch(blur: BlurAnnotation, base: DecodedPicture): Patch | undefined {
  const box = withinPicture(pixelBounds(blur), base);
  if (!box) return undefined;
  const { blurType, pixelSize = 0, intensity } = blur;
  const pixels =
    blurType === 'pixelate' && pixelSize > 0
      ? shrink(base, box, pixelSize)
      : gaussianBlur(base, box, intensity || defaultToolOptions.blur.intensity);
  return { box, pixels };
}

/** One pixel for each block. Without smoothing it would be an exact sample of the secret. */
function shrink(base: DecodedPicture, box: Rect, pixelSize: number): OffscreenCanvas {
  const region = createContext(box);
  region.drawImage(base, -box.x, -box.y);
  const blocks = createContext({ width: box.width / pixelSize, height: box.height / pixelSize });
  blocks.imageSmoothingQuality = 'high';
  blocks.drawImage(region.canvas, 0, 0, blocks.canvas.width, blocks.canvas.height);
  return blocks.canvas;
}

/** A blurred picture fades out towards its edges, so a padded copy is blurred and only its middle is kept. */
function gaussianBlur(base: DecodedPicture, box: Rect, intensity: number): OffscreenCanvas {
  const padding = Math.ceil(GAUSSIAN_REACH * Math.abs(intensity));
  const area = {
    x: box.x - padding,
    y: box.y - padding,
    width: box.width + 2 * padding,
    height: box.height + 2 * padding,
  };
  const padded = createContext(area);
  // Stretched content stands in where the picture ends.
  const { x, y, width, height } = withinPicture(area, base) ?? box;
  padded.drawImage(base, x, y, width, height, 0, 0, area.width, area.height);
  padded.clearRect(x - area.x, y - area.y, width, height);
  padded.drawImage(base, -area.x, -area.y);

  const blurred = createContext(box);
  blurred.filter = `blur(${Math.abs(intensity)}px)`;
  blurred.drawImage(padded.canvas, -padding, -padding);
  return blurred.canvas;
}

function withinPicture(box: Rect, { width, height }: DecodedPicture): Rect | undefined {
  return intersection(box, { x: 0, y: 0, width, height });
}
