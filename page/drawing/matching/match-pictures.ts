/** What the matcher's worker does: it searches reduced copies of pictures, and compares what it finds at full size. */
import { contains, grow, intersection, type Point, type Rect, type Size } from '#model/geometry';
import { toGrayscale, type GrayImage } from '#model/matching/gray-image';
import { isSameRegion, leastLetterScore, letterMatcher } from '#model/matching/letter-score';
import {
  findPeaks,
  isSamePlace,
  isSearchedCoarsely,
  matchTemplate,
  type Match,
} from '#model/matching/match-template';
import { createContext, withBitmap } from '../canvas';
import { transformBitmap } from '../tasks/transform';

export interface MatchRequest<Picture = Blob> {
  readonly source: Picture;
  /** The region of interest, in pixels of the source. */
  readonly roi: Rect;
  readonly target: Picture;
}

export interface RepeatRequest {
  readonly picture: Blob;
  /** What to find once more, in pixels of the picture. */
  readonly place: Rect;
  /** A place whose centre lies in one of these does not count. */
  readonly covered: readonly Rect[];
}

export interface PictureMatch extends Match {
  /** Where the content can be instead. */
  readonly others?: readonly Match[];
}

/** A place that was compared at full size. Its score is that of the letter in the middle line that differs most. */
interface ComparedPlace extends Match {
  /** That of all lines together. */
  readonly whole: number;
  /** Whether nothing differs. */
  readonly isSame: boolean;
  /** That of the letter in any line that differs most. */
  readonly lines: number;
}

/** A part of the target that was searched at full size. */
interface SearchedWindow {
  readonly image: GrayImage;
  /** From a place in the window to the region's corner in the target. */
  readonly offset: Point;
}

interface Comparison {
  readonly text: GrayImage;
  readonly windows: readonly SearchedWindow[];
  /** The most equal place if all lines count. */
  readonly asWhole: ComparedPlace;
  /** The most equal place if only the middle line counts. */
  readonly inLine: ComparedPlace;
}

const DOWNSCALE = { maxWidth: 960, type: 'image/jpeg', quality: 0.8 } as const;
/** Small text can score this little in reduced pictures, if it has moved by an odd number of pixels. */
const MIN_REDUCED_SCORE = 0.55;
/** Of the region in reduced pictures. Less of a text cannot be told from others. */
const MIN_REDUCED_HEIGHT = 6;
/** How far off a place can be that was found in reduced pictures, in pixels of these. */
const REDUCED_MARGIN = 2;
/** Evens out that the letters of pictures that were stored reduced lie between the pixels. */
const SMOOTHING = 'blur(1px)';
const MIN_EQUAL_SCORE = 0.8;
/** Equal texts score this much if their pictures were not stored reduced, and similar texts less. */
const CERTAIN_SCORE = 0.98;
/** With less, some lines around the middle one are likely to be others. */
const MIN_WHOLE_SCORE = 0.96;
/** Another entry can score 0.998 if it differs in one digit. */
const CERTAIN_WHOLE_SCORE = 0.999;
/** The same text scores this much in another row, where its letters lie elsewhere between the pixels. */
const MIN_TWIN_SCORE = 0.95;
/** The letters of a clicked item score this much, unless the pointer is on them. */
const MIN_CLICKED_SCORE = 0.92;
/** How many times less they must differ than those of the other places. */
const CLICKED_RATIO = 3;
const NO_PLACE: ComparedPlace = {
  x: 0,
  y: 0,
  scale: 1,
  score: -1,
  whole: 0,
  isSame: false,
  lines: -1,
};
const EMPTY_REGION = 'The region to search for is empty.';
const LOAD_FAILURE = 'Failed to load image.';

/** Position and scale are those of the pictures at full size. The position is that of the whole region's corner. */
export function matchPictures(request: MatchRequest): Promise<PictureMatch> {
  return withPictures(request, async ({ roi, ...bitmaps }) => {
    const { region, margin } = withSurroundings(roi, bitmaps.source);
    const pictures = { ...bitmaps, roi: region };
    const reduced = await prepareMatch(pictures);
    const { factor, ratio, overhang } = reduced;
    const found = matchTemplate(reduced.template, reduced.target);
    const growth = found.scale * ratio.x * factor;
    const alike: Match = {
      x: found.x * ratio.x - overhang.x * growth,
      y: found.y * ratio.y - overhang.y * growth,
      score: found.score,
      scale: growth,
    };
    // In reduced pictures, a similar number can look more like it than the same one.
    const first = found.score >= MIN_REDUCED_SCORE ? found : undefined;
    const isCompared = first || isSearchedCoarsely(reduced.template);
    const places = isCompared ? choosePlaces(findEqual(pictures, reduced, { first }), alike) : [];
    const [match = alike, ...others] = places;
    const withoutMargin = (place: Match) => ({ ...place, y: place.y + margin * place.scale });
    return { ...withoutMargin(match), others: others.map(withoutMargin) };
  });
}

