/** What the matcher's worker does: it compares reduced copies of two pictures. */
import { grow, intersection, type Rect, type Size } from '#model/geometry';
import { toGrayscale, type GrayImage } from '#model/matching/gray-image';
import { matchTemplate, type Match } from '#model/matching/match-template';
import { createContext, withBitmap } from '../canvas';
import { transformBitmap } from '../tasks/transform';

export interface MatchRequest {
  readonly source: Blob;
  /** The region of interest, in pixels of the source. */
  readonly roi: Rect;
  readonly target: Blob;
}

export interface RepeatRequest {
  readonly picture: Blob;
  /** What to find once more, in pixels of the picture. */
  readonly place: Rect;
  /** A place whose centre lies in one of these does not count. */
  readonly covered: readonly Rect[];
}

const DOWNSCALE = { maxWidth: 960, type: 'image/jpeg', quality: 0.8 } as const;
const MAX_REPEAT_WIDTH = 1920;
/** How far off a place can be that was found in a reduced picture. */
const REPEAT_MARGIN = 4;
const EMPTY_REGION = 'The region to search for is empty.';
const LOAD_FAILURE = 'Failed to load image.';

/** Position and scale are those of the pictures at full size. The position is that of the whole region's corner. */
export async function matchPictures(request: MatchRequest): Promise<Match> {
  const { template, target, factor, original, overhang } = await prepareMatch(request);
  const { x, y, score, scale } = matchTemplate(template, target);
  const ratio = original.width / target.width;
  // The reduced height was cut to whole pixels, so it has a ratio of its own.
  const heightRatio = original.height / target.height;
  const growth = scale * ratio * factor;
  return {
    x: x * ratio - overhang.x * growth,
    y: y * heightRatio - overhang.y * growth,
    score,
    scale: growth,
  };
}

/** Finds the place that looks most like another one of the same picture. */
export function matchRepeat({ picture, place, covered }: RepeatRequest): Promise<Match> {
  return withBitmap(picture, LOAD_FAILURE, (bitmap) => {
    const { width, height } = bitmap;
    const onPicture = (rect: Rect): Rect => {
      const shown = intersection(scaled(rect, 1), { x: 0, y: 0, width, height });
      if (!shown) throw new Error(EMPTY_REGION);
      return shown;
    };
    const read = (rect: Rect, factor: number): GrayImage => {
      const area = scaled(rect, factor);
      const context = createContext(area);
      context.drawImage(bitmap, -area.x, -area.y, width * factor, height * factor);
      return toGrayscale(context.getImageData(0, 0, area.width, area.height));
    };
    const content = onPicture(place);
    const factor = Math.min(1, MAX_REPEAT_WIDTH / width);
    const rough = matchTemplate(
      read(content, factor),
      read({ x: 0, y: 0, width, height }, factor),
      {
        scales: [1],
        maxStep: 1,
        covered: covered.map((rect) => scaled(rect, factor)),
      },
    );
    // Only at full size do equal texts have equal pixels.
    const corner = { x: rough.x / factor, y: rough.y / factor };
    const around = onPicture(grow({ ...content, ...corner }, REPEAT_MARGIN));
    const { x, y, score, scale } = matchTemplate(read(content, 1), read(around, 1), {
      scales: [1],
    });
    const overhang = { x: content.x - place.x, y: content.y - place.y };
    return { x: around.x + x - overhang.x, y: around.y + y - overhang.y, score, scale };
  });
}

/** In whole pixels. */
function scaled({ x, y, width, height }: Rect, factor: number): Rect {
  return {
    x: Math.round(x * factor),
    y: Math.round(y * factor),
    width: Math.round(width * factor),
    height: Math.round(height * factor),
  };
}

/**
 * Only the part of the region that lies on the picture is searched for; `overhang` is how far the region's corner
 * lies outside. `factor` is the source's reduction, and `original` the target's full size.
 */
export async function prepareMatch({ roi, ...pictures }: MatchRequest) {
  const [source, target] = await Promise.all([reduce(pictures.source), reduce(pictures.target)]);
  const factor = source.width / source.original.width;
  const shown = intersection(roi, { x: 0, y: 0, ...source.original });
  if (!shown || Math.min(shown.width, shown.height) * factor < 1) throw new Error(EMPTY_REGION);
  const area = {
    x: Math.trunc(shown.x * factor),
    y: Math.trunc(shown.y * factor),
    width: Math.trunc(shown.width * factor),
    height: Math.trunc(shown.height * factor),
  };
  return {
    template: await readGray(source.picture, area),
    target: await readGray(target.picture, { ...target, x: 0, y: 0 }),
    factor,
    original: target.original,
    overhang: { x: shown.x - roi.x, y: shown.y - roi.y },
  };
}

function reduce(picture: Blob) {
  return withBitmap(picture, LOAD_FAILURE, async (bitmap) => {
    const original: Size = { width: bitmap.width, height: bitmap.height };
    return { ...(await transformBitmap(bitmap, DOWNSCALE)), original };
  });
}

function readGray(picture: Blob, area: Rect): Promise<GrayImage> {
  return withBitmap(picture, LOAD_FAILURE, (bitmap) => {
    const context = createContext(area);
    context.drawImage(bitmap, -area.x, -area.y);
    return toGrayscale(context.getImageData(0, 0, area.width, area.height));
  });
}
