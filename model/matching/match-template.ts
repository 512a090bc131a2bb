/** Template matching by normalised cross-correlation, at five scales, each with a coarse and a fine pass. */
import type { Point, Size } from '../geometry';
import { directCorrelation, RowSpectra, type Correlation, type Kernel } from './correlation';
import { getRegionStats, resizeGrayscaleBilinear, type GrayImage } from './gray-image';
import { RunningTotals } from './running-totals';

/** The top left corner of a window. */
interface ScoredWindow extends Point {
  /** The Pearson correlation with the template; -1 also if no window could be compared. */
  readonly score: number;
}

export interface Match extends ScoredWindow {
  /** How much larger the content is in the target. */
  readonly scale: number;
}

/** A template less its mean. Its sum of products with a window is then independent of the window's mean. */
interface Pattern extends Kernel {
  readonly deviation: number;
}

const SCALES = [1, 0.95, 1.05, 0.9, 1.1];
/** A higher score ends the search. */
const CERTAIN_SCORE = 0.96;
const MIN_SIDE = 5;
const MIN_DEVIATION = 1e-6;
const MAX_STEP = 12;
const STEPS_PER_SIDE = 15;
const FINE_RADIUS_IN_STEPS = 1.5;
/** Windows times template pixels. With more, the FFT is faster. */
const MAX_DIRECT_PRODUCTS = 3e7;
/** A window with less is flat: above the rounding error of the totals, below one pixel that is one level off. */
const MIN_SPREAD = 0.005;
/** Equal windows differ by rounding alone, and the first of them must win. */
const TIE_TOLERANCE = 1e-9;
/** A better window this near makes a place no peak. */
const PEAK_RADIUS = 2;
/** All peaks together. Each costs its caller a closer look, and large templates are rarely mistaken. */
const MAX_PEAK_PIXELS = 100_000;
/** How far apart two searches can find the same place, in pixels. */
const MAX_SEARCH_ERROR = 4;

const NO_WINDOW: ScoredWindow = { x: 0, y: 0, score: -1 };

interface MatchOptions {
  readonly scales?: readonly number[];
  /** With 1, every window is compared. A coarse pass can miss small text, and take similar text for it. */
  readonly maxStep?: number;
  /** Called with each window that is compared. */
  readonly onWindow?: (window: ScoredWindow) => void;
}

/** Returns the one best place of the template in the target. */
export function matchTemplate(
  template: GrayImage,
  target: GrayImage,
  { scales = SCALES, maxStep = MAX_STEP, onWindow }: MatchOptions = {},
): Match {
  const totals = new RunningTotals(target);
  let spectra: RowSpectra | undefined;
  let best: Match = { ...NO_WINDOW, scale: 1 };
  for (const scale of scales) {
    const pattern = patternAt(scale, template, target);
    if (!pattern) continue;
    const steps = stepsOf(pattern, maxStep);
    const correlation =
      productCount(pattern, target, steps) > MAX_DIRECT_PRODUCTS
        ? (spectra ??= new RowSpectra(target)).correlationWith(pattern)
        : directCorrelation(target, pattern);
    const found = search(pattern, target, totals, correlation, steps, onWindow);
    if (found.score > best.score) best = { ...found, scale };
    if (best.score > CERTAIN_SCORE) break;
  }
  return best;
}

/** The places, best first, that look more like the template at its own size than all that is around them. */
export function findPeaks(
  template: GrayImage,
  target: GrayImage,
  minScore: number,
): readonly ScoredWindow[] {
  const { width, height } = target;
  const scores = new Float32Array(width * height);
  const candidates: ScoredWindow[] = [];
  const onWindow = (window: ScoredWindow) => {
    scores[window.y * width + window.x] = window.score;
    if (window.score >= minScore) candidates.push(window);
  };
  matchTemplate(template, target, { scales: [1], maxStep: 1, onWindow });
  const maxPeaks = Math.ceil(MAX_PEAK_PIXELS / (template.width * template.height));
  const isPeak = ({ x, y }: Point) => {
    const score = scores[y * width + x] ?? 0;
    for (let row = y - PEAK_RADIUS; row <= y + PEAK_RADIUS; row++)
      for (let column = x - PEAK_RADIUS; column <= x + PEAK_RADIUS; column++)
        if ((scores[row * width + column] ?? 0) > score) return false;
    return true;
  };
  return candidates
    .filter(isPeak)
    .toSorted((one, other) => other.score - one.score)
    .slice(0, maxPeaks);
}

