/** Backgrounds that are drawn from one colour. Positions are fractions of the canvas. */
import { clamp } from '#model/clamp';
import type { Context2D } from '../canvas';
import { hexToHsl, hslToRgbStr as hsl, type Hsl } from '../colors';

/** The templates on offer, with the keys of their names. */
export const backgroundTemplates = [
  { id: 1, label: 'videoExport.gradientRadial' },
  { id: 2, label: 'videoExport.gradientDiagonal' },
  { id: 3, label: 'videoExport.gradientWave' },
  { id: 5, label: 'videoExport.gradientSolid' },
  { id: 6, label: 'videoExport.gradientOndas' },
  { id: 7, label: 'videoExport.gradientBrisa' },
  { id: 8, label: 'videoExport.gradientCoral' },
] as const;

type Template = (context: Context2D, color: Hsl) => void;
type ColorStops = readonly (readonly [offset: number, color: string])[];

const WHITE = '#ffffff';
/**
 * White at alpha 0 rather than `transparent`: canvas gradients interpolate the colour channels
 * separately from alpha, so a fade from transparent black would pass through grey.
 */
const CLEAR_WHITE = 'rgba(255, 255, 255, 0)';

/**
 * The keys are the ids that settings store, so an id must keep its meaning.
 */
const templates: Readonly<Record<number, Template>> = {
  1: silk,
  2: aurora,
  3: prism,
  // No longer offered, but stored settings may name it.
  4: prism,
  5: (context, color) => fillCanvas(context, hsl(...color)),
  6: waves,
  7: breeze,
  8: coral,
};

/** Replaces the whole canvas with a template. An unknown id leaves it transparent. */
export function drawGradientBackground(
  context: Context2D,
  color: string,
  templateId: number,
): void {
  // Clearing comes before the lookup, so an unknown id also removes what was there.
  context.clearRect(0, 0, context.canvas.width, context.canvas.height);
  const template = templates[templateId];
  if (!template) return;
  context.save();
  // White goes first because several templates leave parts of the canvas uncovered or paint them
  // translucently; the result is opaque for every known id.
  fillCanvas(context, WHITE);
  template(context, hexToHsl(color));
  context.restore();
}

/**
 * The upper 70% stays white, 63 of 90 rows. Only the last stop uses the colour's own lightness,
 * raised to at least 50 so that a dark colour doesn't end in a dark edge.
 */
function silk(context: Context2D, [h, s, l]: Hsl): void {
  fillGradient(context, context.createLinearGradient(0, 0, 0, context.canvas.height), [
    [0, WHITE],
    [0.7, WHITE],
    [0.8, hsl(h, 0.4 * s, 94)],
    [0.9, hsl(h, 0.7 * s, 78)],
    [1, hsl(h, s, Math.max(50, l))],
  ]);
}

/**
 * Runs from corner to corner while the hue turns by 30 degrees; `hslToRgbStr` wraps hues past 360.
 * The lightnesses are fixed, so that of the chosen colour has no effect.
 */
function aurora(context: Context2D, [h, s]: Hsl): void {
  const { width, height } = context.canvas;
  fillGradient(context, context.createLinearGradient(0, 0, width, height), [
    [0, CLEAR_WHITE],
    [0.45, CLEAR_WHITE],
    [0.6, hsl(h, 0.5 * s, 90)],
    [0.8, hsl(h + 15, 0.75 * s, 72)],
    [1, hsl(h + 30, 0.7 * s, 55)],
  ]);
  // A white glow over the gradient, so it has to be painted second. On 160 x 90 it is centred at
  // (72, 37.8) with radius 72. Its last stop is clear, which leaves everything beyond the radius
  // unchanged.
  const [x, y] = [0.45 * width, 0.42 * height];
  fillGradient(context, context.createRadialGradient(x, y, 0, x, y, 0.45 * width), [
    [0, 'rgba(255, 255, 255, 0.8)'],
    [0.5, 'rgba(255, 255, 255, 0.3)'],
    [1, CLEAR_WHITE],
  ]);
}

/**
 * The axis runs from the middle of the left edge to the bottom right corner. Points before its
 * start, such as the top left corner, take the first stop and stay white. The hue falls from 40
 * degrees above the colour's to 40 below, and may be negative here.
 */
function prism(context: Context2D, [h, s]: Hsl): void {
  const { width, height } = context.canvas;
  fillGradient(context, context.createLinearGradient(0, height / 2, width, height), [
    [0, CLEAR_WHITE],
    [0.2, hsl(h + 40, 0.5 * s, 92)],
    [0.5, hsl(h, 0.7 * s, 80)],
    [0.8, hsl(h - 20, 0.8 * s, 65)],
    [1, hsl(h - 40, 0.65 * s, 50)],
  ]);
}