/**
 * Unless a place is the same and the other is not, both can be right: in the entry whose middle line is most equal,
 * another line can have changed. An item that was clicked can be a third. If no place is equal, the `alike` one counts.
 */
function choosePlaces(comparison: Comparison, alike: Match): readonly Match[] {
  const { asWhole, inLine } = comparison;
  // Faint letters can be others, though they differ by no more than noise.
  const isFound = asWhole.score >= MIN_EQUAL_SCORE && asWhole.isSame;
  if (isFound && inLine.lines < MIN_TWIN_SCORE) return [asWhole];
  const places: Match[] = [];
  for (const place of [asWhole, inLine]) {
    const chosen = place.score >= MIN_EQUAL_SCORE ? place : alike;
    if (chosen.score >= MIN_EQUAL_SCORE && !isAmong(places, chosen)) places.push(chosen);
  }
  const clicked = asWhole.score < CERTAIN_SCORE && findClicked(comparison, places);
  return clicked ? [...places, clicked] : places;
}

/**
 * Compares the letters alone: an item that was clicked can have got another frame, underline or background since.
 * Those of two entries can be equal by chance, so they must be far more equal than at the `known` places.
 */
function findClicked({ text, windows }: Comparison, known: readonly Match[]): Match | undefined {
  const matchLetters = letterMatcher(text);
  let best: Match = NO_PLACE;
  let minScore = MIN_CLICKED_SCORE;
  for (const { image, offset } of windows) {
    const found = matchLetters(image);
    const place = { ...found, x: offset.x + found.x, y: offset.y + found.y };
    if (isAmong(known, place)) minScore = Math.max(minScore, 1 - (1 - place.score) / CLICKED_RATIO);
    else if (place.score > best.score) best = place;
  }
  return best.score > minScore ? best : undefined;
}

function isAmong(places: readonly Point[], found: Point): boolean {
  return places.some((place) => isSamePlace(place, found));
}

/** Finds the place that looks most like another one of the same picture. */
export function matchRepeat({ picture, place, covered }: RepeatRequest): Promise<Match> {
  return withBitmap(picture, LOAD_FAILURE, async (bitmap) => {
    const { region, margin } = withSurroundings(place, bitmap);
    const pictures = { source: bitmap, roi: region, target: bitmap };
    // The lines around a repeat are others.
    const { inLine } = findEqual(pictures, await prepareMatch(pictures), { covered });
    return { ...inLine, y: inLine.y + margin };
  });
}

/** A low region gets a `margin` above and below, or too little of it would be left in the reduced picture. */
function withSurroundings(roi: Rect, picture: Size) {
  const minHeight = MIN_REDUCED_HEIGHT * Math.max(1, picture.width / DOWNSCALE.maxWidth);
  const margin = Math.max(0, minHeight - roi.height) / 2;
  return { region: { ...roi, y: roi.y - margin, height: roi.height + 2 * margin }, margin };
}

/**
 * Compares the places that look like the region in the reduced pictures at full size, until one is certain. The `first`
 * comes first.
 */
