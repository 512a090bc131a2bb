/** The look that all slides of a video or GIF share. */
import { VIDEO_SIZE } from '#model/video-frames';
import { drawBackground } from '../backgrounds/draw';
import { type Context2D, createContext } from '../canvas';

export const SLIDE_SIZE = VIDEO_SIZE;

export interface SlideDesign<Picture = Blob> {
  /** Of titles, numbers and subtitles. */
  readonly primaryColor: string;
  readonly logo?: Picture | undefined;
  /** Percent of the slide's width. */
  readonly logoMaxWidth: number;
  /** Default: `primaryColor`. */
  readonly gradientColor?: string;
  /** Default: 1. */
  readonly gradientTemplate?: number;
  /** Replaces the template. */
  readonly backgroundImage?: Picture | undefined;
}

export type LoadedDesign = SlideDesign<ImageBitmap>;

/** Decodes a design's pictures for `callback`, and frees them afterwards. A broken picture is left out. */
export async function withDesign<Result>(
  design: SlideDesign,
  callback: (design: LoadedDesign) => Result | Promise<Result>,
): Promise<Result> {
  const logo = await decodeOrSkip(design.logo, 'Failed to load logo for video watermark');
  const background = await decodeOrSkip(
    design.backgroundImage,
    'Failed to load background image, using gradient fallback',
  );
  const backgroundImage = background && flatten(background);
  try {
    return await callback({ ...design, logo, backgroundImage });
  } finally {
    logo?.close();
    backgroundImage?.close();
  }
}

export async function decodeOrSkip(
  picture: Blob | undefined,
  failureMessage: string,
): Promise<ImageBitmap | undefined> {
  try {
    return picture && (await createImageBitmap(picture));
  } catch (error) {
    console.warn(failureMessage, error);
    return undefined;
  }
}

/** Lays a background on white, so that nothing shows through it, and shrinks it to what covers a slide. */
function flatten(picture: ImageBitmap): ImageBitmap {
  const cover = Math.max(SLIDE_SIZE.width / picture.width, SLIDE_SIZE.height / picture.height);
  const scale = Math.min(1, cover);
  const width = Math.round(picture.width * scale);
  const height = Math.round(picture.height * scale);
  const context = createContext({ width, height });
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, width, height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, width, height);
  picture.close();
  return context.canvas.transferToImageBitmap();
}

export function drawSlideBackground(context: Context2D, design: LoadedDesign): void {
  const color = design.gradientColor || design.primaryColor;
  drawBackground(context, color, design.gradientTemplate || 1, design.backgroundImage);
}
