/** The canvas on which a worker draws its frames, and the layers that they share. */
import type { Size } from '#model/geometry';
import { drawCoveringPicture } from '../backgrounds/draw';
import { drawGradientBackground } from '../backgrounds/templates';
import { type Context2D, createContext } from '../canvas';
import { decodeOrSkip, type SlideDesign } from '../slides/design';
import { drawCard, shadeLowestSixth } from '../slides/step-picture';
import type { GifLook } from './frames';

const BAND_OPACITY = 0.4;

export interface GifStage extends GifLook {
  readonly context: Context2D;
  /** Opaque. */
  readonly background: ImageBitmap;
  /** The background with an empty card for a picture of this size. Valid until the next call. */
  backgroundWithCard(picture: Size): ImageBitmap;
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
  return {
    ...look,
    context,
    background,
    backgroundWithCard: cacheLastCard(background),
    logo,
    isFramed: Boolean(picture ?? design.gradientColor),
  };
}

/** The card's shadow is slow to blur, and the pictures of a guide mostly have one size. */
function cacheLastCard(background: ImageBitmap): GifStage['backgroundWithCard'] {
  let last: (Size & { readonly layer: ImageBitmap }) | undefined;
  return ({ width, height }) => {
    if (last?.width !== width || last.height !== height) {
      last?.layer.close();
      const context = createContext(background);
      context.drawImage(background, 0, 0);
      drawCard(context, { width, height });
      last = { width, height, layer: context.canvas.transferToImageBitmap() };
    }
    return last.layer;
  };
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
