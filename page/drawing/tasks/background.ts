import type { BackgroundTemplateConfig } from '#model/account/layout';
import type { Size } from '#model/geometry';
import { drawCoveringPicture, drawTemplateConfig } from '../backgrounds/draw';
import { createContext, encodeCanvas, withBitmap } from '../canvas';

const QUALITY = 0.92;

export async function renderBackground(input: {
  readonly config: BackgroundTemplateConfig;
  readonly size: Size;
}): Promise<Blob> {
  const context = createContext(input.size);
  drawTemplateConfig(context, input.config);
  return (await encodeCanvas(context, { type: 'image/jpeg', quality: QUALITY })).picture;
}

/** Covers a page with the middle of a picture, at `opacity` percent over white. */
export function fadeBackground(input: {
  readonly picture: Blob;
  readonly opacity: number;
  readonly size: Size;
}): Promise<Blob> {
  return withBitmap(input.picture, 'Failed to load background image.', async (bitmap) => {
    const context = createContext(input.size);
    context.globalAlpha = input.opacity / 100;
    context.imageSmoothingQuality = 'medium';
    drawCoveringPicture(context, bitmap);
    return (await encodeCanvas(context, { type: 'image/jpeg', quality: QUALITY })).picture;
  });
}
