/** The canvas on which a worker draws its frames, and the layers that they share. */
import { drawCoveringPicture } from '../backgrounds/draw';
import { drawGradientBackground } from '../backgrounds/templates';
import { type Context2D, createContext } from '../canvas';
import { decodeOrSkip, type SlideDesign } from '../slides/design';
import { shadeLowestSixth } from '../slides/step-picture';
import type { GifLook } from './frames';

const BAND_OPACITY = 0.4;

export interface GifStage extends GifLook {
  readonly context: Context2D;
  /** Opaque. */
  readonly background: ImageBitmap;
  readonly logo: ImageBitmap | undefined;
  /** Pictures lie on a card over the background. Otherwise they fill a black frame. */
  readonly isFramed: boolean;
}

export async function createGifStage(look: GifLook): Promise<GifStage> {
  const { design } = look;
  const context = createContext(look.size);
  const logo = await decodeOrSkip(design.logo, 'Failed to load the logo of the GIF');
  const picture = await decodeOrSkip(
    design.backgroundImage,
    'Failed to load the background image of the GIF',
  );
  context.imageSmoothingQuality = 'high';
  drawGifBackground(context, design, picture);
  picture?.close();
  const background = context.canvas.transferToImageBitmap();
  return { ...look, context, background, logo, isFramed: Boolean(picture ?? design.gradientColor) };
}

function drawGifBackground(context: Context2D, design: SlideDesign, picture?: ImageBitmap): void {
  const { gradientColor, gradientTemplate } = design;
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, context.canvas.width, context.canvas.height);
  if (picture) drawCoveringPicture(context, picture);
  else if (gradientColor && gradientTemplate) {
    drawGradientBackground(context, gradientColor, gradientTemplate);
  } else shadeLowestSixth(context, design.primaryColor, BAND_OPACITY);
}