/**
 * Three translucent layers, whose order shows where they overlap: two that reach down to the
 * bottom edge, then a lighter band across them. The caps keep light colours from fading into the
 * white: a lightness of 58.6 gives 73.6, 63.6 and 88.
 */
function waves(context: Context2D, [h, s, l]: Hsl): void {
  fillShape(context, {
    color: hsl(h, s, Math.min(75, l + 15)),
    opacity: 0.7,
    path: 'M 0,.45 C .25,.3 .5,.4 .7,.55 C .85,.65 .95,.7 1,.6 L 1,1 L 0,1 Z',
  });
  fillShape(context, {
    color: hsl(h, 0.9 * s, Math.min(65, l + 5)),
    opacity: 0.55,
    path: 'M 0,.55 C .2,.42 .45,.5 .65,.62 C .8,.72 .9,.78 1,.7 L 1,1 L 0,1 Z',
  });
  fillShape(context, {
    color: hsl(h, 0.6 * s, Math.min(88, l + 30)),
    opacity: 0.35,
    path: `M .15,.38 C .35,.25 .55,.32 .75,.48 C .9,.58 .97,.5 1,.45
      L 1,.6 C .9,.7 .75,.6 .55,.5 C .35,.4 .2,.45 0,.52 Z`,
  });
}

/**
 * The first shape is opaque, so its lightness is held within 45 to 60 to stand out from the white.
 * The band comes second and tints it where they overlap.
 */
function breeze(context: Context2D, [h, s, l]: Hsl): void {
  fillShape(context, {
    color: hsl(h, s, clamp(l, 45, 60)),
    opacity: 1,
    path: 'M 0,1 C .15,.95 .55,.62 1,.42 L 1,1 Z',
  });
  fillShape(context, {
    color: hsl(h, 0.6 * s, Math.min(88, l + 25)),
    opacity: 0.55,
    path: 'M 0,.88 C .25,.72 .6,.35 1,.18 L 1,.5 C .65,.52 .3,.82 0,.96 Z',
  });
}

/**
 * Built like `waves`, but rising to the right: the first layer's upper edge climbs from 0.65 of
 * the height at the left to 0.25 at the right.
 */
function coral(context: Context2D, [h, s, l]: Hsl): void {
  fillShape(context, {
    color: hsl(h, s, Math.min(70, l + 10)),
    opacity: 0.65,
    path: 'M 0,.65 C .15,.55 .35,.45 .55,.5 C .75,.55 .9,.35 1,.25 L 1,1 L 0,1 Z',
  });
  fillShape(context, {
    color: hsl(h, 0.9 * s, Math.min(60, l)),
    opacity: 0.5,
    path: 'M 0,.8 C .2,.7 .4,.65 .6,.72 C .8,.78 .95,.6 1,.5 L 1,1 L 0,1 Z',
  });
  fillShape(context, {
    color: hsl(h, 0.5 * s, Math.min(88, l + 30)),
    opacity: 0.35,
    path: `M 0,.72 C .18,.62 .38,.54 .58,.58 C .78,.62 .92,.46 1,.36
      L 1,.42 C .9,.52 .75,.68 .55,.64 C .35,.6 .18,.68 0,.78 Z`,
  });
}

function fillCanvas(context: Context2D, style: string | CanvasGradient): void {
  context.fillStyle = style;
  context.fillRect(0, 0, context.canvas.width, context.canvas.height);
}

/**
 * Adds the stops to the gradient itself, so each call needs a new one.
 */
function fillGradient(context: Context2D, gradient: CanvasGradient, stops: ColorStops): void {
  for (const [offset, color] of stops) gradient.addColorStop(offset, color);
  fillCanvas(context, gradient);
}

/** `path` is SVG path data. */
function fillShape(
  context: Context2D,
  shape: { color: string; opacity: number; path: string },
): void {
  context.save();
  // Maps the unit square of the path data onto the canvas, so a y of .42 lands at 37.8 on a height
  // of 90. The scale must be undone after each shape, or the next one would multiply it.
  context.scale(context.canvas.width, context.canvas.height);
  context.fillStyle = shape.color;
  context.globalAlpha = shape.opacity;
  // oxlint-disable-next-line unicorn/no-array-fill-with-reference-type -- a canvas, not an array
  context.fill(new Path2D(shape.path));
  context.restore();
}