/** Whether these can be the same place, found by two searches. */
export function isSamePlace(one: Point, other: Point): boolean {
  return Math.hypot(one.x - other.x, one.y - other.y) <= MAX_SEARCH_ERROR;
}

/** Whether the search compares only some windows at first. It can then miss a text that is there. */
export function isSearchedCoarsely(template: Size): boolean {
  return stepsOf(template, MAX_STEP).step > 1;
}

/** Undefined if the template is too small, too large or flat at this scale. */
function patternAt(scale: number, template: GrayImage, target: Size): Pattern | undefined {
  const width = Math.round(template.width * scale);
  const height = Math.round(template.height * scale);
  if (Math.min(width, height) < MIN_SIDE) return undefined;
  if (width > target.width || height > target.height) return undefined;
  const scaled = scale === 1 ? template : resizeGrayscaleBilinear(template, { width, height });
  const { mean, deviation } = getRegionStats(scaled, { x: 0, y: 0, width, height });
  if (Number.isNaN(deviation) || deviation < MIN_DEVIATION) return undefined;
  const values = Float64Array.from(scaled.values, (value) => value - mean);
  return { width, height, values, deviation };
}

type Steps = ReturnType<typeof stepsOf>;

function stepsOf({ width, height }: Size, maxStep: number) {
  const step = Math.max(1, Math.min(maxStep, Math.floor(Math.min(width, height) / STEPS_PER_SIDE)));
  return { step, radius: Math.ceil(FINE_RADIUS_IN_STEPS * step) };
}

function productCount(pattern: Size, target: Size, { step, radius }: Steps): number {
  const columns = Math.floor((target.width - pattern.width) / step) + 1;
  const rows = Math.floor((target.height - pattern.height) / step) + 1;
  return (columns * rows + (2 * radius + 1) ** 2) * pattern.width * pattern.height;
}

function search(
  pattern: Pattern,
  target: GrayImage,
  totals: RunningTotals,
  correlation: Correlation,
  { step, radius }: Steps,
  onWindow: MatchOptions['onWindow'],
): ScoredWindow {
  const { width, height, deviation } = pattern;
  const norm = deviation * Math.sqrt(width * height);
  let best = NO_WINDOW;
  function scan(from: Point, to: Point, stride: number) {
    const lastX = Math.min(to.x, target.width - width);
    const lastY = Math.min(to.y, target.height - height);
    for (let y = Math.max(0, from.y); y <= lastY; y += stride) {
      for (let x = Math.max(0, from.x); x <= lastX; x += stride) {
        const spread = totals.spread(x, y, width, height);
        if (spread < MIN_SPREAD) continue;
        const score = correlation(x, y) / (norm * Math.sqrt(spread));
        onWindow?.({ x, y, score });
        if (score > best.score + TIE_TOLERANCE) best = { x, y, score };
      }
    }
  }
  scan({ x: 0, y: 0 }, { x: target.width, y: target.height }, step);
  const { x, y } = best;
  scan({ x: x - radius, y: y - radius }, { x: x + radius, y: y + radius }, 1);
  return best === NO_WINDOW ? best : { ...best, score: exactScore(pattern, target, best) };
}

/** Running totals and the FFT lose a few digits. The score that is compared with thresholds does without them. */
function exactScore(pattern: Pattern, target: GrayImage, { x, y }: Point): number {
  const { width, height } = pattern;
  const { deviation } = getRegionStats(target, { x, y, width, height });
  const products = directCorrelation(target, pattern)(x, y);
  return products / (width * height * pattern.deviation * deviation);
}