function findEqual(
  { source, roi, target }: MatchRequest<ImageBitmap>,
  reduced: Awaited<ReturnType<typeof prepareMatch>>,
  { first, covered }: { readonly first?: Match; readonly covered?: readonly Rect[] },
): Comparison {
  const { ratio } = reduced;
  const content = shownPart(roi, source);
  const text = readSmoothed(source, content);
  // Where the page was zoomed, nothing is equal, but other photos or icons can be where a text has its letters.
  const minScore = first && first.scale !== 1 ? first.score : 0;
  const windows: SearchedWindow[] = [];
  const places: ComparedPlace[] = [];
  let inLine = NO_PLACE;
  let isWholeCertain = false;
  const isCertain = (place: Point): boolean => {
    const corner = { x: place.x * ratio.x, y: place.y * ratio.y };
    const margin = Math.ceil(REDUCED_MARGIN * ratio.x);
    const around = shownPart(grow({ ...content, ...corner }, margin), target);
    const window = readSmoothed(target, around);
    const at = matchTemplate(text, window, { scales: [1] });
    const offset = { x: around.x + roi.x - content.x, y: around.y + roi.y - content.y };
    if (at.score > 0) windows.push({ image: window, offset });
    // The text may not fit there, or the window be flat.
    if (at.score <= minScore) return false;
    const compare = (image: GrayImage, found: Match): ComparedPlace => ({
      x: offset.x + found.x,
      y: offset.y + found.y,
      scale: 1,
      score: leastLetterScore(text, image, found),
      whole: found.score,
      // Few places are asked for these.
      get isSame() {
        return isSameRegion(text, image, found);
      },
      get lines() {
        return leastLetterScore(text, image, found, { top: 0, rows: text.height });
      },
    });
    let compared = compare(window, at);
    const centre = { x: compared.x + roi.width / 2, y: compared.y + roi.height / 2 };
    if (covered?.some((rect) => contains(rect, centre))) return false;
    if (inLine.score < CERTAIN_SCORE && compared.score > inLine.score) inLine = compared;
    const isLineCertain = inLine.score >= CERTAIN_SCORE;
    if (covered || isWholeCertain) return isLineCertain;
    if (compared.score >= MIN_EQUAL_SCORE && compared.score < CERTAIN_SCORE) {
      // In pictures stored reduced, a scrolled text can have moved by half a pixel.
      const between = readSmoothed(target, { ...around, y: around.y + 0.5 });
      const other = matchTemplate(text, between, { scales: [1] });
      if (other.score > at.score) compared = compare(between, other);
    }
    places.push(compared);
    isWholeCertain = compared.score >= CERTAIN_SCORE && compared.whole >= CERTAIN_WHOLE_SCORE;
    return isWholeCertain && isLineCertain;
  };
  if (!first || !isCertain(first))
    findPeaks(reduced.template, reduced.target, MIN_REDUCED_SCORE).some(isCertain);
  return { text, windows, asWhole: mostEqual(places), inLine };
}

/**
 * The place whose middle line is most equal, unless another one makes up for that as a whole: entries of several lines
 * can share the middle one. The whole counts twice, since it suffers less where letters lie between the pixels.
 */
function mostEqual(places: readonly ComparedPlace[]): ComparedPlace {
  let best = NO_PLACE;
  for (const place of places) if (place.score > best.score) best = place;
  const rank = ({ score, whole }: ComparedPlace) => score + 2 * whole;
  for (const place of places) {
    const isEqual = place.score >= MIN_EQUAL_SCORE && place.whole >= MIN_WHOLE_SCORE;
    if (isEqual && rank(place) > rank(best)) best = place;
  }
  return best;
}

function shownPart(rect: Rect, { width, height }: Size): Rect {
  const shown = intersection(wholePixels(rect), { x: 0, y: 0, width, height });
  if (!shown) throw new Error(EMPTY_REGION);
  return shown;
}

function wholePixels({ x, y, width, height }: Rect): Rect {
  return {
    x: Math.round(x),
    y: Math.round(y),
    width: Math.round(width),
    height: Math.round(height),
  };
}

function readSmoothed(bitmap: ImageBitmap, area: Rect): GrayImage {
  const context = createContext(area);
  context.filter = SMOOTHING;
  context.drawImage(bitmap, -area.x, -area.y);
  return toGrayscale(context.getImageData(0, 0, area.width, area.height));
}

/** Decodes both pictures at once, and frees their pixels afterwards. */
export async function withPictures<Result>(
  { source, roi, target }: MatchRequest,
  callback: (pictures: MatchRequest<ImageBitmap>) => Promise<Result>,
): Promise<Result> {
  const [from, to] = await Promise.all([createImageBitmap(source), createImageBitmap(target)]);
  try {
    return await callback({ source: from, roi, target: to });
  } finally {
    from.close();
    to.close();
  }
}

/**
 * Only the part of the region that lies on the picture is searched for; `overhang` is how far the region's corner
 * lies outside. `factor` is the reduction of the source, and `ratio` the size of the target to that of its copy.
 */
export async function prepareMatch({ roi, ...pictures }: MatchRequest<ImageBitmap>) {
  const [source, target] = await Promise.all([reduce(pictures.source), reduce(pictures.target)]);
  const { original } = target;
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
    // The reduced height was cut to whole pixels, so it has a ratio of its own.
    ratio: { x: original.width / target.width, y: original.height / target.height },
    overhang: { x: shown.x - roi.x, y: shown.y - roi.y },
  };
}

async function reduce(bitmap: ImageBitmap) {
  const original: Size = { width: bitmap.width, height: bitmap.height };
  return { ...(await transformBitmap(bitmap, DOWNSCALE)), original };
}

function readGray(picture: Blob, area: Rect): Promise<GrayImage> {
  return withBitmap(picture, LOAD_FAILURE, (bitmap) => {
    const context = createContext(area);
    context.drawImage(bitmap, -area.x, -area.y);
    return toGrayscale(context.getImageData(0, 0, area.width, area.height));
  });
}
