import type { BackgroundTemplateConfig } from '#model/account/layout';
import { clamp } from '#model/clamp';
import type { Size } from '#model/geometry';
import type { Context2D, DecodedPicture } from '../canvas';
import { drawGradientBackground } from './templates';

/** Covers the canvas with a template at its opacity, over white. */
export function drawTemplateConfig(
  context: Context2D,
  { color, templateId, opacity }: BackgroundTemplateConfig,
): void {
  drawGradientBackground(context, color, templateId);
  // A template is opaque, so a white veil over it is the same as the template faded over white.
  const { width, height } = context.canvas;
  context.save();
  context.fillStyle = '#ffffff';
  context.globalAlpha = clamp(1 - opacity / 100, 0, 1);
  context.fillRect(0, 0, width, height);
  context.globalCompositeOperation = 'destination-over';
  context.globalAlpha = 1;
  context.fillRect(0, 0, width, height);
  context.restore();
}

/**
 * Covers the canvas with the middle of a picture, or with a template if there is none. A picture that is too
 * wide pans from its middle (`panOffset` 0) to its right edge (1).
 */
export function drawBackground(
  context: Context2D,
  color: string,
  templateId: number,
  picture?: DecodedPicture | null,
  panOffset = 0,
): void {
  if (picture) drawCoveringPicture(context, picture, panOffset);
  else drawGradientBackground(context, color, templateId);
}

/** Scales a picture to cover the canvas, and crops what overflows. */
export function drawCoveringPicture(
  context: Context2D,
  picture: DecodedPicture,
  panOffset = 0,
  canvas: Size = context.canvas,
): void {
  const ratio = canvas.width / canvas.height;
  const width = Math.min(picture.width, picture.height * ratio);
  const height = Math.min(picture.height, picture.width / ratio);
  const excess = picture.width - width;
  const x = Math.min(excess, (excess * (1 + panOffset)) / 2);
  const y = (picture.height - height) / 2;
  context.drawImage(picture, x, y, width, height, 0, 0, canvas.width, canvas.height);
}
