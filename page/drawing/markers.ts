/** What exports draw over a step's picture. Stored frames never carry these. */
import { clamp } from '#model/clamp';
import type { Size } from '#model/geometry';
import type { ClickPoint } from '#model/guide/guide';
import type { Context2D } from './canvas';

const MARKER_COLOR = '#4ade80';
const MARKER_FILL_OPACITY = 0.3;
const MIN_MARKER_RADIUS = 10;
const MAX_MARKER_RADIUS = 60;

/** Draws the green click marker over a picture of this size. */
export function drawClickMarker(context: Context2D, size: Size, click: ClickPoint): void {
  const radius = clamp(0.95 * size.width, MIN_MARKER_RADIUS, MAX_MARKER_RADIUS);
  context.save();
  context.beginPath();
  context.arc(click.x * size.width, click.y * size.height, radius, 0, 2 * Math.PI);
  context.strokeStyle = MARKER_COLOR;
  context.fillStyle = MARKER_COLOR;
  context.lineWidth = radius / 10;
  context.globalAlpha = MARKER_FILL_OPACITY;
  context.fill();
  context.globalAlpha = 1;
  context.stroke();
  context.restore();
}

/** Darkens a video's thumbnail of this size, and draws a play button at its centre. */
export function drawPlayIcon(context: Context2D, { width, height }: Size): void {
  const diameter = 0.3 * Math.min(width, height);
  const edge = 0.4 * diameter;
  const tip = (edge * Math.sqrt(3)) / 3;
  const left = 0.05 * diameter - tip / 2;
  context.save();
  context.fillStyle = 'rgba(0, 0, 0, 0.3)';
  context.fillRect(0, 0, width, height);
  context.translate(width / 2, height / 2);

  context.beginPath();
  context.arc(0, 0, diameter / 2, 0, 2 * Math.PI);
  context.fillStyle = 'rgba(255, 255, 255, 0.8)';
  context.fill();

  context.beginPath();
  context.moveTo(left, -edge / 2);
  context.lineTo(left, edge / 2);
  context.lineTo(tip, 0);
  context.fillStyle = '#212121';
  context.fill();
  context.restore();
}
