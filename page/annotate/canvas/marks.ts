/** What the editor draws around and over the picture to guide the user. The context is in picture pixels. */
import type { Annotation } from '#model/annotation/annotation';
import { handlesOf } from '#model/annotation/hit-test';
import type { Rect, Size } from '#model/geometry';
import { outlineOf } from '#page/drawing/annotations/shapes';
import { createContext, type Context2D } from '#page/drawing/canvas';

const SELECTION_COLOR = 'rgba(0, 150, 255, 0.9)';
const SHEET_EDGE_COLOR = 'rgba(255, 255, 255, 0.2)';
const MARQUEE_COLOR = '#0ea5e9';

/** In screen pixels. */
const OUTLINE_WIDTH = 2;
const SELECTION_DASH = 6;
const MARQUEE_DASH = 8;
const DASH_GAP = 4;
const CHECKER_SIZE = 8;

let checkerTile: OffscreenCanvas | undefined;

/** Goes under the picture: a checkerboard shows where it is transparent, and an edge where a dark one ends. */
export function drawSheet(context: Context2D, { width, height }: Size, scale: number): void {
  checkerTile ??= createCheckerTile();
  const pattern = context.createPattern(checkerTile, 'repeat');
  if (!pattern) return;
  pattern.setTransform(new DOMMatrix().scale(1 / scale));
  context.save();
  context.strokeStyle = SHEET_EDGE_COLOR;
  context.lineWidth = OUTLINE_WIDTH / scale;
  context.strokeRect(0, 0, width, height);
  context.imageSmoothingEnabled = false;
  context.fillStyle = pattern;
  // Inset by a screen pixel, or it would show through the picture's smoothed edge.
  context.fillRect(1 / scale, 1 / scale, width - 2 / scale, height - 2 / scale);
  context.restore();
}

function createCheckerTile(): OffscreenCanvas {
  const tile = createContext({ width: 2 * CHECKER_SIZE, height: 2 * CHECKER_SIZE });
  tile.fillStyle = '#ffffff';
  tile.fillRect(0, 0, 2 * CHECKER_SIZE, 2 * CHECKER_SIZE);
  tile.fillStyle = '#dadce0';
  for (const start of [0, CHECKER_SIZE]) tile.fillRect(start, start, CHECKER_SIZE, CHECKER_SIZE);
  return tile.canvas;
}

/** Only a single annotation has handles. */
export function drawSelection(
  context: Context2D,
  selected: readonly Annotation[],
  scale: number,
): void {
  for (const annotation of selected) {
    strokeDashed(context, annotation, SELECTION_COLOR, SELECTION_DASH, scale);
    if (selected.length > 1) continue;
    context.fillStyle = SELECTION_COLOR;
    context.strokeStyle = '#ffffff';
    context.lineWidth = OUTLINE_WIDTH / scale;
    for (const [, square] of handlesOf(annotation, scale)) {
      const outline = outlineOf('rectangle', square);
      context.stroke(outline);
      context.fill(outline);
    }
  }
}

/** The outline of a blur or crop that is being dragged. */
export function drawMarquee(context: Context2D, box: Rect, scale: number): void {
  strokeDashed(context, box, MARQUEE_COLOR, MARQUEE_DASH, scale);
}

/** Fills an area, except for a hole. */
export function drawVeil(context: Context2D, area: Rect, hole: Path2D, color: string): void {
  context.save();
  context.clip(outlineOf('rectangle', area));
  const veil = outlineOf('rectangle', area);
  veil.addPath(hole);
  context.fillStyle = color;
  context.fill(veil, 'evenodd');
  context.restore();
}

function strokeDashed(
  context: Context2D,
  box: Rect,
  color: string,
  dash: number,
  scale: number,
): void {
  context.save();
  context.strokeStyle = color;
  context.lineWidth = OUTLINE_WIDTH / scale;
  context.setLineDash([dash / scale, DASH_GAP / scale]);
  context.stroke(outlineOf('rectangle', box));
  context.restore();
}
