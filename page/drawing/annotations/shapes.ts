/** Annotations made of paths. Each is drawn in the context's present colour, line width and shadow. */
import type {
  ClickAnnotation,
  NumberAnnotation,
  ShapeAnnotation,
} from '#model/annotation/annotation';
import { normalizeBox } from '#model/annotation/boxes';
import type { Point, Rect } from '#model/geometry';
import type { Context2D } from '../canvas';
import { setShadow, type Shadow } from './shadow';

export interface BadgeStyle {
  /** The size of the number, as a share of the diameter. */
  readonly fontFactor: number;
  /**
   * Takes the place of the shadow that the context already has, while the disc is filled.
   */
  readonly discShadow: Shadow;
}

/**
 * In force up to a line width of 5; at 8, the head is 24 long.
 */
const MIN_ARROW_HEAD_LENGTH = 15;
const ARROW_HEAD_HALF_ANGLE = Math.PI / 7;
const CLICK_FILL_OPACITY = 0.3;

/** A box, or the ellipse inscribed in it. */
export function outlineOf(shape: 'rectangle' | 'circle', box: Rect): Path2D {
  // `ellipse` throws on a negative radius, so the box has to be normalized first.
  const { x, y, width, height } = normalizeBox(box);
  const path = new Path2D();
  if (shape === 'circle')
    path.ellipse(x + width / 2, y + height / 2, width / 2, height / 2, 0, 0, 2 * Math.PI);
  else path.rect(x, y, width, height);
  return path;
}

export function drawShape(context: Context2D, shape: ShapeAnnotation): void {
  const outline = outlineOf(shape.type, shape);
  // The opacity applies to the fill alone, and 0 is kept as 0. The outline is stroked at full
  // strength.
  if (shape.fill) fillTranslucent(context, outline, shape.fill, shape.opacity ?? 1);
  context.stroke(outline);
}

export function drawPolyline(context: Context2D, points: readonly Point[]): void {
  context.beginPath();
  // On an empty path the first `lineTo` only sets the starting point, so no `moveTo` is needed.
  for (const { x, y } of points) context.lineTo(x, y);
  context.stroke();
}

export function drawArrow(context: Context2D, from: Point, tip: Point, lineWidth: number): void {
  const headLength = Math.max(3 * lineWidth, MIN_ARROW_HEAD_LENGTH);
  // Where both points are the same this is 0, and the head points to the right.
  const direction = Math.atan2(tip.y - from.y, tip.x - from.x);
  const corner = (angle: number) => ({
    x: tip.x - headLength * Math.cos(direction + angle),
    y: tip.y - headLength * Math.sin(direction + angle),
  });
  // The length is that of the slanted sides: 15 at about 25.7 degrees puts the corners 13.5 behind
  // the tip and 13 apart.
  const left = corner(-ARROW_HEAD_HALF_ANGLE);
  const right = corner(ARROW_HEAD_HALF_ANGLE);
  // A shaft that reached the tip would make it blunt.
  drawPolyline(context, [from, { x: (left.x + right.x) / 2, y: (left.y + right.y) / 2 }]);
  context.beginPath();
  for (const { x, y } of [tip, left, right]) context.lineTo(x, y);
  // Head and shaft get the same colour, whatever fill style the caller has set.
  context.fillStyle = context.strokeStyle;
  context.fill();
}

export function drawBadge(context: Context2D, badge: NumberAnnotation, style: BadgeStyle): void {
  const box = discBox(badge);
  // Keeps the disc's shadow from staying on for the number.
  context.save();
  if (badge.hasShadow) setShadow(context, style.discShadow);
  context.fill(outlineOf('circle', box));
  context.restore();

  context.fillStyle = '#ffffff';
  // A size can be negative, and a font with a negative size would be ignored. A disc of 40 with a
  // factor of 0.6 gives 24 pixels.
  context.font = `bold ${Math.abs(box.width) * style.fontFactor}px sans-serif`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillText(String(badge.number), box.x + box.width / 2, box.y + box.height / 2 + 1);
}

export function drawClickAnnotation(context: Context2D, marker: ClickAnnotation): void {
  const outline = outlineOf('circle', discBox(marker));
  fillTranslucent(context, outline, marker.color, CLICK_FILL_OPACITY);
  context.stroke(outline);
}

/**
 * Restores the fill style and alpha, so that the outline stroked afterwards is not faded too.
 */
function fillTranslucent(context: Context2D, path: Path2D, color: string, opacity: number): void {
  context.save();
  context.fillStyle = color;
  context.globalAlpha = opacity;
  context.fill(path);
  context.restore();
}

/**
 * The height of the annotation is not used: the box is a square of `size`, or of the width where
 * there is none.
 */
function discBox({ x, y, width, size = width }: NumberAnnotation | ClickAnnotation): Rect {
  return { x, y, width: size, height: size };
}
